/*
 * Pins down the words and numbers that evidence shows about itself. Most cases change a few fields
 * of one sample file, build its display item through `shown` and compare a single label. The rest
 * check the totals of a list, whether a draft's next step sends its evidence away, and how a
 * picked file is told to be a photo or a video.
 */
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import {
  buildEvidenceVaultItem,
  buildEvidenceVaultSummary,
  type EvidenceVaultItemOptions,
  getEvidenceVaultMediaTypeFromPickerAsset,
  getEvidenceVaultUploadIncludedForDraft,
} from './evidenceVault';

/**
 * Stands for a file name made by a machine, which must not be shown as a title.
 */
const UUID = '20c799f8-b5b0-4a62-8e6f-0cf17366505d';
/**
 * A plain photo with an empty name, so a title is made up for it unless a case gives one.
 */
const file = (change: Partial<EvidenceMediaFile> = {}): EvidenceMediaFile => ({
  id: 'a',
  type: 'photo',
  uri: 'file:///evidence.jpg',
  fileName: '',
  size: 1,
  timestamp: new Date(2026, 11, 22, 18, 5),
  ...change,
});
const shown = (change: Partial<EvidenceMediaFile>, options?: EvidenceVaultItemOptions, index = 0) =>
  buildEvidenceVaultItem(file(change), index, options);

// The index starts at 0 and the number in the title at 1, hence index 2 gives "Photo evidence 3".
// A type nobody knows falls back to the general word, which is why "Evidence" appears twice.
test.each<[Partial<EvidenceMediaFile>, number, string]>([
  [{ fileName: ' bus stop.jpg ' }, 0, 'bus stop.jpg'],
  [{ fileName: '  ', type: 'audio' }, 0, 'Audio evidence 1'],
  [{ fileName: `evidence-${UUID}.jpg` }, 2, 'Photo evidence 3'],
  [{ type: 'hologram' as 'photo' }, 0, 'Evidence evidence 1'],
])('%j at %i is called "%s"', (change, index, title) => {
  expect(shown(change, {}, index).title).toBe(title);
});

// The pairs sit on both sides of each limit. 1535 / 1024 is just under 1.5 and rounds to 1, while
// 1536 is exactly 1.5 and rounds to 2. 1048575 is one byte short of a megabyte, so it still reads
// as 1024 KB.
test.each([
  [0, 'Size unknown'],
  [-5, 'Size unknown'],
  [Number.NaN, 'Size unknown'],
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1535, '1 KB'],
  [1536, '2 KB'],
  [1048575, '1024 KB'],
  [1048576, '1.0 MB'],
  [1572864, '1.5 MB'],
])('%p bytes read "%s"', (size, label) => {
  expect(shown({ size }).fileSizeLabel).toBe(label);
});

test('a time that is no time says so, and a stored text is a time', () => {
  expect(shown({ timestamp: 'yesterday' as unknown as Date }).timestampLabel).toBe('Time not recorded');
  expect(shown({ timestamp: '2026-12-22T18:05:00' as unknown as Date }).timestampLabel).toContain('2026');
});

test('a hidden recording is named as such, whatever else it says about its source', () => {
  expect(shown({ isFromStealth: true, captureSource: 'camera' }).sourceLabel).toBe('Stealth trigger');
  // `toString` exists on every plain object, so a simple lookup would find a function instead of
  // falling back.
  expect(shown({ captureSource: 'toString' as 'camera' }).sourceLabel).toBe('Saved evidence');
});

// The rows show which fact wins: a draft that keeps its evidence here hides even a finished
// upload, and a stored path counts as arrival although the draft is still queued.
test.each<[string, Partial<EvidenceMediaFile>, EvidenceVaultItemOptions, string]>([
  ['it stays here', { uploadStatus: 'uploaded' }, { uploadIncluded: false }, 'Upload not included'],
  ['it failed', { uploadStatus: 'failed' }, {}, 'Upload failed'],
  ['it arrived, though its draft waits', { storagePath: 'x' }, { draftStatus: 'queued' }, 'Upload completed'],
  ['its draft waits', {}, { draftStatus: 'queued' }, 'Queued with draft'],
  ['nobody agreed to send it', {}, {}, 'Not sent'],
])('upload when %s', (_, change, options, label) => {
  expect(shown(change, options).uploadStatus).toMatchObject({ feature: 'upload', label });
});

