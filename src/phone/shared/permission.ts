/*
 * Cuts Expo's permission response down to three fields, with the status as a plain string.
 */
import type { PermissionResponse } from 'expo';
import type { Permission } from '../contracts';

export function toPermission({ granted, canAskAgain, status }: PermissionResponse): Permission {
  return { granted, canAskAgain, status: `${status}` as const };
}
