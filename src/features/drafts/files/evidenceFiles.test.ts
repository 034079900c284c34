import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { draftStorage } from '../store/draftStorage';
import { addPersistentEvidence, removePersistentEvidence, safeExtension } from './evidenceFiles';

beforeEach(async () => {
  restart();
  await draftStorage.saveDraft({ id: 'a' });
  phone.files.set(photo, new Uint8Array([1, 2, 3]));
});

const photo = 'file:///cache/photo_1.JPG';
const picked = { type: 'photo', uri: photo, fileName: 'photo_1.JPG', captureSource: 'camera' } as const;
const add = (more: Partial<Parameters<typeof addPersistentEvidence>[0]> = {}) =>
  addPersistentEvidence({ draftId: 'a', media: picked, isCurrent: () => true, ...more });
const copies = () => [...phone.files.keys()].filter((uri) => uri.includes('koralune-evidence/evidence-'));

test('a picked file is copied, proved and attached; two at once are both kept', async () => {
  const [first, second] = await Promise.all([add(), add()]);
  expect(first?.media).toMatchObject({ size: 3, captureSource: 'camera', uploadStatus: 'pending' });
  expect(first?.media.uri).toMatch(/koralune-evidence\/evidence-[0-9a-f-]+\.jpg$/);
  expect(first?.media.checksum).toMatch(/^[0-9a-f]{64}$/);
  const draft = await draftStorage.getDraft('a');
  expect(draft?.mediaFiles?.map(({ id }) => id).sort()).toEqual([first?.media.id, second?.media.id].sort());
  expect(copies()).toHaveLength(2);
});

test.each([
  ['an empty file', () => phone.files.set(photo, new Uint8Array()), 'empty'],
  ['a file that is gone', () => phone.files.delete(photo), 'unavailable'],
  ['a full disk', () => phone.fail('files.copy', new Error('disk full')), 'disk full'],
  [
    'a copy that lost a byte',
    () => phone.fail('files.sha256', new Error('read error'), { when: isCopy }),
    'read error',
  ],
  [
    'a store that cannot be read',
    () => {
      for (const read of ['database.first', 'database.all']) phone.fail(read, new Error('disk busy'));
    },
    'disk busy',
  ],
])('%s leaves neither an item nor a copy', async (_, breakIt, message) => {
  breakIt();
  await expect(add()).rejects.toThrow(message);
  phone.heal();
  expect((await draftStorage.getDraft('a'))?.mediaFiles ?? []).toEqual([]);
  expect(copies()).toEqual([]);
});

const isCopy = (...[uri]: unknown[]) => String(uri).includes('koralune-evidence');

test('a draft deleted while its file is copied gets no file', async () => {
  phone.delay('files.copy', 20);
  const adding = add();
  await draftStorage.deleteDraft('a');
  expect(await adding).toBeNull();
  expect(copies()).toEqual([]);
});

test('a copy goes with the last draft that uses it, and never while a draft cannot be opened', async () => {
  const added = await add();
  const item = added?.media;
  if (!item) throw new Error('nothing was added');
  await draftStorage.saveDraft({ id: 'b', mediaFiles: [item] });
  const remove = (draftId: string) =>
    removePersistentEvidence({ draftId, mediaId: item.id, uri: item.uri, isCurrent: () => true });
  expect(await remove('a')).toBe(true);
  expect(copies()).toHaveLength(1);
  expect(await remove('b')).toBe(true);
  expect(copies()).toEqual([]);
  expect(await remove('nobody')).toBe(false);
});

test.each([
  ['PHOTO.JPG', 'photo', '.jpg'],
  ['media_17', 'photo', '.jpg'],
  ['media_17', 'video', '.mp4'],
  ['scan.tiff', 'document', '.bin'],
  ['recording_17.m4a', 'audio', '.m4a'],
] as const)('%s as %s is kept as %s', (name, type, extension) => {
  expect(safeExtension(name, type)).toBe(extension);
});
