/*
 * Runs the statement export against a simulated phone that holds its files in memory. A test
 * builds a small draft, exports or shares it, and then compares the returned result with the paths
 * and bytes the phone still holds. Failures are set up by naming a phone operation that must
 * throw, so cleaning up is tested through the same public functions as a successful export.
 */
import { phone } from 'tests/phone';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import {
  buildStatementFileName,
  createStatementPdfExport,
  createStatementStructuredExport,
  getStatementExportShareNotice,
  shareStatementExportFile,
} from './statementExport';

const AT = new Date('2026-12-17T15:42:40.123Z');
/**
 * The description holds markup signs and quotes, so the PDF test can tell escaped text from raw
 * text. Passed fields are spread last and win over the defaults.
 */
const draft = (fields: Partial<ReportDraft> = {}): ReportDraft => ({
  id: 'd1',
  createdAt: AT,
  updatedAt: AT,
  incidentDescription: '<b>He</b> & "she"',
  ...fields,
});
const options = { generatedAt: AT.toISOString() };
const paths = () => [...phone.files.keys()];
const read = (path: string) => new TextDecoder().decode(phone.files.get(path));

test('the name tells the draft and the moment, in letters that every folder takes', () => {
  // The slash and the dot each become an underscore, so the id can't open a subfolder or pass for
  // an extension.
  expect(buildStatementFileName('a/b.c', 'pdf', options.generatedAt)).toBe(
    'KoraLune_Statement_a_b_c_2026-12-17T15-42-40-123Z.pdf',
  );
  // An id of 100 letters is cut to 64. The short time "1" has nothing to replace and stays as it
  // is.
  expect(buildStatementFileName('x'.repeat(100), 'json', '1')).toBe(`KoraLune_Statement_${'x'.repeat(64)}_1.json`);
  expect(buildStatementFileName('', 'json', '1')).toBe('KoraLune_Statement_draft_1.json');
});

test('a data file holds the whole report, and a new one takes the place of the old', async () => {
  // Leaves a PDF with an earlier time in its name. The single path expected below shows that a
  // JSON export removes it too, whatever its extension.
  await createStatementPdfExport(draft(), { generatedAt: '2026-12-01T00:00:00.000Z' });
  const mediaFiles = [{ id: 'e', type: 'photo', uri: 'file:///x', fileName: '', size: 3, timestamp: AT }] as const;
  const result = await createStatementStructuredExport(draft({ mediaFiles: [...mediaFiles] }), options);
  if (!result.success) throw new Error(result.error);
  expect(paths()).toEqual([result.filePath]);
  expect(result.size).toBe(phone.files.get(result.filePath)?.length);
  const document = JSON.parse(read(result.filePath));
  // Comparing the key list also fixes the order, because parsing keeps named keys in the order
  // they were written.
  expect(Object.keys(document)).toEqual([
    'exportMetadata',
    'draft',
    'statement',
    'incident',
    'evidenceManifest',
    'privacySettings',
  ]);
  // Unanswered questions must arrive as null, so that "not told" stays distinct from "no".
  expect(document).toMatchObject({
    exportMetadata: { schema: 'com.koralune.statement-export', version: '1.0.0', generatedAt: options.generatedAt },
    draft: { id: 'd1', status: null },
    incident: { witnesses: null, location: { coordinates: null } },
    evidenceManifest: [{ id: 'e', capturedAt: AT.toISOString(), hasTranscript: false, transcriptWordCount: 0 }],
    privacySettings: null,
  });
  // The manifest describes the photo but must not give away where it lies on the phone.
  expect(read(result.filePath)).not.toContain('file:///x');
});

test('the printed page shows what was written, letter by letter', async () => {
  const result = await createStatementPdfExport(draft(), options);
  if (!result.success) throw new Error(result.error);
  expect(read(result.filePath)).toContain('Incident description: &lt;b&gt;He&lt;/b&gt; &amp; &quot;she&quot;');
});

test.each([
  ['sharing.toPdf', 'pdf_generation_failed'],
  ['files.copy', 'pdf_generation_failed'],
  ['files.info', 'pdf_generation_failed'],
])('nothing readable stays behind when %s fails', async (operation, code) => {
  // The three operations fail at different moments: before a print exists, while it is copied, and
  // after the copy is in place.
  phone.fail(operation, new Error('full'));
  await expect(createStatementPdfExport(draft(), options)).resolves.toMatchObject({ success: false, code });
  expect(paths()).toEqual([]);
});

test('a draft that says nothing gives no file', async () => {
  const result = await createStatementStructuredExport(draft({ incidentDescription: ' ' }));
  expect(result).toMatchObject({
    code: 'missing_draft_data',
    error: 'Add saved statement text, incident details, or transcript-backed text before exporting.',
  });
  await expect(createStatementPdfExport(null)).resolves.toMatchObject({ code: 'missing_draft_data' });
});

test('once it lies in the chosen folder, the app keeps no copy', async () => {
  const result = await createStatementPdfExport(draft(), options);
  if (!result.success) throw new Error(result.error);
  const shared = await shareStatementExportFile(result.filePath);
  expect(paths()).toEqual([expect.stringMatching(/^content:\/\/chosen\/statement-/)]);
  expect(getStatementExportShareNotice('PDF', result.fileName, shared)).toMatchObject({
    title: 'File saved',
    message: 'PDF saved in the folder you chose. It is not sent anywhere.',
  });
  phone.fail('folderAccess.chooseFolder', new Error('none'));
  const failed = await shareStatementExportFile(result.filePath);
  expect(getStatementExportShareNotice('PDF', 'x.pdf', failed)).toMatchObject({ variant: 'warning' });
});
