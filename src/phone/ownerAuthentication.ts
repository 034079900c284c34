/*
 * Asks the phone to confirm its owner through expo-local-authentication.
 */
import { authenticateAsync, getEnrolledLevelAsync, SecurityLevel } from 'expo-local-authentication';
import type { OwnerAuthentication } from './contracts';

export const ownerAuthentication: OwnerAuthentication = {
  isEnrolled: async () => (await getEnrolledLevelAsync()) !== SecurityLevel.NONE,
  async authenticate(prompt, cancel) {
    // A cancelled and a failed attempt both come back as `false`; the reason is dropped.
    const { success } = await authenticateAsync({ promptMessage: prompt, cancelLabel: cancel });
    return success;
  },
};
