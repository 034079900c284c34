/*
 * Plays the phone's owner check with a dialog of two buttons.
 */
import type { OwnerAuthentication } from './contracts';
import { openDialog } from './preview/dialog';

export const ownerAuthentication: OwnerAuthentication = {
  isEnrolled: async () => true,
  async authenticate(prompt, cancel) {
    const message = "The phone asks for its owner's finger, face or screen lock.";
    const { answer } = openDialog({ title: prompt, message, buttons: [cancel, "I'm the owner"] });
    // Cancel answers 0, the owner 1 and a dismissed dialog `null`, so only the second button
    // passes.
    return (await answer) === 1;
  },
};
