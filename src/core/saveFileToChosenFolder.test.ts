/*
 * Saves a two-byte file through the fake phone, once with success and then with one operation
 * failing at a time.
 */
import { phone } from 'tests/phone';
import { saveFileToChosenFolder } from './saveFileToChosenFolder';

const source = `${phone.documents}koralune_local_backup_x.klbackup`;
/**
 * Months count from zero, so 2 is March and the name ends in 2026-03-07.
 */
const save = () => saveFileToChosenFolder(source, 'application/octet-stream', 'backup', new Date(2026, 2, 7));

beforeEach(() => phone.files.set(source, new Uint8Array([1, 2])));

test('the file moves into the folder under a name that tells nothing', async () => {
  expect(await save()).toEqual({ status: 'saved', targetUri: 'content://chosen/backup-2026-03-07' });
  expect([...phone.files]).toEqual([['content://chosen/backup-2026-03-07', new Uint8Array([1, 2])]]);
});

// Removal comes after the copy is written, so its failure still counts as saved.
test.each([
  ['folderAccess.chooseFolder', 'failed'],
  ['folderAccess.createFile', 'failed'],
  ['folderAccess.write', 'failed'],
  ['files.remove', 'saved'],
])('when %s fails, the file is %s and the app keeps its copy', async (operation, status) => {
  phone.fail(operation, new Error('no'));
  expect(await save()).toMatchObject({ status });
  expect(phone.files.has(source)).toBe(true);
});
