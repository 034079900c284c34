// What one piece of evidence shows about itself: what it is, where it came from, and how far it has gone.

import { givenFileName } from '~/features/drafts/files/givenFileName';
import type {
  EvidenceMediaFile,
  EvidencePrivacySettings,
  EvidencePrivacyStatusWord,
  ReportDraft,
  ReportPathway,
} from '~/features/drafts/record/draftRecord';
import {
  type EvidencePrivacyDisplayItem,
  getEvidencePrivacyDisplayItems,
  getEvidencePrivacyStatusVariant,
  getEvidenceUploadStatus,
} from '~/features/drafts/record/evidencePrivacy';
import { shouldIncludeReferralBrief } from '~/features/support/directory/referralSelection';
import { EVIDENCE_ITEM_COPY as COPY } from '~/i18n/reportCopy';
import type { Picked } from '~/phone/contracts';

/**
 * One line of state: `status` is the word that code compares and counts by, the other two are for
 * reading.
 */
export type EvidenceVaultStatus = { label: string; status: EvidencePrivacyStatusWord; description: string };

export type TranscriptionState = { status: 'idle' | 'loading' | 'success' | 'error'; error?: string };

/**
 * Facts from outside the file's own record. The summary passes the same options on for each file
 * in its list.
 */
export type EvidenceVaultItemOptions = {
  privacySettings?: EvidencePrivacySettings;
  /** Whether the draft's evidence is meant to leave the phone. */
  uploadIncluded?: boolean;
  draftStatus?: ReportDraft['status'];
  /** Its file is not on this phone. */
  isMissing?: boolean;
  transcriptionStatus?: TranscriptionState['status'];
  transcriptionError?: string;
};

export type EvidenceVaultItem = {
  id: string;
  title: string;
  typeLabel: string;
  sourceLabel: string;
  fileSizeLabel: string;
  timestampLabel: string;
  /**
   * Trimmed; empty when there is no description.
   */
  note: string;
  /**
   * Repeats the option alone. A file with a blank address has a failed `localStatus` while this
   * stays false.
   */
  isMissing: boolean;
  localStatus: EvidenceVaultStatus;
  uploadStatus: EvidencePrivacyDisplayItem;
  integrityStatus: EvidenceVaultStatus;
  /** Only for sound. */
  transcriptionStatus?: EvidenceVaultStatus;
  privacyItems: EvidencePrivacyDisplayItem[];
};

/**
 * Turns a stored file into texts ready to show, without changing it. `index` is the place in the
 * list, from 0, and matters just for the made-up title of a file without a given name. The result
 * is also what the summary counts, so a status changed here changes the totals too.
 */
export function buildEvidenceVaultItem(
  item: EvidenceMediaFile,
  index: number,
  options: EvidenceVaultItemOptions = {},
): EvidenceVaultItem {
  const typeLabel = wordFor(COPY.types, item.type);
  return {
    id: item.id,
    title: givenFileName(item) || COPY.title(typeLabel, index + 1),
    typeLabel,
    sourceLabel: getEvidenceCaptureSourceLabel(item),
    fileSizeLabel: sizeLabel(item.size),
    timestampLabel: timeLabel(item.timestamp),
    note: item.description?.trim() ?? '',
    isMissing: options.isMissing ?? false,
    localStatus:
      isFilled(item.uri) && !options.isMissing
        ? { status: 'processed', ...COPY.local.saved }
        : { status: 'failed', ...COPY.local.missing },
    uploadStatus: uploadStatus(item, options),
    integrityStatus: integrityStatus(item.checksum),
    ...(item.type === 'audio' && { transcriptionStatus: transcriptStatus(item, options) }),
    privacyItems: getEvidencePrivacyDisplayItems(item, options.privacySettings),
  };
}

/**
 * Text of nothing but blanks counts as absent.
 */
const isFilled = (text: string | undefined) => Boolean(text?.trim());

/**
 * Asks for the object's own keys, since stored records may hold words this version doesn't know. A
 * key such as `toString` would otherwise find an inherited function.
 */
const wordFor = (words: Record<string, string> & { other: string }, key: string | undefined) =>
  key !== undefined && Object.hasOwn(words, key) ? (words[key] ?? words.other) : words.other;

/**
 * The stealth flag beats the stored source, so a flagged recording is never labelled as coming
 * from the camera.
 */
export function getEvidenceCaptureSourceLabel({ isFromStealth, captureSource }: EvidenceMediaFile): string {
  return wordFor(COPY.sources, isFromStealth ? 'stealth_auto' : captureSource);
}

const KB = 1024;
const MB = KB * KB;

function sizeLabel(size: number | undefined): string {
  // The first test catches a missing size, 0 and NaN, the second a negative number.
  if (!size || !(size > 0)) return COPY.sizeUnknown;
  // Units change at the exact byte count, before rounding, so the last sizes below a megabyte read
  // "1024 KB". From there on one decimal is shown: 1572864 bytes are "1.5 MB".
  if (size < KB) return `${size} B`;
  return size < MB ? `${Math.round(size / KB)} KB` : `${(size / MB).toFixed(1)} MB`;
}

function timeLabel(timestamp: Date | string | undefined): string {
  // Accepts stored text as well as a Date. NaN stands in for a missing time because `new
  // Date(null)` would be a real date in 1970; this way it ends as "unknown" on the next line.
  const time = new Date(timestamp ?? Number.NaN);
  if (Number.isNaN(time.getTime())) return COPY.timeUnknown;
  // Spelled out: Hermes on Android has not always known `dateStyle` and `timeStyle`.
  return time.toLocaleString(undefined, {
    year: 'numeric',
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  });
}

