/*
 * Checks the move of a file into a picked folder on a phone simulated in memory, whose one map of
 * files holds both the source and the copy, so that a test can see which of them is left.
 */
import { phone } from 'tests/phone';
import { folderAccess } from '~/phone/folderAccess';
import { saveFileToChosenFolder } from './saveFileToChosenFolder';

const SOURCE = `${phone.documents}KoraLune_Statement_x.pdf`;
const BYTES = new Uint8Array([1, 2]);
/**
 * Date counts months from 0, so month 2 is March and the name ends in 2026-03-07.
 */
const save = () => saveFileToChosenFolder(SOURCE, 'application/pdf', 'statement', new Date(2026, 2, 7));

beforeEach(() => phone.files.set(SOURCE, BYTES));

test('the file moves to the chosen folder, under a name that tells nothing', async () => {
  const targetUri = 'content://chosen/statement-2026-03-07';
  await expect(save()).resolves.toEqual({ status: 'saved', targetUri });
  expect(phone.files.get(targetUri)).toEqual(BYTES);
  expect(phone.files.has(SOURCE)).toBe(false);
});

test.each([
  ['folderAccess.chooseFolder', 'failed'],
  ['folderAccess.createFile', 'failed'],
  ['folderAccess.write', 'failed'],
  ['files.readBytes', 'failed'],
  ['files.remove', 'saved'],
])('when %s fails it ends as %s, and the file stays', async (operation, status) => {
  // Only a failed removal still ends as saved: the copy is complete by then, and the source is
  // merely left over.
  phone.fail(operation, new Error('no'));
  await expect(save()).resolves.toMatchObject({ status });
  expect(phone.files.has(SOURCE)).toBe(true);
});

test('a full folder keeps no half of the file', async () => {
  jest.spyOn(folderAccess as NonNullable<typeof folderAccess>, 'write').mockImplementationOnce(async (file, bytes) => {
    // One of the two bytes lands before the error, so the cleanup has a file to remove.
    phone.files.set(file, bytes.slice(0, 1));
    throw new Error('full');
  });
  await expect(save()).resolves.toEqual({ status: 'failed' });
  expect([...phone.files.keys()]).toEqual([SOURCE]);
});

test('whoever picks no folder keeps the file', async () => {
  jest.spyOn(folderAccess as NonNullable<typeof folderAccess>, 'chooseFolder').mockResolvedValueOnce(null);
  await expect(save()).resolves.toEqual({ status: 'cancelled' });
  expect(phone.files.has(SOURCE)).toBe(true);
});
