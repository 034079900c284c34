/*
 * Checks the wording and precedence of the evidence privacy functions with small partial items.
 * The first table feeds stored statuses and settings into buildEvidencePrivacyStatus, the second
 * feeds upload fields into getEvidenceUploadStatus, and the last test reads the finished consent
 * lines that join both. The expected texts are fragments of the app's copy, so a change of that
 * copy can break these tests.
 */
import type { EvidenceMediaFile } from './draftRecord';
import {
  buildEvidencePrivacyStatus,
  getEvidencePrivacyDisplayItems,
  getEvidenceUploadStatus,
  summarizeEvidencePrivacyForConsent,
} from './evidencePrivacy';

const item = (fields: object) => fields as Partial<EvidenceMediaFile>;

// Each row gives the item, the settings, then the expected status and a part of its reason. The
// first row shows that the settings come first: a stored "processed" is not told once the blur is
// no longer asked for.
test.each([
  [
    'nothing asked',
    { type: 'photo', privacyStatus: { faceBlur: 'processed' } },
    {},
    'not_requested',
    'Face blur was not requested',
  ],
  ['asked for a photo', { type: 'photo' }, { blurFaces: true }, 'requested', 'does not transform'],
  ['asked for a recording', { type: 'audio' }, { blurFaces: true }, 'unavailable', 'only applies to photo'],
  [
    'an old bare word',
    { type: 'photo', privacyStatus: { faceBlur: 'processed' } },
    { blurFaces: true },
    'processed',
    'does not transform',
  ],
  [
    'a failure that says why',
    { type: 'photo', privacyStatus: { faceBlur: { status: 'failed', reason: '' } } },
    { blurFaces: true },
    'failed',
    '',
  ],
  [
    'a stale request',
    { type: 'photo', privacyStatus: { faceBlur: { status: 'requested', reason: 'old' } } },
    { blurFaces: true },
    'requested',
    'does not transform',
  ],
])('face blur, %s', (_, fields, settings, status, reason) => {
  const { faceBlur } = buildEvidencePrivacyStatus(item(fields), settings);
  expect(faceBlur).toMatchObject({ status, reason: expect.stringContaining(reason) });
});

// The first two rows differ only in "included": an upload that was left out is reported as such
// even if an earlier try failed. The empty uploadError stays the description, because only null or
// undefined brings in the general text.
test.each([
  [{ uploadStatus: 'failed', uploadError: '' }, false, 'Upload not included', undefined],
  [{ uploadStatus: 'failed', uploadError: '' }, true, 'Upload failed', ''],
  [{ storagePath: 'x' }, true, 'Upload completed', undefined],
  [{}, true, 'Not sent', undefined],
])('an upload is told truthfully: %j included %s', (fields, included, label, description) => {
  const row = getEvidenceUploadStatus(item(fields), { included });
  // toMatchObject with an undefined description would demand that the row has none, so rows
  // without an expectation leave the key out.
  expect(row).toMatchObject(description === undefined ? { label } : { label, description });
});

test('the lines read before consent name each item and each treatment', () => {
  const [line, untyped] = summarizeEvidencePrivacyForConsent([
    item({ type: 'photo' }),
    item({}),
  ] as EvidenceMediaFile[]);
  // Without settings every treatment reads as not requested. The upload comes last, and counts as
  // included by default.
  expect(line).toMatch(/^Photo evidence 1: Blur not requested: .*; Not sent: /);
  expect(untyped).toMatch(/^Evidence evidence 2: /);
  expect(getEvidencePrivacyDisplayItems(item({}), { encryptFiles: true })[2]?.label).toBe('Encrypt requested');
});
