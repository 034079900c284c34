// Records all requests, and lets a test or a person disturb them.

import type { Accent } from './stranger.ts';

export type Disturbance = {
  /** Applies to requests whose path starts with this. */
  path: string;
  /** Milliseconds before anything else happens. */
  delay?: number;
  /** Nothing happens before this. On a busy machine a delay may be over before the test did what it wanted meanwhile. */
  until?: Promise<unknown>;
  /** Breaks the connection without an answer, and nothing was done. */
  drop?: boolean;
  /** Milliseconds between the work and its answer. */
  late?: number;
  /** Does the work, but the answer never arrives. */
  lose?: boolean;
  /** Answers with this status and does nothing else. */
  status?: number;
  body?: unknown;
  /** Ends after so many requests; without it, only `calm` ends it. */
  times?: number;
};

export type SeenRequest = { method: string; path: string; status: number | null };

export type Traffic = ReturnType<typeof createTraffic>;

export function createTraffic() {
  const disturbances: Disturbance[] = [];
  const accent: { current: Accent | null } = { current: null };
  return {
    disturbances,
    /** Every request so far, without a browser's questions whether it may ask. */
    seen: [] as SeenRequest[],
    /** Another way to say the same: see stranger.ts. */
    accent,
    /** If two apply to a request, the newer one is used. */
    disturb(disturbance: Disturbance) {
      disturbances.unshift({ ...disturbance });
    },
    calm() {
      disturbances.length = 0;
      accent.current = null;
    },
  };
}
