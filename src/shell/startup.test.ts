/*
 * Runs the start of the app against a pretend phone whose storage, files and failures each test
 * sets up beforehand. What must be finished before the launch goes on is awaited directly. The
 * tidying runs on by itself after the first screen is noted, so its results are polled for with
 * waitFor. Where a test makes something hang, passing means that nothing else was waiting for it.
 */
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { errorHandler } from '~/core/diagnostics/errorHandler';
import { noteFirstScreen } from '~/core/startupTiming';
import { RETIRED_STORAGE_KEYS } from '~/core/storage/removeRetiredRecords';
import {
  DRAFT_MIGRATION_V1_FLAG_KEY,
  LEGACY_SETTINGS_KEY,
  PRIVACY_DELETE_OUTCOME_KEY,
} from '~/core/storage/storageKeys';
import { secureStore } from '~/phone/secureStore';
import { finishWhatWasLeft } from './finishWhatWasLeft';
import { runStartupMaintenance } from './startup';

test('what earlier runs left is tidied up once the first screen is drawn', async () => {
  const [retired = ''] = RETIRED_STORAGE_KEYS;
  phone.keyValues.set(retired, 'old');
  // With this flag set, the check for old drafts answers no at once, without reading the old
  // drafts' text.
  phone.keyValues.set(DRAFT_MIGRATION_V1_FLAG_KEY, 'true');
  const failure = { id: 'e', category: 'storage', severity: 'medium', timestamp: '2026-12-23T08:00:00.000Z' };
  const log = [{ ...failure, message: 'Error', retryable: true, retryCount: 0, maxRetries: 2 }];
  phone.keyValues.set('@error_log', JSON.stringify(log));
  const photo = `${phone.cache}ImagePicker/left.jpg`;
  phone.files.set(photo, new Uint8Array([1]));

  // A slow server holds nothing up, and is asked before all reports are read to find what is left.
  const seesPhoto: boolean[] = [];
  // The request never settles, so tidying that waited for it would never get to the photo. Each
  // call also notes whether the photo was there at that moment: the single true expected below
  // shows one request, made before the removal.
  const asked = jest.spyOn(globalThis, 'fetch').mockImplementation(() => {
    seesPhoto.push(phone.files.has(photo));
    return new Promise(() => {});
  });
  await runStartupMaintenance();
  // The maintenance has resolved, yet the photo is still there, because the tidying waits for the
  // first screen, which is noted only on the next line.
  expect(phone.files.has(photo)).toBe(true);
  noteFirstScreen();
  await waitFor(() => expect([phone.files.has(photo), phone.keyValues.has(retired)]).toEqual([false, false]));
  expect(errorHandler.getErrorLog()).toMatchObject([{ id: 'e' }]);
  expect(seesPhoto).toEqual([true]);
  asked.mockRestore();
});

test('storage that never answers keeps nobody from the numbers to call', async () => {
  // Both the look for a cut-off restore and the look for old drafts hang here. Their budgets of
  // 600 ms start together, so the wait is about 600 ms, not 1200. The longer wait for an undo is
  // skipped, since its look falls back to false.
  const release = phone.hold('keyValueStore.get');
  await runStartupMaintenance();
  release();
});

test('a deletion that was cut off goes on, also when the phone refuses the first look, and the next', async () => {
  phone.keyValues.set(PRIVACY_DELETE_OUTCOME_KEY, JSON.stringify({ status: 'deleting' }));
  let looks = 0;
  // The counter goes up only for this key, because the comparison comes first. Looks 1, 3 and 5
  // are refused, looks 2 and 4 succeed, so every success is followed by another refusal.
  const isRefused = (key: string) => key === PRIVACY_DELETE_OUTCOME_KEY && ++looks % 2 === 1;
  phone.fail('keyValueStore.get', new Error('database is locked'), { when: isRefused });
  noteFirstScreen();
  finishWhatWasLeft();
  await waitFor(() => expect(phone.keyValues.get(PRIVACY_DELETE_OUTCOME_KEY)).toContain('completed'), {
    timeout: 4000,
  });
});

test('a keystore that never answers for the settings keeps nothing else waiting', async () => {
  // Taken before the spy is in place. Calling secureStore.get inside the replacement would call
  // the replacement again.
  const { get } = secureStore;
  const isSettings = (key: string) => key === LEGACY_SETTINGS_KEY;
  const read = jest
    .spyOn(secureStore, 'get')
    .mockImplementation((key, service) => (isSettings(key) ? new Promise(() => {}) : get(key, service)));
  phone.keyValues.set('calculator_state', 'old');
  noteFirstScreen();
  await runStartupMaintenance();
  await waitFor(() => expect(phone.keyValues.has('calculator_state')).toBe(false), { timeout: 3000 });
  // Without this, the test would also pass if the settings were never asked for and nothing had
  // hung.
  expect(read.mock.calls.some(([key]) => isSettings(key))).toBe(true);
  read.mockRestore();
});
