import type { Permission } from '../contracts';

const NAMES = {
  granted: { granted: true, canAskAgain: true, status: 'granted' },
  prompt: { granted: false, canAskAgain: true, status: 'undetermined' },
  // A browser never asks again by itself.
  denied: { granted: false, canAskAgain: false, status: 'denied' },
} as const satisfies Record<PermissionState, Permission>;

/** Reads the permission without a prompt. */
export async function browserPermission(name: 'microphone' | 'geolocation'): Promise<Permission> {
  const { state } = await navigator.permissions.query({ name });
  return NAMES[state];
}
