/*
 * Plays the back button: a press goes to the listeners from the newest to the oldest and stops at
 * the first that returns true.
 */
import type { BackButton } from '~/phone/contracts';
import { pretended } from './pretended';

const state = pretended('backButton', () => ({ listeners: [] as (() => boolean)[] }));

export const backButton: BackButton = {
  onPress(listener) {
    state.listeners.push(listener);
    return () => {
      // Removes by identity, so a function registered twice is gone altogether after one removal.
      state.listeners = state.listeners.filter((each) => each !== listener);
    };
  },
};

/** Gives whether anybody used the press. */
export const pressBackButton = () => state.listeners.toReversed().some((listener) => listener());
