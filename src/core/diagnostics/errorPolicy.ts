// What a kind of failure means: whether trying again may help, how often, and what the person is told.

export const ErrorCategory = {
  NETWORK: 'network',
  STORAGE: 'storage',
  PERMISSION: 'permission',
  VALIDATION: 'validation',
  AUTHENTICATION: 'authentication',
  SYNC: 'sync',
  MEDIA: 'media',
  NAVIGATION: 'navigation',
  UNKNOWN: 'unknown',
} as const;
/**
 * The type shares the constant's name and is the union of its values, so a member added above
 * widens it without an edit here.
 */
export type ErrorCategory = (typeof ErrorCategory)[keyof typeof ErrorCategory];

export const ErrorSeverity = { LOW: 'low', MEDIUM: 'medium', HIGH: 'high', CRITICAL: 'critical' } as const;
export type ErrorSeverity = (typeof ErrorSeverity)[keyof typeof ErrorSeverity];

/** The failure's own words decide here and go no further: they may quote what somebody wrote. */
export function isRetryable(category: ErrorCategory, message: string): boolean {
  switch (category) {
    case 'network':
      // The match is on plain text anywhere in the message: "HTTP 503" may be tried again, "HTTP
      // 401" may not.
      return !message.includes('401') && !message.includes('403');
    case 'storage':
      return !message.includes('quota') && !message.includes('permission');
    default:
      // Sync failures may be repeated whatever their message says; a category that is neither sync
      // nor handled above gets false.
      return category === 'sync';
  }
}

const MAX_RETRIES: Partial<Record<ErrorCategory, number>> = { network: 3, sync: 5, storage: 2 };

export function getMaxRetries(category: ErrorCategory): number {
  // A category without an entry gets 1, so media gives 1 even though `isRetryable` turns it down.
  // The number alone doesn't allow a retry; the two answers have to be read together.
  return MAX_RETRIES[category] ?? 1;
}

const USER_MESSAGES: Partial<Record<ErrorCategory, string>> = {
  network:
    'KoraLune is still connecting. Your local drafts stay on this device; try again when your connection is stable.',
  storage: 'Failed to save data. Please ensure you have enough storage space and try again.',
  permission: 'Permission required. Please check your app settings and grant the necessary permissions.',
  validation: 'Invalid input. Please check your data and try again.',
  sync: 'KoraLune could not reach the service yet. Your data is saved locally and can sync when the connection returns.',
  media: 'Media operation failed. Please check your permissions and try again.',
};

export function getDefaultUserMessage(category: ErrorCategory): string {
  // Authentication, navigation and unknown have no text of their own and get this one.
  return USER_MESSAGES[category] ?? 'KoraLune could not finish that action. Your local work remains on this device.';
}
