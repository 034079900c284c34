// A report in the sending queue, and the texts about the whole queue.
import { z } from 'zod';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { SYNC_RECOVERY_COPY } from '~/i18n/casesCopy';
import { withPartnerName } from '~/i18n/partnerCopy';

const blockedReasonSchema = z.enum([
  'auth_required',
  'sending_paused',
  'needs_confirmation',
  'needs_consent',
  'max_retries',
  'retry_pending',
  'server_busy',
  'too_large',
  'phone_full',
]);
export type SyncBlockedReason = z.infer<typeof blockedReasonSchema>;

const optionalDate = z.coerce.date().optional().catch(undefined);
const syncQueueItemSchema = z.object({
  id: z.string(),
  /** Always "submit"; older versions had others. */
  type: z.string(),
  data: z.record(z.string(), z.unknown()),
  retryCount: z.number().catch(0),
  maxRetries: z.number().catch(3),
  timestamp: z.coerce.date().catch(() => new Date(0)),
  lastAttemptAt: optionalDate,
  /** The kind of the last failure, never its message. */
  lastError: z.string().optional().catch(undefined),
  blockedReason: blockedReasonSchema.optional().catch(undefined),
  blockedAt: optionalDate,
  /** Not before then, as the server wished. */
  retryAt: optionalDate,
  /** The organisation, if sharing with it has to be confirmed again. */
  partnerId: z.string().optional().catch(undefined),
});
export type SyncQueueItem = z.infer<typeof syncQueueItemSchema>;

/** Throws if the text is no list. Single invalid entries are skipped. */
export function parseSyncQueue(text: string): SyncQueueItem[] {
  return z
    .array(z.unknown())
    .parse(JSON.parse(text))
    .flatMap((entry) => syncQueueItemSchema.safeParse(entry).data ?? []);
}

/** Older versions also sent unfinished drafts. */
export function isObsoleteDraftSync({ data }: Pick<SyncQueueItem, 'data'>): boolean {
  return data.resource === 'draft';
}

/** The draft's own wish to be sent. */
export function isSubmitOf(item: Pick<SyncQueueItem, 'type' | 'data'>, draftId: unknown): boolean {
  return item.type === 'submit' && item.data.draftId === draftId;
}

/** Whether the item has to do with the draft at all, also in the forms of older versions. */
export function concernsDraft({ data }: SyncQueueItem, draftId: string): boolean {
  const payload = data.payload as Record<string, unknown> | null | undefined;
  return [data.draftId, payload?.id, payload?.draftId].includes(draftId);
}

export function hasTrouble({ retryCount, lastError, blockedReason }: SyncQueueItem): boolean {
  return retryCount > 0 || Boolean(lastError) || blockedReason !== undefined;
}

/** More than a line that is down, which passes by itself. */
export function needsAttention({ retryCount, blockedReason }: SyncQueueItem): boolean {
  return blockedReason !== undefined && (blockedReason !== 'retry_pending' || retryCount > 0);
}

/** It may pass, so it is tried again after a while, even if nobody does anything. Any other trouble needs its person. */
export function isTriedAgain({ blockedReason }: Pick<SyncQueueItem, 'blockedReason'>): boolean {
  return blockedReason === 'server_busy' || blockedReason === 'phone_full' || blockedReason === 'retry_pending';
}

/** No connection and no other try helps: its report says what there is to decide. */
export function waitsForDecision({ blockedReason }: SyncQueueItem): boolean {
  return blockedReason === 'needs_confirmation' || blockedReason === 'needs_consent' || blockedReason === 'too_large';
}

export function buildSyncQueueRecoveryMessage(items: readonly SyncQueueItem[]): string | undefined {
  if (items.length === 0) return undefined;
  const isAnyBlocked = (reason: SyncBlockedReason) => items.some(({ blockedReason }) => blockedReason === reason);
  const unconfirmed = items.find(({ blockedReason }) => blockedReason === 'needs_confirmation');
  if (isAnyBlocked('auth_required')) return SYNC_RECOVERY_COPY.authRequired;
  if (isAnyBlocked('sending_paused')) return SYNC_RECOVERY_COPY.sendingPaused;
  if (unconfirmed) {
    const { partnerShortName } = getPartnerSharingCopyFor(unconfirmed.partnerId);
    return withPartnerName(SYNC_RECOVERY_COPY.needsConfirmation, partnerShortName);
  }
  if (isAnyBlocked('needs_consent')) return SYNC_RECOVERY_COPY.needsConsent;
  if (isAnyBlocked('too_large')) return SYNC_RECOVERY_COPY.tooLarge;
  if (isAnyBlocked('max_retries')) return SYNC_RECOVERY_COPY.maxRetries;
  return items.some(hasTrouble) ? SYNC_RECOVERY_COPY.retryPending : SYNC_RECOVERY_COPY.waiting(items.length);
}
