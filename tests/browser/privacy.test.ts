/*
 * Follows a person's data through backup, deletion and restore, and through restores and deletions
 * that were cut off. It compares what the app shows with what lies in the preview's IndexedDB,
 * which it reads and writes directly, past the app. The first test carries one backup file from a
 * first phone to a second, so each stage needs the one before. The second test plants the records
 * that an interrupted run would leave, then restarts the app and watches it finish.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { openApp } from './app.ts';
import { chooseQuickExit, closeAndOpen, PIN, press, sees, startWithoutAccount } from './hands.ts';

const PASSPHRASE = 'seven quiet lamps';
/**
 * Typed on the first phone, expected again on the second, and looked for in the clear in
 * everything stored there.
 */
const WORDS = 'He waited at the stage again';

/**
 * The three stores of the preview's database, each as an object from key to value.
 */
type Kept = { keyValues: Record<string, string>; secureItems: Record<string, string>; files: Record<string, unknown> };

/** All data of the app on the phone. */
const kept = (page: Page): Promise<Kept> =>
  page.evaluate(async () => {
    // Turns a database request into a promise. The handler is set in the same turn in which the
    // request was made, so its result can't arrive too early.
    const finish = (request: IDBRequest) =>
      new Promise((done) => {
        request.onsuccess = () => done(request.result);
      });
    const database = (await finish(indexedDB.open('koralune-preview'))) as IDBDatabase;
    const read = async (name: string) => {
      const store = database.transaction(name).objectStore(name);
      // Both requests are made before either is awaited, because a transaction ends once it has
      // nothing left to do. Sharing one also keeps the lists in step: the third key belongs to the
      // third value.
      const [keys, values] = (await Promise.all([finish(store.getAllKeys()), finish(store.getAll())])) as unknown[][];
      return Object.fromEntries((keys ?? []).map((key, index) => [key, values?.[index]]));
    };
    const found = {
      keyValues: await read('keyValues'),
      secureItems: await read('secureItems'),
      files: await read('files'),
    };
    // A connection left open would hold up anyone who wants to upgrade or delete the database.
    database.close();
    return found as Kept;
  });

/** As an older version kept them, in the clear: the app seals what it reads. */
const putIntoStore = (page: Page, values: Record<string, string>) =>
  page.evaluate(async (entries) => {
    const open = indexedDB.open('koralune-preview');
    await new Promise((done) => {
      open.onsuccess = done;
    });
    const transaction = open.result.transaction('keyValues', 'readwrite');
    for (const [key, value] of Object.entries(entries)) transaction.objectStore('keyValues').put(value, key);
    // Waits for the whole transaction and not for single writes, so that the values are really
    // stored when a restart follows.
    await new Promise((done) => {
      transaction.oncomplete = done;
    });
    open.result.close();
  }, values);

const openPrivacy = async (app: Awaited<ReturnType<typeof openApp>>) => {
  await app.openLink('koralune://settings/privacy');
  await sees(app.page, 'Local encrypted backup');
};

