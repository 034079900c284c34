/*
 * Runs the adding, removing and naming of evidence files against a pretend phone, whose pickers,
 * files and failures the tests steer. `add` takes files from the picker through `addChosenFiles`
 * into draft `a`, which `beforeEach` must have saved, because only an existing draft is updated.
 * What came of it is read from three places: the items in the draft, the copies in the evidence
 * folder, and the cache that files pass through. Items and copies must agree, whatever fails on
 * the way.
 */
import { phone } from 'tests/phone';
import { othersFiles } from 'tests/phone/files';
import { pickers, pretendPickers } from 'tests/phone/pickers';
import { restart } from 'tests/restart';
import { ACTIVE_DRAFT_ID_KEY } from '~/core/storage/storageKeys';
import { crypto } from '~/phone/crypto';
import { draftStorage } from '../store/draftStorage';
import { addChosenFiles, removePersistentEvidence, safeExtension, takeCutOff } from './evidenceFiles';

const add = async () => {
  const chosen = (await pickers.choose(['*/*'], true)) ?? [];
  return addChosenFiles('a', chosen, ({ uri, name = '' }) => ({ type: 'document', uri, fileName: name }));
};
const stored = async () => (await draftStorage.getDraft('a'))?.mediaFiles ?? [];
const filesIn = (folder: string) => [...phone.files.keys()].filter((uri) => uri.includes(folder));
const copies = () => filesIn('koralune-evidence/evidence-');

// A test that calls `willPick` again replaces these three files.
beforeEach(async () => {
  restart();
  await draftStorage.saveDraft({ id: 'a' });
  pretendPickers.willPick({ name: '1.HEIC' }, { name: '2.pdf' }, { name: '3.mp4' });
});

test('chosen files are in the draft byte by byte, with their proof; those of their owner stay', async () => {
  // Neither valid UTF-8 nor free of line ends, so a copy that went through text would come out
  // changed.
  const bytes = new Uint8Array([0, 255, 10, 13]);
  pretendPickers.willPick({ name: '1.HEIC', bytes }, { name: '2.pdf' });
  expect(await add()).toEqual({ added: 2 });
  const [first, second] = await stored();
  expect(first).toMatchObject({
    size: 4,
    uploadStatus: 'pending',
    uri: expect.stringMatching(/koralune-evidence\/evidence-[0-9a-f-]+\.heic$/),
    checksum: crypto.sha256(bytes),
  });
  expect([...(phone.files.get(first?.uri ?? '') ?? [])]).toEqual([...bytes]);
  expect(copies()).toEqual([first?.uri, second?.uri]);
  expect([filesIn(phone.cache), othersFiles.size]).toEqual([[], 2]);
  // Each attached file takes one off `left` in the same write as its item: 2, 1, then the whole
  // count is dropped.
  expect(await takeCutOff('a')).toBeNull();
});

test.each<[string, () => void, string]>([
  [
    'that cannot be read',
    () => pretendPickers.willPick({ name: '1' }, { name: '2', bytes: null }, { name: '3' }),
    'No such',
  ],
  [
    'that is empty',
    () => pretendPickers.willPick({ name: '1' }, { name: '2', bytes: new Uint8Array() }, { name: '3' }),
    'empty',
  ],
  [
    'whose copy is not whole',
    () => phone.fail('files.sha256', new Error('read error'), { times: 1, when: (uri) => /cache/.test(String(uri)) }),
    'read error',
  ],
])('one file %s keeps none of the others away', async (_, breakIt, message) => {
  breakIt();
  const { added, failure } = await add();
  // A failure that doesn't mean a full phone lets the loop go on, so the files after the bad one
  // are still added.
  expect([added, String(failure)]).toEqual([2, expect.stringContaining(message)]);
  expect([(await stored()).length, copies().length, filesIn(phone.cache)]).toEqual([2, 2, []]);
  // The failed file took nothing off `left`, so 1 of 3 remains after the loop, and the last change
  // takes off 3 - 2 = 1.
  expect(await takeCutOff('a')).toBeNull();
});

test('a full phone keeps what fits, and nothing half-way', async () => {
  // The second copy fails and ends the loop, so `3.mp4` is not tried although its own copy would
  // succeed.
  phone.fail('files.copy', new Error('no space left on device'), { when: (uri) => /2.pdf/.test(String(uri)) });
  expect(await add()).toMatchObject({ added: 1, failure: { message: 'no space left on device' } });
  expect([(await stored()).length, copies().length, filesIn(phone.cache)]).toEqual([1, 1, []]);
});

