/*
 * Checks that losing the encryption keys costs the old notes but doesn't block typing or saving
 * new ones.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import {
  addCaseAdditionalInfo,
  getAllCaseAdditionalInfo,
  getTypedCaseInfo,
  keepTypedCaseInfo,
} from './caseAdditionalInfo';

test('on a phone that has lost its keys for good, a case still takes notes', async () => {
  for (const caseId of ['1', '2']) await addCaseAdditionalInfo({ caseId, body: 'before' });
  phone.secureItems.clear();
  restart();
  expect(await getTypedCaseInfo('1')).toBe('');
  await keepTypedCaseInfo('1', 'He came');
  expect(await getTypedCaseInfo('1')).toBe('He came');
  await addCaseAdditionalInfo({ caseId: '1', body: 'He came back' });
  // The record of case 2 is still unreadable; it counts as absent and doesn't make the whole list
  // fail.
  expect((await getAllCaseAdditionalInfo()).map(({ body }) => body)).toEqual(['He came back']);
});
