// What goes over the line, and how a test or a person trying the app disturbs it.

export type Disturbance = {
  /** Requests whose path starts so. */
  path: string;
  /** Milliseconds before anything else happens. */
  delay?: number;
  /** Breaks the connection without an answer. */
  drop?: boolean;
  /** Answers so, and does nothing else. */
  status?: number;
  body?: unknown;
  /** Ends after so many requests; without it, only `calm` ends it. */
  times?: number;
};

export type SeenRequest = { method: string; path: string; status: number | null };

export type Traffic = ReturnType<typeof createTraffic>;

export function createTraffic() {
  const disturbances: Disturbance[] = [];
  return {
    disturbances,
    /** Every request so far, without a browser's questions whether it may ask. */
    seen: [] as SeenRequest[],
    /** Where two fit a request, the newer holds. */
    disturb(disturbance: Disturbance) {
      disturbances.unshift({ ...disturbance });
    },
    calm() {
      disturbances.length = 0;
    },
  };
}
