/*
 * Puts up to two questions about drafts that can't be read, and calls the removal only if both
 * answers agree to it. Count, asking and removing come from the caller, and the result says how it
 * ended. A rejection from `ask` or `remove` goes on to the caller.
 */
import type { ConfirmOptions } from '~/core/dialogs/confirmCenter';
import { formatUnreadableDraftsMessage, REPORT_OFFLINE_COPY } from '~/i18n/reportOfflineCopy';

export const REMOVE_UNREADABLE_ACTION = 'remove-unreadable';
export const KEEP_UNREADABLE_ACTION = 'keep-unreadable';
export const CONFIRM_REMOVE_UNREADABLE_ACTION = 'confirm-remove-unreadable';

type UnreadableDraftsNotice = {
  count: number;
  ask: (question: ConfirmOptions) => Promise<string>;
  remove: () => Promise<unknown>;
  copy?: typeof REPORT_OFFLINE_COPY;
};

/** Drafts that cannot be opened are removed only after a second, clear yes. */
export async function showUnreadableDraftsNotice({
  count,
  ask,
  remove,
  copy = REPORT_OFFLINE_COPY,
}: UnreadableDraftsNotice): Promise<'none' | 'kept' | 'removed'> {
  const message = formatUnreadableDraftsMessage(count, copy);
  // Without a message neither `ask` nor `remove` is called.
  if (!message) return 'none';
  const wish = await ask({
    title: copy.unreadableDraftsTitle,
    message,
    actions: [
      { id: REMOVE_UNREADABLE_ACTION, label: copy.unreadableDraftsRemove, role: 'secondary' },
      { id: KEEP_UNREADABLE_ACTION, label: copy.unreadableDraftsConfirmCancel, role: 'primary' },
    ],
  });
  // Any answer but the remove id counts as keeping, so an unexpected one deletes nothing.
  if (wish !== REMOVE_UNREADABLE_ACTION) return 'kept';
  const answer = await ask({
    title: copy.unreadableDraftsConfirmTitle,
    message: copy.unreadableDraftsConfirmBody,
    actions: [
      { id: KEEP_UNREADABLE_ACTION, label: copy.unreadableDraftsConfirmCancel, role: 'cancel' },
      { id: CONFIRM_REMOVE_UNREADABLE_ACTION, label: copy.unreadableDraftsConfirmRemove, role: 'destructive' },
    ],
  });
  if (answer !== CONFIRM_REMOVE_UNREADABLE_ACTION) return 'kept';
  // Awaited, so that 'removed' is reported only after the removal has resolved.
  await remove();
  return 'removed';
}
