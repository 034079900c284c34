// Which privacy treatments a person asked for, and what was really done. This build changes no file, and the texts say
// so. The status is always derived from the draft's settings.
import { EVIDENCE_PRIVACY_COPY } from '~/i18n/draftsCopy';
import type { BadgeProps } from '~/ui/text/Badge';
import type {
  EvidenceMediaFile,
  EvidencePrivacyFeature,
  EvidencePrivacyFeatureStatus,
  EvidencePrivacySettings,
  EvidencePrivacyStatus,
  EvidencePrivacyStatusWord,
} from './draftRecord';

/**
 * The order in which the treatments are shown and read out. buildEvidencePrivacyStatus names the
 * same three keys by hand, so a new treatment has to be added there too.
 */
export const EVIDENCE_PRIVACY_FEATURES: readonly EvidencePrivacyFeature[] = [
  'faceBlur',
  'metadataRemoval',
  'fileEncryption',
];
/**
 * Nothing is asked for until the person switches it on. Shared by all callers, so it is copied and
 * not changed.
 */
export const SAFE_DEFAULT_EVIDENCE_PRIVACY_SETTINGS: EvidencePrivacySettings = {
  blurFaces: false,
  removeMetadata: false,
  encryptFiles: false,
};
/**
 * The settings and the treatments have different names; this is the one place that pairs them.
 */
const SETTING_OF: Record<EvidencePrivacyFeature, keyof EvidencePrivacySettings> = {
  faceBlur: 'blurFaces',
  metadataRemoval: 'removeMetadata',
  fileEncryption: 'encryptFiles',
};
/** A treatment that had started keeps its status; all others follow from the settings. */
const KEPT_STATUSES = ['processing', 'processed', 'failed'];

/**
 * One row for the screen or the consent line. The upload is no treatment, but it borrows the same
 * status words so that both kinds of row can be listed together.
 */
export type EvidencePrivacyDisplayItem = {
  feature: EvidencePrivacyFeature | 'upload';
  label: string;
  status: EvidencePrivacyStatusWord;
  description: string;
};
type Settings = Partial<EvidencePrivacySettings> | null | undefined;
type Item = Partial<EvidenceMediaFile>;

export function normalizeEvidencePrivacySettings(settings?: Settings): EvidencePrivacySettings {
  // Spreading null or undefined adds nothing, so both give the defaults. A key that is present but
  // undefined does overwrite its default, which is one reason why readers compare with true.
  return { ...SAFE_DEFAULT_EVIDENCE_PRIVACY_SETTINGS, ...settings };
}
export const resolveEvidencePrivacySettingsForDraft = normalizeEvidencePrivacySettings;

/**
 * Works out all three statuses afresh on each call and leaves the item as it is. Stored statuses
 * are only an input to featureStatus.
 */
export function buildEvidencePrivacyStatus(item: Item = {}, settings?: Settings): EvidencePrivacyStatus {
  const requested = normalizeEvidencePrivacySettings(settings);
  // Only a real true counts as a request; a restored "true" or 1 does not.
  const status = (feature: EvidencePrivacyFeature) =>
    featureStatus(feature, item, requested[SETTING_OF[feature]] === true);
  return {
    faceBlur: status('faceBlur'),
    metadataRemoval: status('metadataRemoval'),
    fileEncryption: status('fileEncryption'),
  };
}

/**
 * Decides in a fixed order: a treatment that is not asked for ends here, then the status that the
 * settings imply is derived, and last a stored status may replace it if it is one of the kept
 * ones.
 */
function featureStatus(
  feature: EvidencePrivacyFeature,
  item: Item,
  isRequested: boolean,
): EvidencePrivacyFeatureStatus {
  const copy = EVIDENCE_PRIVACY_COPY[feature];
  if (!isRequested) return { status: 'not_requested', reason: copy.notRequested };
  // Only faces in pictures can be blurred. An item without a type also counts as impossible: {}
  // with blurFaces on becomes "unavailable".
  const isImpossible = feature === 'faceBlur' && item.type !== 'photo' && item.type !== 'video';
  const derived: EvidencePrivacyFeatureStatus = isImpossible
    ? { status: 'unavailable', reason: EVIDENCE_PRIVACY_COPY.faceBlurUnavailable }
    : { status: 'requested', reason: copy.requested };
  // Older drafts contain only the word.
  const entry: unknown = item.privacyStatus?.[feature];
  // Brings both stored forms to one shape: "processed" becomes { status: "processed" }. Null and
  // undefined pass through, and the optional chaining below copes with them.
  const stored = (
    typeof entry === 'string' ? { status: entry } : entry
  ) as Partial<EvidencePrivacyFeatureStatus> | null;
  // A stored "requested" or "unavailable" is dropped here, so its old reason gives way to the
  // present text.
  if (!KEPT_STATUSES.includes(stored?.status ?? '')) return derived;
  // The stored entry lies over the derived one, and the reason is set last because a bare word
  // brings none. An empty stored reason is kept, since only null and undefined fall back.
  return { ...derived, ...stored, reason: stored?.reason ?? derived.reason };
}

/**
 * Returns a shallow copy whose privacyStatus is replaced as a whole. Storing the result with a
 * setting off therefore stores "not_requested" in place of an earlier outcome.
 */