// Fills a phone with a report, a photo, a chat and a case note, backs it up, deletes it all, and
// restores the file on a second phone.
test('everything goes into a backup, is gone without a trace, and is there again on a new phone', async () => {
  await using app = await openApp();
  let { page } = app;
  // Quick exit is set up so that there is a PIN, which must vanish with the deletion and must not
  // travel in the backup.
  await startWithoutAccount(page, () => chooseQuickExit(page));

  await page.getByText('Start report').last().click();
  await press(page, /^Followed or watched/, 'checkbox');
  await press(page, 'Add optional details');
  await page.getByLabel('Your words (optional)', { exact: true }).last().fill(WORDS);
  await press(page, 'Continue to location');
  await press(page, 'Continue to evidence');
  await press(page, 'Choose media evidence type');
  const camera = page.waitForEvent('filechooser');
  await press(page, 'Take photo');
  const photo = { name: 'bus.jpg', mimeType: 'image/jpeg', buffer: await page.screenshot({ type: 'jpeg' }) };
  await (await camera).setFiles(photo);
  await sees(page, 'Photo added');
  // Planted behind the app's back, so the restart that follows is what lets the app find these
  // entries.
  await putIntoStore(page, {
    'chat_messages:local-1': JSON.stringify([{ id: '1', text: 'What can I do?' }]),
    '@offline_case_note_1': JSON.stringify({ id: 'case_note_1', type: 'case_note', data: 'Ask about the hearing' }),
  });
  page = await closeAndOpen(app);
  await sees(page, 'Evidence items (1)');

  await openPrivacy(app);
  await page.getByLabel('Backup passphrase').fill(PASSPHRASE);
  // The wait starts before the press, or a quick download could be missed.
  const download = page.waitForEvent('download');
  await press(page, 'Back up now');
  await sees(page, 'Encrypted backup saved');
  // `path` waits until the download is finished. The browser drops downloaded files with their
  // context, so the first app has to stay open until the second has read this one.
  const backup = await (await download).path();

  await press(page, 'Delete local data...');
  await press(page, /^I understand/, 'checkbox');
  await press(page, 'Continue');
  await page.getByPlaceholder('Type DELETE in capital letters').fill('DELETE');
  await press(page, 'Delete now');
  await sees(page, /^Deleting local data in/);
  await sees(page, 'Local data deleted');
  assert.equal(await page.getByText('Some local cleanup needs another attempt').count(), 0);
  await press(page, 'OK');
  await sees(page, 'Continue without an account');
  // Time for anything still being written to land, so that a late write would show up in what is
  // read next.
  await page.waitForTimeout(1500);
  const left = await kept(page);
  assert.deepEqual(left.secureItems, {});
  // Keys that end in a slash are folders and don't count as files left behind.
  assert.deepEqual(
    Object.keys(left.files).filter((uri) => !uri.endsWith('/')),
    // It is empty, and only says that the calculator isn't in front.
    ['file:///preview/documents/in-front/app'],
  );
  // The one key that may remain is a marker and holds nothing that the person entered.
  assert.deepEqual(
    Object.keys(left.keyValues).filter((key) => key !== 'draft_migration_v1_done'),
    [],
  );
  assert.deepEqual(app.errors, []);

  await using second = await openApp();
  await startWithoutAccount(second.page);
  await openPrivacy(second);
  await press(second.page, 'Restore from backup');
  // A wrong passphrase comes first: it must be refused with a clear message and leave the way open
  // for another try.
  await second.page.getByPlaceholder('Enter backup passphrase').fill('another word');
  const chooser = second.page.waitForEvent('filechooser');
  await press(second.page, 'Choose backup file');
  await (await chooser).setFiles(backup);
  await sees(second.page, 'The passphrase does not unlock this backup.');
  // The file needs no second choice, and a phone that holds nothing yet has nothing to lose.
  await second.page.getByPlaceholder('Enter backup passphrase').fill(PASSPHRASE);
  await press(second.page, 'Try again');
  await sees(second.page, 'Backup restored');
  // The PIN is not part of a backup.
  await sees(second.page, /Quick exit is off/);

  await second.page.waitForTimeout(400);
  page = await second.restart('koralune://home');
  await press(page, 'Add evidence');
  await sees(page, 'Evidence items (1)');
  await press(page, 'Step 1. What happened. Done');
  await press(page, 'Read or change your details');
  const words = page.getByLabel('Your words (optional)', { exact: true }).last();
  assert.equal(await words.inputValue(), WORDS);
  const restored = await kept(page);
  // Only their presence is checked here, since the stored values are no longer readable as they
  // were planted.
  assert.ok(restored.keyValues['chat_messages:local-1']);
  assert.ok(restored.keyValues['@offline_case_note_1']);
  // The case note was planted in the clear, so finding "hearing" would mean that it went through
  // the backup unsealed. The quote after the PIN ties it to the end of a value: "0482" is caught,
  // while the same digits inside 1704823 are not.
  assert.doesNotMatch(JSON.stringify(restored), new RegExp(`${WORDS}|hearing|${PIN}"`));
  assert.deepEqual(second.errors, []);
});

// Plants first the traces of a restore that stopped halfway, then those of a deletion, and expects
// the next start to undo the one and complete the other.
test('what was cut off when the app was closed is brought to its end', async () => {
  await using app = await openApp();
  await startWithoutAccount(app.page);
  const times = { createdAt: '2026-12-01T08:00:00.000Z', updatedAt: '2026-12-01T08:00:00.000Z' };
  // The state from before the restore, with a single draft. "Continue your report" can appear
  // later only if this draft was brought back.
  const before = { drafts: [{ id: 'mine', patterns: ['stalking'], ...times }], settings: null };
  // Taken over just as the store holds it, so that the undo puts back the finished setup and the
  // app doesn't begin with its first screen.
  const onboarding = (await kept(app.page)).keyValues.onboarding_state_v1 ?? '';
  // The first entry plays the part of something the restore had already written. The undo record
  // doesn't list it, so going back has to remove it.
  await putIntoStore(app.page, {
    '@offline_half': 'written by the restore',
    kora_lune_restore_undo: JSON.stringify({
      at: new Date(),
      keyValues: [['onboarding_state_v1', onboarding]],
      rest: JSON.stringify(before),
    }),
  });
  await app.restart();
  await sees(app.page, 'Restore was interrupted');
  await press(app.page, 'OK');
  await sees(app.page, 'Continue your report');
  const { keyValues } = await kept(app.page);
  // The record must go too, or the next start would roll back once more.
  assert.deepEqual([keyValues['@offline_half'], keyValues.kora_lune_restore_undo], [undefined, undefined]);

  // This status alone tells the app that a deletion had begun. It has to carry it through at the
  // start, without asking again.
  await putIntoStore(app.page, { kora_lune_privacy_delete_outcome: JSON.stringify({ status: 'deleting' }) });
  await app.restart();
  await sees(app.page, 'Local data deleted');
  await press(app.page, 'OK');
  await sees(app.page, 'Continue without an account');
  // Reaching the first screen isn't enough: the secure items must be gone from the store as well.
  assert.deepEqual((await kept(app.page)).secureItems, {});
  assert.deepEqual(app.errors, []);
});
