/*
 * Chooses the toast by asking first for failure, then for a saved file, and last for why it stayed
 * in the app. The order matters, because success alone doesn't mean saved.
 */
import { BACKUP_COPY, HANDOFF_COPY as COPY } from '~/i18n/privacyCopy';
import type { FileHandoffResult } from './fileHandoff';

/** The text of the toast that says what happened to the file. */
export function handoffNotice(kind: 'backup' | 'export', itemCount: number, result: FileHandoffResult) {
  const file = COPY.phrase(kind, itemCount);
  if (!result.success) return { title: COPY.localTitle, message: file + COPY.notOpened, variant: 'warning' } as const;
  if (result.savedToFolder) {
    const message = `${file}${COPY.saved} ${BACKUP_COPY.noMedia}`;
    return { title: COPY.savedTitle[kind], message, variant: 'success' } as const;
  }
  // Any success that is neither saved nor unavailable counts as dismissed.
  const rest = result.unavailable ? COPY.unavailable + (result.unavailableReason ?? COPY.noReason) : COPY.dismissed;
  return { title: COPY.localTitle, message: file + rest, variant: 'info' } as const;
}