export function withEvidencePrivacyStatus<File extends Item>(item: File, settings?: Settings): File {
  return { ...item, privacyStatus: buildEvidencePrivacyStatus(item, settings) };
}

export function normalizeMediaPrivacyStatuses(
  items: readonly EvidenceMediaFile[] | null | undefined,
  settings?: Settings,
): EvidenceMediaFile[] | undefined {
  // No list stays undefined, while an empty list stays an empty list, so the two can still be told
  // apart.
  return Array.isArray(items) ? items.map((item) => withEvidencePrivacyStatus(item, settings)) : undefined;
}

export function getEvidencePrivacyDisplayItems(item: Item, settings?: Settings): EvidencePrivacyDisplayItem[] {
  const all = buildEvidencePrivacyStatus(item, settings);
  return EVIDENCE_PRIVACY_FEATURES.map((feature) => {
    const { status, reason } = all[feature];
    // A status that the copy has no word for is labelled as not requested; the row still carries
    // the status itself.
    const word = EVIDENCE_PRIVACY_COPY.statusWords[status] ?? EVIDENCE_PRIVACY_COPY.statusWords.not_requested;
    return { feature, label: `${EVIDENCE_PRIVACY_COPY[feature].label} ${word}`, status, description: reason };
  });
}

/**
 * The order of the checks matters: left out beats failed, and failed beats uploaded. An item with
 * a storagePath from before and uploadStatus "failed" is thus told as failed.
 */
export function getEvidenceUploadStatus(item: Item, { included }: { included?: boolean }): EvidencePrivacyDisplayItem {
  const { notIncluded, failed, completed, pending } = EVIDENCE_PRIVACY_COPY.upload;
  if (included !== true) return { feature: 'upload', status: 'not_requested', ...notIncluded };
  if (item.uploadStatus === 'failed') {
    // The description comes after the spread so that the item's own error replaces the general
    // text.
    return { feature: 'upload', status: 'failed', ...failed, description: item.uploadError ?? failed.description };
  }
  // One of the three marks is enough, so an item that has only a storagePath counts as uploaded.
  // An empty string does not.
  const isUploaded = item.uploadStatus === 'uploaded' || item.uploadedAt || item.storagePath;
  if (isUploaded) return { feature: 'upload', status: 'processed', ...completed };
  return { feature: 'upload', status: 'requested', ...pending };
}

type UploadOptions = { uploadIncluded?: boolean };

/** One line for each item, shown before the person agrees. */
export function summarizeEvidencePrivacyForConsent(
  items: readonly EvidenceMediaFile[] | null | undefined,
  settings?: Settings,
  { uploadIncluded = true }: UploadOptions = {},
): string[] {
  // The number is the place in the whole list, not among items of the same type: a photo followed
  // by an audio file gives 1 and 2.
  return (items ?? []).map((item, index) => {
    const rows = [
      ...getEvidencePrivacyDisplayItems(item, settings),
      getEvidenceUploadStatus(item, { included: uploadIncluded }),
    ];
    const type = item.type ? titleCase(item.type) : EVIDENCE_PRIVACY_COPY.itemWithoutType;
    const told = rows.map(({ label, description }) => `${label}: ${description}`).join('; ');
    return `${EVIDENCE_PRIVACY_COPY.itemTitle(type, index + 1)}: ${told}`;
  });
}

/**
 * Underscores go first, because \b sees them as part of a word: "some_type" becomes "some type"
 * and then "Some Type".
 */
const titleCase = (text: string) => text.replace(/_/g, ' ').replace(/\b[a-z]/g, (letter) => letter.toUpperCase());

export function buildEvidencePrivacyManifest(
  items: readonly EvidenceMediaFile[] | null | undefined,
  settings?: Settings,
  { uploadIncluded = true }: UploadOptions = {},
) {
  // Takes over only the id and the type, and derives the rest, so file names, paths and
  // descriptions do not get into the manifest.
  return (items ?? []).map((item) => ({
    id: item.id,
    type: item.type,
    privacyStatus: buildEvidencePrivacyStatus(item, settings),
    uploadStatus: getEvidenceUploadStatus(item, { included: uploadIncluded }),
  }));
}

/**
 * Looks at the settings alone. Without an item it can't tell whether a treatment is possible, so
 * it gives the request text even where an item would get "unavailable".
 */
export function summarizeEvidencePrivacyRequests(settings?: Settings): string[] {
  const requested = normalizeEvidencePrivacySettings(settings);
  const on = EVIDENCE_PRIVACY_FEATURES.filter((feature) => requested[SETTING_OF[feature]] === true);
  return on.map((feature) => EVIDENCE_PRIVACY_COPY[feature].requested);
}

const VARIANTS: Partial<Record<string, NonNullable<BadgeProps['variant']>>> = {
  processed: 'success',
  failed: 'destructive',
  requested: 'warning',
  processing: 'warning',
  unavailable: 'info',
};

/**
 * Takes any string. "not_requested" has no entry above, and like unknown words it gets the neutral
 * variant.
 */
export function getEvidencePrivacyStatusVariant(status: string): NonNullable<BadgeProps['variant']> {
  return VARIANTS[status] ?? 'secondary';
}
