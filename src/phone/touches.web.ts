import type { Touches } from './contracts';

/** A browser hands every touch on. */
export const touches: Touches = { onFingersMoved: () => () => {} };
