// The history of a case: what the server recorded, what a partner did, and what the person added on this phone.
import type { SyncStatus } from '~/core/onlineStatus';
import { readTime } from '~/core/readTime';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { isReferralByPartner } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { describePartnerCaseEvent } from '~/features/support/partners/partnerTimeline';
import { CASE_INFO_COPY, CASE_TIMELINE_COPY as COPY, PATHWAY_LABELS, STOP_SHARING_COPY } from '~/i18n/casesCopy';
import { withPartnerName } from '~/i18n/partnerCopy';
import { formatCaseDateTime, hasWords, labelPathway, toTitleWords } from '../caseFormats';
import { type CaseAttachment, type CaseEvent, type CaseRecord, toAppPathway } from '../caseRecords';
import { buildDraftTimelineItems } from '../localCase';
import {
  describeStatusChange,
  getStatusLabel,
  isAnonymousMapCaseRecord,
  type NormalizedCaseSummary,
} from '../readCaseSummary';
import type { SendingView } from '../state/reportState';
import type { SyncQueueItem } from '../syncQueueItem';
import type { CaseAdditionalInfoEntry } from './caseAdditionalInfo';

export type CaseTimelineEntry = {
  id: string;
  /** Picks the icon. */
  type: string;
  title: string;
  body: string;
  time: string;
  chips: string[];
  isKeyEvent: boolean;
};
/**
 * Keeps the real date until the entries are sorted, since the formatted `time` is only meant for
 * display.
 */
type Dated = Omit<CaseTimelineEntry, 'time'> & { at: Date };

/**
 * With a `localRecord`, the summary, attachments, events and info play no part; without one, the
 * queue, `sending` and `syncStatus` don't.
 */
export type CaseHistory = {
  record: CaseRecord | null;
  summary: NormalizedCaseSummary;
  attachments: readonly CaseAttachment[];
  events: readonly CaseEvent[];
  info: readonly CaseAdditionalInfoEntry[];
  /** Only when the record is this draft itself. */
  localRecord: ReportDraft | null;
  /** What the report on this phone says of its partner. */
  sharing?: PartnerSharing | undefined;
  /** The person asked to stop the sharing, and the server doesn't know yet. */
  isStopAsked?: boolean;
  queue: readonly SyncQueueItem[];
  sending?: SendingView | null;
  syncStatus: SyncStatus;
};

/** Newest first. */
export function buildCaseTimeline({
  localRecord,
  queue,
  sending,
  syncStatus,
  sharing,
  isStopAsked = false,
  ...sent
}: CaseHistory): CaseTimelineEntry[] {
  const { record } = sent;
  // Without a record there is no timeline at all, not even the entry about stopped sharing.
  if (!record) return [];
  // The default stands before the spread, so an item that brings its own `isKeyEvent` keeps it.
  const items: Dated[] = localRecord
    ? buildDraftTimelineItems(localRecord, queue, syncStatus, sending ?? undefined).map((item) => ({
        isKeyEvent: false,
        ...item,
      }))
    : buildSentItems({ ...sent, record });
  // The stop entry joins either kind of history. Entries with equal times keep the order in which
  // they were put together.
  return [...items, ...describeStop(sharing, isStopAsked, localRecord)]
    .sort((a, b) => b.at.getTime() - a.at.getTime())
    .map(({ at, ...item }) => ({ ...item, time: formatCaseDateTime(at) }));
}

/**
 * Gives one entry, or none without a readable withdrawal time. `unsent` is the draft when the
 * record lies only on this phone.
 */
function describeStop(sharing: PartnerSharing | undefined, isAsked: boolean, unsent: ReportDraft | null): Dated[] {
  const at = readTime(sharing?.withdrawnAt);
  if (!at) return [];
  const { status, caseDetail, review, partnerShortName } = getPartnerSharingCopyFor(sharing?.partnerStableId);
  const say = (text: string) => withPartnerName(text, partnerShortName);
  // Used when the report was neither routed nor made private; an unsent referral that goes through
  // the partner has its own wording.
  const kept = unsent && isReferralByPartner(unsent) ? say(STOP_SHARING_COPY.waitingDone) : review.turnedOffToastBody;
  // Saved privately after the answer to its sending got lost, it goes to nobody any more.
  const isPrivate = unsent?.selectedPathway === 'save-private';
  // A routed report or one saved privately gets the "stop done" text. With "save-private" and no
  // outcome, the test expects "can no longer see this report".
  const done = sharing?.outcome?.status === 'routed' || isPrivate ? caseDetail.stopDoneBody : kept;
  // Until the server knows of the stop, body and title both speak of a request and not of
  // something done.
  const body = isAsked ? say(STOP_SHARING_COPY.asked) : done;
  const title = isAsked ? caseDetail.stopPendingTitle : status.withdrawn;
  return [{ id: 'sharing-stopped', type: 'consent', at, title, body, chips: [], isKeyEvent: true }];
}

type Sent = Pick<CaseHistory, 'summary' | 'attachments' | 'events' | 'info'> & { record: CaseRecord };

