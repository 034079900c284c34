// Tells every part of the app that the person has left, so that it forgets what it holds of them in memory.
import { useEffect } from 'react';

export type AppResetReason = 'privacy-delete' | 'user-switch' | 'sign-out';
type AppResetHandler = (reason: AppResetReason) => void | Promise<void>;

const handlers = new Set<AppResetHandler>();

/** Returns the function that unregisters the handler. */
export function registerAppResetHandler(handler: AppResetHandler): () => void {
  handlers.add(handler);
  return () => {
    handlers.delete(handler);
  };
}

/** Completes when every handler has finished; one that fails keeps no other from clearing its own. */
export async function runAppReset(reason: AppResetReason): Promise<void> {
  await Promise.allSettled([...handlers].map(async (handler) => handler(reason)));
}

/** For as long as the component is shown; without `reasons`, for every reset. */
export function useAppReset(handler: AppResetHandler, reasons?: AppResetReason | readonly AppResetReason[]): void {
  useEffect(
    () =>
      registerAppResetHandler((reason) => {
        if (reasons === undefined || [reasons].flat().includes(reason)) return handler(reason);
      }),
    [handler, reasons],
  );
}