// Up to 16 characters are shown whole; from 17 on, the first 12 and the last 4.
test.each([
  [undefined, 'No checksum is saved for this evidence item in the draft.'],
  ['   ', 'No checksum is saved for this evidence item in the draft.'],
  ['0123456789abcdef', 'Checksum saved: 0123456789abcdef.'],
  ['0123456789abcdefg', 'Checksum saved: 0123456789ab...defg.'],
])('the checksum %p reads "%s"', (checksum, description) => {
  expect(shown({ checksum }).integrityStatus.description).toBe(description);
});

// A running or failed attempt is reported even when an older transcript exists, and a transcript
// of blanks counts as none.
test.each<[EvidenceVaultItemOptions, string | undefined, string]>([
  [{ transcriptionStatus: 'loading' }, 'words', 'Audio transcription is in progress.'],
  [{ transcriptionStatus: 'error', transcriptionError: 'No engine.' }, 'words', 'No engine.'],
  [{ transcriptionStatus: 'error' }, undefined, 'Audio transcription did not complete.'],
  [{}, 'words', 'An editable transcript is saved with this audio item.'],
  [{}, ' ', 'No transcript is saved for this audio item.'],
])('a recording with %j and transcript %p', (options, transcript, description) => {
  expect(shown({ type: 'audio', transcript }, options).transcriptionStatus?.description).toBe(description);
  // For other types the key must be absent, not merely undefined.
  expect(shown({ type: 'video', transcript }, options)).not.toHaveProperty('transcriptionStatus');
});

// Evidence counts as leaving unless the pathway says otherwise. In a referral, the choice in
// `referralSelection` beats the draft's own `includeBrief`, as the last two rows show both ways
// round.
test.each<[object | null, boolean]>([
  [null, true],
  [{}, true],
  [{ selectedPathway: 'elsewhere' }, true],
  [{ selectedPathway: 'escalate', includeBrief: false }, true],
  [{ selectedPathway: 'save-private' }, false],
  [{ selectedPathway: 'anonymous-map' }, false],
  [{ selectedPathway: 'referral' }, true],
  [{ selectedPathway: 'referral', includeBrief: false }, false],
  [{ selectedPathway: 'referral', includeBrief: true, referralSelection: { includeBrief: false } }, false],
  [{ selectedPathway: 'referral', includeBrief: false, referralSelection: { includeBrief: true } }, true],
])('evidence of %j leaves the phone: %p', (draft, isIncluded) => {
  expect(getEvidenceVaultUploadIncludedForDraft(draft as ReportDraft | null)).toBe(isIncluded);
});

test('a list is counted, each piece for all that it is', () => {
  const files = [
    file({ uri: '', description: 'note' }),
    file({ uploadStatus: 'uploaded' }),
    file({ uploadStatus: 'failed' }),
    file({ type: 'video', transcript: 'words' }),
  ];
  // One switch for the whole draft makes all four files count as having a request.
  const privacySettings = { blurFaces: true, removeMetadata: false, encryptFiles: false };
  // The first file has no address and the second is uploaded, so two remain as local only. Queued
  // is 4 - 1 uploaded - 1 failed = 2.
  expect(buildEvidenceVaultSummary(files, { draftStatus: 'queued', privacySettings })).toEqual({
    total: 4,
    localOnly: 2,
    queued: 2,
    uploaded: 1,
    failed: 1,
    privacyRequested: 4,
    transcriptsSaved: 1,
    notesSaved: 1,
  });
  // With the upload left out, the second file no longer counts as uploaded and joins the local
  // ones: three, as the first still has no address.
  expect(buildEvidenceVaultSummary(files, { draftStatus: 'queued', uploadIncluded: false })).toMatchObject({
    queued: 0,
    uploaded: 0,
    localOnly: 3,
  });
  expect(Object.values(buildEvidenceVaultSummary(null))).toEqual(Array(8).fill(0));
});

test.each([
  [{ mimeType: 'VIDEO/MP4' }, 'video'],
  [{ mimeType: 'image/heic' }, 'photo'],
  [{ name: 'clip.MP4' }, 'video'],
  [{ name: 'clip.mp4.jpg' }, 'photo'],
  [{}, 'photo'],
] as const)('%j from the library is a %s', (picked, type) => {
  expect(getEvidenceVaultMediaTypeFromPickerAsset(picked)).toBe(type);
});