/**
 * Joins the opening entry, the person's notes and the server's events. `describe` words the events
 * that `describePartnerCaseEvent` doesn't take.
 */
function buildSentItems({ record, summary, attachments, events, info }: Sent): Dated[] {
  const isMap = isAnonymousMapCaseRecord(record.pathway, summary);
  // A map record shows no media. Otherwise the summary's count wins, even when it is 0; the
  // attachments are counted only if it is missing.
  const mediaCount = isMap ? 0 : (summary.mediaCount ?? attachments.length);
  const media = mediaCount > 0 ? [COPY.media(mediaCount)] : [];
  const status = getStatusLabel(record.status);
  // Takes the event's own pathway if it has words, then the summary's, then the record's. Passing
  // null asks for that fallback directly.
  const pathwayLabel = (pathway: unknown) =>
    labelPathway(
      toAppPathway(hasWords(pathway) ? pathway : (summary.pathway ?? record.pathway)),
      PATHWAY_LABELS.detail,
    );

  // `||` makes an empty description fall back to the standard text as well.
  const created: Dated = {
    id: 'case-created',
    type: 'created',
    title: COPY.created,
    body: isMap ? COPY.createdMap : summary.incidentDescription || COPY.createdBody,
    at: record.createdAt,
    chips: [COPY.pathway(pathwayLabel(null)), ...media, status],
    isKeyEvent: true,
  };

  function describe({ eventType, payload }: CaseEvent): Pick<Dated, 'body' | 'chips' | 'isKeyEvent'> {
    const message = hasWords(payload.message) ? payload.message : undefined;
    switch (eventType) {
      case 'submission':
        return { body: COPY.submitted(pathwayLabel(payload.pathway)), chips: [...media, status], isKeyEvent: true };
      case 'status_change': {
        // The record's present status is passed along for payloads that name none: `{}` on a
        // closed case reads "Status updated to Closed."
        const { body, label } = describeStatusChange(payload, record.status);
        return { body, chips: [label], isKeyEvent: true };
      }
      case 'evidence_uploaded': {
        // Without a list, an upload event stands for one item. A numeric `count` outranks this: `{
        // items: [1, 2, 3] }` gives 3, and `{}` gives 1.
        const counted = Array.isArray(payload.items) ? payload.items.length : 1;
        const count = typeof payload.count === 'number' ? payload.count : counted;
        return { body: COPY.evidenceUploaded(count), chips: [COPY.media(count)], isKeyEvent: false };
      }
      case 'deletion_requested': {
        // A missing time becomes NaN and thus an invalid date, as does unreadable text; the chip
        // is then left out instead of formatting it.
        const at = new Date(hasWords(payload.requestedAt) ? payload.requestedAt : Number.NaN);
        const requested = Number.isNaN(at.getTime()) ? [] : [COPY.requestedAt(formatCaseDateTime(at))];
        return { body: COPY.deletionRequested, chips: [...COPY.deletionChips, ...requested], isKeyEvent: true };
      }
      default:
        // The event's own message comes first, then the text for a note, then the general one.
        return { body: message ?? (eventType === 'note' ? COPY.note : COPY.update), chips: [], isKeyEvent: false };
    }
  }

  const recorded = events.map((event): Dated => {
    const { id, eventType: type, createdAt: at, payload } = event;
    // Asked first, because partner events bring their own title and body and skip the lookup
    // below.
    const partner = describePartnerCaseEvent(event);
    if (partner) {
      const { title, body, reference } = partner;
      // The hint about calling is only added when there is a reference to quote.
      const { callHint } = getPartnerSharingCopyFor(payload.partner).timeline;
      const chips = reference ? [COPY.reference(reference)] : [];
      return { id, type, at, title, body: reference ? `${body} ${callHint}` : body, chips, isKeyEvent: true };
    }
    // Types come from the server, and one named like an inherited member, such as "constructor",
    // must not find it. Unlisted types are turned into words: "some-new_thing" becomes "Some New
    // Thing".
    const title = (Object.hasOwn(COPY.events, type) && COPY.events[type]) || toTitleWords(type);
    return { id, type, at, title, ...describe(event) };
  });
  // This order settles ties: at the same time, the creation comes before notes, and notes before
  // events.
  return [created, ...info.map(describeInfo), ...recorded];
}

/**
 * An unknown status is shown as saved locally, and an unknown remote state adds no chip. Notes
 * added on this phone have the status "saved_local", so they aren't key events.
 */
function describeInfo({ id, status, remoteState, networkState, body, createdAt }: CaseAdditionalInfoEntry): Dated {
  const remote = COPY.info.remote[remoteState];
  return {
    id,
    type: 'additional_info',
    title: COPY.info.titles[status] ?? COPY.info.savedTitle,
    body,
    at: createdAt,
    chips: [
      CASE_INFO_COPY.statuses[status] ?? CASE_INFO_COPY.savedLocally,
      ...(remote ? [remote] : []),
      ...(networkState === 'offline' ? [COPY.info.savedOffline] : []),
    ],
    isKeyEvent: status === 'sent',
  };
}
