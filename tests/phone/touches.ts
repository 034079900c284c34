/*
 * Lets a test move fingers: `pretendTouches.move` tells the listeners that subscribed through
 * `touches`.
 */
import type { FingerMove, Touches } from '~/phone/contracts';
import { subscribe, tell } from './pretended';

const listeners = new Set<(move: FingerMove) => void>();

export const touches: Touches = { onFingersMoved: (listener) => subscribe(listeners, listener) };

export const pretendTouches = { move: (move: FingerMove) => tell(listeners, move) };