test('a store that cannot be written leaves neither an item nor a copy', async () => {
  // Storing the count fails as well, but that is only noted; the failure given back comes from
  // attaching the file.
  phone.fail('database.run', new Error('disk busy'));
  expect(await add()).toMatchObject({ added: 0, failure: { message: 'disk busy' } });
  phone.heal();
  expect([await stored(), copies(), filesIn(phone.cache)]).toEqual([[], [], []]);
});

test('a file that got into its report before the phone refused stays, also when the report will not open for a moment', async () => {
  restart();
  let hasRefused = false;
  // The report itself was written just before.
  phone.fail('database.run', new Error('disk busy'), {
    when: (...[, key]) => {
      const isRefused = key === ACTIVE_DRAFT_ID_KEY;
      // Refusals before a copy lies in the folder don't count, or the one failed opening would be
      // used up before the clean-up looks for drafts that use the copy.
      hasRefused ||= isRefused && copies().length > 0;
      return isRefused;
    },
  });
  phone.fail('crypto.open', new Error('busy'), { times: 1, when: () => hasRefused });
  pretendPickers.willPick({ name: '1.HEIC' });
  await add();
  phone.heal();
  const [item] = await stored();
  expect(copies()).toEqual([item?.uri]);
});

test('an app that was closed on the way says once how far it came', async () => {
  phone.delay('files.copy', 5);
  // A `files.copy` with two copies in place belongs to the third file, so two are attached and
  // `left` is 1.
  const cut = new Promise<void>((resolve) =>
    phone.watch((name) => copies().length === 2 && name === 'files.copy' && resolve()),
  );
  void add();
  await cut;
  // This run still lists the draft in `inWork`, so the work isn't taken for cut off.
  expect(await takeCutOff('a')).toBeNull();
  // Another run of the app doesn't know of this one's work.
  let next: typeof takeCutOff | undefined;
  // A fresh module has an empty `inWork`, while the shared `draftStorage` lets it see the same
  // draft.
  jest.isolateModules(() => {
    jest.doMock('../store/draftStorage', () => ({ draftStorage }));
    next = require('./evidenceFiles').takeCutOff;
  });
  // Chosen 3 less 1 left gives 2 added; reading the count also clears it.
  expect(await next?.('a')).toEqual({ added: 2, chosen: 3 });
  expect(await next?.('a')).toBeNull();
});

test('a draft deleted while its files are copied gets none', async () => {
  phone.delay('files.copy', 20);
  const adding = add();
  await draftStorage.deleteDraft('a');
  expect(await adding).toMatchObject({ added: 0 });
  // The empty list also shows that adding didn't bring the deleted draft back.
  expect([copies(), filesIn(phone.cache), await draftStorage.getAllDrafts()]).toEqual([[], [], []]);
});

test('a copy goes with the last draft that uses it, and never while a draft cannot be opened', async () => {
  await add();
  const [item] = await stored();
  if (!item) throw new Error('nothing was added');
  // Two drafts now name one copy, so removing the item from `a` must leave all 3 files.
  await draftStorage.saveDraft({ id: 'b', mediaFiles: [item] });
  const remove = (draftId: string) =>
    removePersistentEvidence({ draftId, mediaId: item.id, uri: item.uri, isCurrent: () => true });
  expect(await remove('a')).toBe(true);
  expect(copies()).toHaveLength(3);
  expect(await remove('b')).toBe(true);
  expect(copies()).toHaveLength(2);
  expect(await remove('nobody')).toBe(false);
});

// A name without a dot is looked up whole, isn't a known ending, and falls back on its type; a
// document has no such ending and gets `.bin`.
test.each([
  ['PHOTO.JPG', 'photo', '.jpg'],
  ['media_17', 'photo', '.jpg'],
  ['media_17', 'video', '.mp4'],
  ['scan.tiff', 'document', '.bin'],
  ['recording_17.m4a', 'audio', '.m4a'],
] as const)('%s as %s is kept as %s', (name, type, extension) => {
  expect(safeExtension(name, type)).toBe(extension);
});
