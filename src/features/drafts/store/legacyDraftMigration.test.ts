/*
 * Runs the one-time move of old reports out of the secure store against a simulated phone. A test
 * puts a JSON list under the old key, lets the migration run, and then looks at the draft store,
 * the done flag and what is left of the list. Faults are switched on by name with `phone.fail` and
 * off again with `phone.heal`, which stands for the next start on a healthy phone. `restart` runs
 * before each test.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { removeLeftFiles } from '../files/leftFiles';
import { draftStorage } from './draftStorage';
import { migrateSecureStoreDraftsIfNeeded } from './legacyDraftMigration';

/**
 * The phone files the item under this longer name, while the call to the secure store gets only
 * `incident_drafts`, the key that the failing read below looks for.
 */
const item = 'default/incident_drafts';
const flag = () => phone.keyValues.get('draft_migration_v1_done');
/**
 * Half past midnight at +03:00 is 21:30 UTC on the day before, so a move that kept local time
 * would get both date and time wrong. The second recording ends in a slash and so has no file
 * name.
 */
const report = {
  id: 'old',
  timestamp: '2024-03-02T00:30:00+03:00',
  details: { whatHappened: 'He shouted', location: { address: 'Stage 5' } },
  evidence: { audioRecordings: ['file:///a/b.m4a', 'file:///a/'], photos: ['file:///p.jpg'], notes: 'a note' },
};

beforeEach(restart);

test('moves every report once, and leaves out what cannot be one', async () => {
  // The empty id and the unreadable time both fail the schema. Three records with two skipped
  // still count as a move, hence `true`.
  phone.secureItems.set(item, JSON.stringify([report, { id: '' }, { id: 'x', timestamp: 'never' }]));
  expect(await migrateSecureStoreDraftsIfNeeded()).toBe(true);
  expect(await draftStorage.getAllDrafts()).toEqual([
    expect.objectContaining({
      id: 'old',
      incidentDescription: 'He shouted',
      textEvidence: 'a note',
      location: { address: 'Stage 5' },
      datetime: { date: '2024-03-01', time: '21:30', accuracy: 'estimated' },
    }),
  ]);
  const files = (await draftStorage.getDraft('old'))?.mediaFiles;
  expect(files?.map(({ type, fileName }) => `${type} ${fileName}`)).toEqual([
    'audio b.m4a',
    'audio file',
    'photo p.jpg',
  ]);
  expect(await migrateSecureStoreDraftsIfNeeded()).toBe(false);
  // The two records that could not be moved stay in the list, so the item still exists and only
  // the moved report is gone from it.
  expect(phone.secureItems.get(item)).not.toContain('He shouted');
});

test('a keystore that finds nothing for a moment does not make the reports vanish', async () => {
  phone.secureItems.set(item, JSON.stringify([report]));
  phone.fail('keystore.find', new Error('busy'));
  await migrateSecureStoreDraftsIfNeeded();
  phone.heal();
  // The flag is set only after the list was read and its reports saved. While it is missing, the
  // next run starts over.
  expect(flag()).toBeUndefined();
  await migrateSecureStoreDraftsIfNeeded();
  // With nothing left to keep, the item is removed, not stored as an empty list.
  expect([(await draftStorage.getAllDrafts()).length, phone.secureItems.has(item)]).toEqual([1, false]);
});

test('photos that lie where the picker put them come along, or stay until there is room', async () => {
  const photo = `${phone.cache}ImagePicker/bus.jpeg`;
  // The first photo exists, the second has no file, and the third starts with the cache path but
  // leads out of it. Only the first gets a new place; the others keep their uri.
  const photos = [photo, `${phone.cache}ImagePicker/gone.jpeg`, `${phone.cache}../SQLite/app.db`];
  phone.secureItems.set(item, JSON.stringify([{ ...report, evidence: { photos } }]));
  phone.files.set(photo, new Uint8Array([1, 2, 3]));
  // Nothing deletes them before the reports are moved, however old they are.
  await removeLeftFiles();
  expect(phone.files.has(photo)).toBe(true);
  await migrateSecureStoreDraftsIfNeeded();
  const [kept, ...others] = (await draftStorage.getDraft('old'))?.mediaFiles ?? [];
  expect(kept).toMatchObject({ fileName: 'bus.jpeg', size: 3, checksum: expect.stringMatching(/^[0-9a-f]{64}$/) });
  expect(others.map(({ uri }) => uri)).toEqual(photos.slice(1));
  await removeLeftFiles();
  // The original in the cache may go now, because the draft points to the copy.
  expect([...phone.files.keys()]).toEqual([expect.stringContaining('koralune-evidence/evidence-')]);
  expect(kept?.uri).toBe([...phone.files.keys()][0]);
});

test('a run that was cut short goes on without undoing what was changed since', async () => {
  phone.secureItems.set(item, JSON.stringify([report, { ...report, id: 'second' }]));
  // This is the state after a run that stopped between two reports: one draft is saved and the
  // flag is not set.
  await draftStorage.saveDraft({ id: 'old', incidentDescription: 'He shouted at me' });
  await migrateSecureStoreDraftsIfNeeded();
  expect((await draftStorage.getDraft('old'))?.incidentDescription).toBe('He shouted at me');
  expect(await draftStorage.getDraft('second')).not.toBeNull();
});

test('a keystore that cannot be read now is asked again at the next start', async () => {
  phone.secureItems.set(item, JSON.stringify([report]));
  // Only the read of the old list fails; reads of other keys go through.
  phone.fail('secureStore.get', new Error('keystore busy'), { when: (...[key]) => key === 'incident_drafts' });
  expect(await migrateSecureStoreDraftsIfNeeded()).toBe(false);
  expect(flag()).toBeUndefined();
  phone.heal();
  expect(await migrateSecureStoreDraftsIfNeeded()).toBe(true);
  expect(flag()).toBe('true');
});

test('a deleted report does not live on in the old list', async () => {
  phone.secureItems.set(item, JSON.stringify([report, { ...report, id: 'second' }]));
  await migrateSecureStoreDraftsIfNeeded();
  await draftStorage.deleteDraft('old');
  // Gives work that may outlast `deleteDraft` time to reach the store before it is checked.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(phone.secureItems.get(item) ?? '').not.toContain('"old"');
});

test('clearing all reports takes the old list along, or says that it could not', async () => {
  // Otherwise they would come back to whoever uses the phone next.
  phone.secureItems.set(item, JSON.stringify([report]));
  // Fails once, so the first call has to report it and the second can finish the job.
  phone.fail('secureStore.remove', new Error('keystore busy'), { times: 1 });
  await expect(draftStorage.clearAll()).rejects.toThrow('keystore busy');
  await draftStorage.clearAll();
  expect(await migrateSecureStoreDraftsIfNeeded()).toBe(false);
  expect(await draftStorage.getAllDrafts()).toEqual([]);
});
