// The configuration document that the app fetches at its start and again every few minutes.
import type { Routes } from './routing.ts';
import type { World } from './world.ts';

export function runtimeConfig({ clock, configuration }: World): Routes {
  return {
    'GET /runtime-config.json': () => ({ ...configuration, refreshedAt: new Date(clock.now()).toISOString() }),
  };
}
