/*
 * Plays the screen lock and the person holding the phone as two separate flags, which last until
 * the next reset.
 */
import type { OwnerAuthentication } from '~/phone/contracts';
import { operation } from './controls';
import { pretended } from './pretended';

const state = pretended('ownerAuthentication', () => ({ hasLock: true, isOwner: true }));

export const ownerAuthentication: OwnerAuthentication = {
  isEnrolled: () => operation('ownerAuthentication.isEnrolled', [], () => state.hasLock),
  // Needs both flags: after `withoutLock` it answers false even for the owner, and after `refuse`
  // it does so although `isEnrolled` stays true.
  authenticate: (prompt, cancel) =>
    operation('ownerAuthentication.authenticate', [prompt, cancel], () => state.hasLock && state.isOwner),
};

export const pretendOwnerAuthentication = {
  /** A phone without screen lock. */
  withoutLock() {
    state.hasLock = false;
  },
  withLock() {
    state.hasLock = true;
  },
  /** Somebody else holds the phone, or the owner cancels. */
  refuse() {
    state.isOwner = false;
  },
};
