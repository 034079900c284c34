/*
 * Runs the privacy export on a simulated phone and reads back the JSON that it wrote. The tests
 * put data into the phone through the app's stores or directly, make single calls fail, and then
 * look at which files are left. `restart` runs before each test and mocks are restored after it,
 * so no test depends on another. Together they check what the copy contains, what it leaves out,
 * and that a failed export leaves no file behind.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { Storage } from '~/core/storage/settingsStore';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { database } from '~/phone/database';
import { createPrivacyDataExport, type PrivacyDataExportDocument } from './createPrivacyDataExport';
import { sharePrivacyDataExportFile } from './fileHandoff';

/**
 * Has milliseconds, so that the expected file name shows how both colons and the dot become
 * hyphens.
 */
const now = new Date('2026-03-07T10:20:30.123Z');
const read = (uri: string): PrivacyDataExportDocument => JSON.parse(new TextDecoder().decode(phone.files.get(uri)));
const media = { type: 'photo', fileName: '1.jpg', size: 1, timestamp: now } as const;

beforeEach(restart);
afterEach(() => jest.restoreAllMocks());

test('a fresh phone gives an empty copy', async () => {
  const { filePath, itemCount } = await createPrivacyDataExport({ now });
  expect(filePath).toBe(`${phone.documents}koralune_privacy_export_2026-03-07T10-20-30-123Z.json`);
  expect(itemCount).toBe(0);
  expect(read(filePath)).toMatchObject({
    schemaVersion: 2,
    retentionPolicyId: 'local-manual-v1',
    stores: [],
    media: [],
  });
});

// `files.info` is called after the file was written, so this reaches the clean-up that removes a
// finished but unreported copy.
test('a copy that fails at the last moment leaves nothing to read', async () => {
  phone.fail('files.info', new Error('no'));
  await expect(createPrivacyDataExport({ now })).rejects.toThrow('no');
  expect([...phone.files.keys()]).toEqual([]);
});

test('the copy holds what the person wrote in words they can read, and no secret', async () => {
  await encryptedKeyValueStore.setItem('@offline_case_detail_1', '{"title":"case"}');
  // This entry and the two below must not turn up in the copy. The list of stores expected further
  // down has no place for them.
  await encryptedKeyValueStore.setItem('NAVIGATION_STATE', 'place');
  phone.keyValues.set('@catalog_provider_pack_current_v1', 'pack');
  phone.keyValues.set('kora_lune_decoy_pin', 'pin');
  await Storage.saveSettings({ autoLocation: false });
  const kept = `${phone.documents}koralune-evidence/1.jpg`;
  phone.files.set(kept, new TextEncoder().encode('abc'));
  await draftStorage.saveDraft({
    id: 'a',
    incidentDescription: 'words',
    mediaFiles: [
      { ...media, id: '1', uri: kept },
      { ...media, id: '2', uri: 'content://gone' },
      { ...media, id: '3', uri: '' },
    ],
  });
  const { filePath, itemCount } = await createPrivacyDataExport({ includeMediaMetadata: true });
  const { stores, media: files } = read(filePath);
  // The three stores are the drafts, the cached case and the settings. The three media files are
  // counted on top, even those that can't be read.
  expect(itemCount).toBe(stores.length + 3);
  expect(stores).toMatchObject([
    { storage: 'sqlite', value: [{ id: 'a', incidentDescription: 'words' }] },
    { key: '@offline_case_detail_1', label: 'encrypted offline cached packet', value: { title: 'case' } },
    { storage: 'secureStore', key: 'secure_store:app_settings', value: { autoLocation: false } },
  ]);
  // `ba7816bf` begins the SHA-256 of "abc", the content written above. A file that is gone is no
  // error, but a missing address is.
  expect(files).toMatchObject([
    { uriScope: 'app-document', exists: true, size: 3, sha256: expect.stringMatching(/^ba7816bf/) },
    { uriScope: 'external-or-unknown', exists: false, sha256: null, error: null },
    { error: 'media URI missing' },
  ]);
});

test.each(['with', 'without'])(
  'a place that its person removed is not in the copy, on a phone %s a database',
  async (how) => {
    // Without a database the drafts have to come from elsewhere, and the parts must be left out
    // there too.
    if (how === 'without') jest.spyOn(database, 'open').mockResolvedValue(null);
    const parts = { compiledParts: [{ text: 'Moi Avenue' }], unsavedCompiledParts: [{ text: 'Moi Avenue' }] };
    await draftStorage.saveDraft({ id: 'a', location: { address: 'elsewhere' }, ...parts });
    const { filePath } = await createPrivacyDataExport();
    expect(JSON.stringify(read(filePath))).not.toMatch(/Moi Avenue|ompiledParts/);
    // Shows that the rest of the draft is still exported; an empty copy would pass the check
    // above.
    expect(JSON.stringify(read(filePath))).toContain('elsewhere');
    // The parts are left out of the copy only. The saved draft keeps them.
    expect(await draftStorage.getDraft('a')).toMatchObject(parts);
  },
);

test('what cannot be read leaves no half copy, and a folder that fails leaves the whole one', async () => {
  phone.fail('secureStore.get', new Error('closed'));
  await expect(createPrivacyDataExport()).rejects.toThrow();
  expect(phone.files.size).toBe(0);
  phone.heal();
  const { filePath } = await createPrivacyDataExport();
  // Fails once, so the same file can be handed over again: it stays after the failed attempt and
  // is removed after the successful one.
  phone.fail('folderAccess.write', new Error('full'), { times: 1 });
  expect(await sharePrivacyDataExportFile(filePath)).toMatchObject({ success: false, shared: false });
  expect(phone.files.has(filePath)).toBe(true);
  expect(await sharePrivacyDataExportFile(filePath, 'backup')).toMatchObject({ savedToFolder: true });
  expect(phone.files.has(filePath)).toBe(false);
});
