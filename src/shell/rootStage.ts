/**
 * Reduces four facts about the person and the storage to one stage; the first rule that fits wins.
 */
export type RootStage = 'storage-unavailable' | 'main' | 'onboarding' | 'signed-out';

export function resolveRootStage(state: {
  hasSession: boolean;
  isLocalGuest: boolean;
  isOnboardingComplete: boolean;
  isStorageUnavailable: boolean;
}): RootStage {
  // Checked first, so it outranks even a session.
  if (state.isStorageUnavailable) return 'storage-unavailable';
  if (!state.hasSession && !state.isLocalGuest) return 'signed-out';
  return state.isOnboardingComplete ? 'main' : 'onboarding';
}
