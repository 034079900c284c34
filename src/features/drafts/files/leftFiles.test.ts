/*
 * Puts one file of each kind on a pretend phone and runs `removeLeftFiles` three times: while a
 * restore can be undone, after that, and with the clock moved on.
 */
import { phone } from 'tests/phone';
import { putFile } from 'tests/phone/files';
import { removeLeftFiles } from './leftFiles';

const HOUR = 3_600_000;

test('copies that a cut-off hand-over or upload left are gone an hour later; a locked backup stays', async () => {
  const backup = `${phone.documents}koralune_local_backup_2026.klbackup`;
  const copies = [
    `${phone.documents}koralune_privacy_export_2026.json`,
    `${phone.documents}KoraLune_Statement_a_2026.pdf`,
    `${phone.cache}Print/1.pdf`,
    `${phone.cache}koralune-evidence/photo-1.jpg`,
    `${phone.cache}upload-1/photo-1.jpg`,
  ];
  // Without this flag the folders in the cache would not be swept.
  phone.keyValues.set('draft_migration_v1_done', 'true');
  for (const uri of [backup, ...copies]) putFile(uri, new Uint8Array([1]));
  const photo = `${phone.documents}koralune-evidence/evidence-1.jpg`;
  putFile(photo, new Uint8Array([1]));
  // The report with this photo comes back when a cut-off restore is undone.
  phone.keyValues.set('kora_lune_restore_undo', '{}');
  await removeLeftFiles();
  expect(phone.files.has(photo)).toBe(true);
  phone.keyValues.delete('kora_lune_restore_undo');
  await removeLeftFiles();
  // The photo goes at once, as no draft uses it; age protects only the others.
  expect([...phone.files.keys()]).toEqual([backup, ...copies]);
  // Two hours exceed the limit of one. Real timers keep waiting work from standing still.
  jest.useFakeTimers({ now: Date.now() + 2 * HOUR, doNotFake: ['setTimeout', 'setImmediate', 'nextTick'] });
  await removeLeftFiles();
  jest.useRealTimers();
  expect([...phone.files.keys()]).toEqual([backup]);
});
