import { z } from 'zod';
import { parseStored } from '~/core/storage/parseStored';
import { CHAT_MESSAGES_KEY, MESSAGE_RETRY_QUEUE_KEY, SYNC_QUEUE_KEY } from '~/core/storage/storageKeys';
import { parseSyncQueue, type SyncQueueItem } from '~/features/cases/syncQueueItem';
import { fingerprintReport, isCoveredByConsent, withoutValidConsent } from '~/features/drafts/record/consentedReport';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { hasFileArrived } from '~/features/drafts/record/hasFileArrived';
import { isClosedReport } from '~/features/drafts/record/isClosedReport';
import { isCallWanted, isSharingWanted } from '~/features/drafts/record/partnerSharing';
import { getCaseIdFor } from '~/features/drafts/record/reportCases';
import type { BackupContent } from './backupPayload';
import type { PhoneContent } from './backupStores';

/**
 * The person may have thought better of it since the backup, so nothing of it goes out by itself. Each report of its sending queue
 * waits for a new consent, or leaves the queue if this phone has it but no longer means to send it. Only what waits here, and is
 * `unchanged`, goes on.
 */
export function askBeforeSending(
  backup: BackupContent,
  phone: PhoneContent,
  unchanged: ReadonlySet<string>,
): BackupContent {
  const queuedHere = readQueue(phone.keyValues.find(({ key }) => key === SYNC_QUEUE_KEY)?.text);
  const isMeant = ({ data }: SyncQueueItem) => {
    const isOfDraft = ({ id }: ReportDraft) => id === data.draftId;
    const isTakenBack = phone.drafts.some(isOfDraft) && !queuedHere.some((item) => item.data.draftId === data.draftId);
    const draft = backup.drafts.find(isOfDraft);
    return !isTakenBack && draft !== undefined && isToBeSent(draft, data.pathway);
  };
  // Also what waits here: KoraLune may have begun to receive it since the backup, and the rest would never be offered again.
  const queued = [...readQueue(backup.values.get(SYNC_QUEUE_KEY)), ...queuedHere].filter(isMeant);
  const waiting = [...new Map(queued.map((item) => [item.data.draftId, item])).values()];

  const ids = new Set(waiting.map(({ data }) => data.draftId));
  const asked = new Set<unknown>();
  const drafts = backup.drafts.map((draft) => {
    const here = phone.drafts.find(({ id }) => id === draft.id);
    const restored = here ? keepRefusal(draft, here) : draft;
    const isToGo = ids.has(draft.id) || draft.pathwayConsent?.isToBeQueued;
    if (!isToGo || unchanged.has(draft.id)) return restored;
    asked.add(draft.id);
    return withoutValidConsent(restored);
  });

  const values = new Map([...backup.values].flatMap(keepChatHere));
  values.delete(SYNC_QUEUE_KEY);
  if (waiting.length > 0) {
    const queue = waiting.map((item) =>
      asked.has(item.data.draftId) ? { ...item, blockedReason: 'needs_consent' } : item,
    );
    values.set(SYNC_QUEUE_KEY, JSON.stringify(queue));
  }
  return { ...backup, values, drafts };
}

/** The reports whose agreement still holds on this phone, and that are the same in the backup, with the same decisions. */
export function findUnchanged(backup: readonly ReportDraft[], phone: readonly ReportDraft[]): ReadonlySet<string> {
  const agreed = new Map(phone.filter(isCoveredByConsent).map((draft) => [draft.id, decisionsOf(draft)]));
  return new Set(backup.filter((draft) => agreed.get(draft.id) === decisionsOf(draft)).map(({ id }) => id));
}

/** What was decided about a report. Trying to send it without getting an answer changes nothing here. */
function decisionsOf(draft: ReportDraft): string {
  const { selectedPathway, currentStep, consentedReport, pathwayConsent, partnerSharing: sharing } = draft;
  const { recordId, agreedTo, isToConnect, withdrawnAt } = pathwayConsent ?? {};
  return JSON.stringify([
    [fingerprintReport(draft), isClosedReport(draft), selectedPathway, currentStep],
    [consentedReport, recordId, agreedTo, isToConnect, withdrawnAt],
    [sharing?.partnerStableId, isSharingWanted(sharing), sharing?.followUpConsent?.agreedAt, sharing?.outcome],
    [isCallWanted(sharing), sharing?.callback?.phoneNumber],
  ]);
}

/** A "no" to the partner, or to a call from it, that came after the backup stays one. */
function keepRefusal(draft: ReportDraft, here: ReportDraft): ReportDraft {
  const { partnerSharing: before } = draft;
  const { partnerSharing: now } = here;
  if (draft.updatedAt > here.updatedAt || !now || now.partnerStableId !== before?.partnerStableId) return draft;
  const isRefused = isSharingWanted(before) && !isSharingWanted(now);
  const isCallRefused = isCallWanted(before) && !isCallWanted(now);
  // The time goes along, or another backup from before the "no" could count as newer and undo it.
  return isRefused || isCallRefused ? { ...draft, partnerSharing: now, updatedAt: here.updatedAt } : draft;
}

/** A conversation would send its waiting messages as soon as it is opened. */
function keepChatHere([key, text]: [string, string]): [string, string][] {
  if (key.startsWith(MESSAGE_RETRY_QUEUE_KEY)) return [];
  const messages = key.startsWith(CHAT_MESSAGES_KEY) ? parseStored(z.array(z.looseObject({})), text) : null;
  if (!messages?.some(isWaiting)) return [[key, text]];
  const kept = messages.map((message) => (isWaiting(message) ? { ...message, deliveryStatus: 'local-only' } : message));
  return [[key, JSON.stringify(kept)]];
}

const isWaiting = ({ deliveryStatus }: Record<string, unknown>) => deliveryStatus === 'queued';

function isToBeSent(draft: ReportDraft, pathway: unknown): boolean {
  const { pathwayConsent, mediaFiles = [] } = draft;
  if (isClosedReport(draft) || pathway === 'save-private' || !pathwayConsent || pathwayConsent.pathway !== pathway)
    return false;
  // What is left of it may lie on the old phone.
  const hasFiles = mediaFiles.some((file) => !hasFileArrived(file) && !file.isMissing);
  return hasFiles || !getCaseIdFor(draft, pathwayConsent.pathway);
}

/** A queue that can't be read sends nothing. */
function readQueue(text: string | null | undefined): SyncQueueItem[] {
  try {
    return text ? parseSyncQueue(text) : [];
  } catch {
    return [];
  }
}