/**
 * Starts from the file's own upload state and puts the queue's words over it in a single case: the
 * upload is requested and the draft is queued. Uploaded, failed and left-out files keep their own
 * words whatever the draft does.
 */
function uploadStatus(
  item: EvidenceMediaFile,
  { uploadIncluded = true, draftStatus }: EvidenceVaultItemOptions,
): EvidencePrivacyDisplayItem {
  const known = getEvidenceUploadStatus(item, { included: uploadIncluded });
  const isQueued = known.status === 'requested' && draftStatus === 'queued';
  return isQueued ? { ...known, ...COPY.upload.queued } : known;
}

/**
 * Says that a checksum is saved, not that the file was compared with it. A hash of 64 characters
 * is cut to 12, three dots and 4.
 */
function integrityStatus(checksum: string | undefined): EvidenceVaultStatus {
  const { recorded, unavailable } = COPY.integrity;
  const hash = checksum?.trim();
  if (!hash) return { status: 'unavailable', ...unavailable };
  const short = hash.length <= 16 ? hash : `${hash.slice(0, 12)}...${hash.slice(-4)}`;
  return { label: recorded.label, status: 'processed', description: recorded.description(short) };
}

/**
 * The order matters: the current attempt comes before the saved text, so trying again over an old
 * transcript shows as running. `success` and `idle` have no branch of their own; then the
 * transcript itself decides.
 */
function transcriptStatus(
  { transcript }: EvidenceMediaFile,
  { transcriptionStatus, transcriptionError }: EvidenceVaultItemOptions,
): EvidenceVaultStatus {
  const { running, failed, saved, none } = COPY.transcript;
  if (transcriptionStatus === 'loading') return { status: 'requested', ...running };
  if (transcriptionStatus === 'error') {
    return { status: 'failed', label: failed.label, description: transcriptionError ?? failed.description };
  }
  return isFilled(transcript) ? { status: 'processed', ...saved } : { status: 'not_requested', ...none };
}

export const getEvidenceVaultStatusVariant = getEvidencePrivacyStatusVariant;

export type EvidenceVaultSummary = Record<
  'total' | 'localOnly' | 'queued' | 'uploaded' | 'failed' | 'privacyRequested' | 'transcriptsSaved' | 'notesSaved',
  number
>;

/**
 * Counts from the same display items that a list would show for these options, so totals and rows
 * agree. The groups overlap: a file waiting in a queued draft is in both `localOnly` and `queued`.
 * No list gives zeros throughout.
 */
export function buildEvidenceVaultSummary(
  mediaFiles: readonly EvidenceMediaFile[] | null | undefined,
  options: EvidenceVaultItemOptions = {},
): EvidenceVaultSummary {
  const { uploadIncluded = true, draftStatus } = options;
  const entries = (mediaFiles ?? []).map((item, index) => ({
    item,
    shown: buildEvidenceVaultItem(item, index, options),
  }));
  const count = (test: (entry: (typeof entries)[number]) => boolean) => entries.filter(test).length;
  const upload = (word: EvidencePrivacyStatusWord) => count(({ shown }) => shown.uploadStatus.status === word);
  const uploaded = upload('processed');
  const failed = upload('failed');
  // `queued` is what remains after uploaded and failed files are taken off, and 0 if the evidence
  // isn't meant to leave. `localOnly` needs a file that is present, so one without an address is
  // in the total but not there.
  return {
    total: entries.length,
    localOnly: count(
      ({ shown }) => shown.localStatus.status === 'processed' && shown.uploadStatus.status !== 'processed',
    ),
    queued: uploadIncluded && draftStatus === 'queued' ? entries.length - uploaded - failed : 0,
    uploaded,
    failed,
    privacyRequested: count(({ shown }) => countPrivacyRequests(shown) > 0),
    transcriptsSaved: count(({ item }) => isFilled(item.transcript)),
    notesSaved: count(({ shown }) => shown.note !== ''),
  };
}

/**
 * Counts whatever was asked for, however it went: a request that failed counts as well.
 */
export const countPrivacyRequests = ({ privacyItems }: EvidenceVaultItem) =>
  privacyItems.filter(({ status }) => status !== 'not_requested').length;

/**
 * A full Record, so a new pathway doesn't compile until someone decides here whether it sends the
 * evidence.
 */
const IS_SENT: Record<ReportPathway, (draft: ReportDraft) => boolean> = {
  'save-private': () => false,
  'anonymous-map': () => false,
  escalate: () => true,
  referral: shouldIncludeReferralBrief,
};

/** Whether the chosen next step sends the evidence away from the phone. */
export function getEvidenceVaultUploadIncludedForDraft(draft: ReportDraft | null | undefined): boolean {
  const pathway = draft?.selectedPathway;
  // Without a draft, without a choice, or with a stored pathway that isn't in the table, the
  // answer is true. The check for an own key also keeps an unknown word from being called as a
  // function.
  return draft && pathway && Object.hasOwn(IS_SENT, pathway) ? IS_SENT[pathway](draft) : true;
}

/** Not every app tells what its files are. */
export function getEvidenceVaultMediaTypeFromPickerAsset({
  mimeType,
  name = '',
}: Pick<Picked, 'mimeType' | 'name'>): 'photo' | 'video' {
  // A MIME type decides alone when there is one; the name is read just without it. The `$` ties
  // the match to the last extension, so `clip.mp4.jpg` is a photo, as is a file that tells
  // nothing.
  const isVideo = mimeType ? /^video\//i.test(mimeType) : /\.(mp4|m4v|mov|3gp|3g2|mkv|webm|avi)$/i.test(name);
  return isVideo ? 'video' : 'photo';
}
