/*
 * Checks the report deletion against a simulated phone. Before each test the phone gets four
 * stored entries and a draft with two photos, one in the gallery and one in the app's cache. One
 * test lets all steps succeed, the other makes file removal fail and looks at what still gets
 * done.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { deleteLocalReportData } from './deleteLocalReportData';

const GALLERY = 'file:///storage/emulated/0/DCIM/1.jpg';
const CACHED = `${phone.cache}picked.jpg`;

beforeEach(async () => {
  restart();
  // The first three keys must go with the reports; the last one must survive.
  for (const key of ['@sync_queue', '@offline_case', '@workflow_1', 'kora_lune_saved_tips_v1']) {
    await encryptedKeyValueStore.setItem(key, 'x');
  }
  const file = { type: 'photo', fileName: '1.jpg', size: 1, timestamp: new Date() } as const;
  for (const uri of [GALLERY, CACHED]) phone.files.set(uri, new Uint8Array([1]));
  await draftStorage.saveDraft({
    id: 'a',
    mediaFiles: [
      { ...file, id: '1', uri: GALLERY },
      { ...file, id: '2', uri: CACHED },
    ],
  });
});

test('reports go with their files; the gallery and the rest of the app stay', async () => {
  expect(await deleteLocalReportData()).toEqual({ failures: [] });
  expect(await draftStorage.getAllDrafts()).toEqual([]);
  expect([...phone.files.keys()]).toEqual([GALLERY]);
  expect([...phone.keyValues.keys()].filter((key) => /^@(sync|offline|workflow)/.test(key))).toEqual([]);
  expect(await encryptedKeyValueStore.getItem('kora_lune_saved_tips_v1')).toBe('x');
});

test('a step that fails is named and stops no other, and reports can be written again', async () => {
  phone.fail('files.remove', new Error('busy'));
  expect(await deleteLocalReportData()).toEqual({ failures: ['media files'] });
  // Drafts are cleared before the files are removed, so the failed removal doesn't keep them.
  expect(await draftStorage.getAllDrafts()).toEqual([]);
  // Saving works only if the draft store was released after the failure.
  await draftStorage.saveDraft({ id: 'b' });
  expect(await draftStorage.getAllDrafts()).toHaveLength(1);
});
