/** The phone has a back button of its own; only the browser preview needs help. */
export function useBrowserBack(_container: unknown): void {}
