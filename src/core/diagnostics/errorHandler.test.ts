/*
 * Checks how failures are logged without their words, shown to the person, tried again and
 * recovered from, against a simulated phone whose storage can be slowed or made to fail. Notices
 * collect in a list and the current dialog is kept in a variable, so a test can read its buttons
 * and press one by id. Tests about the log's contents build their own manager, which has read
 * nothing yet. The others use the shared one, whose log in memory carries over from test to test.
 */
import { phone } from 'tests/phone';
import { runAppReset } from '../appReset';
import { type ActiveDialog, confirmCenter } from '../dialogs/confirmCenter';
import { type AppNotice, notificationCenter } from '../notices/notificationCenter';
import { ErrorHandlingManager, errorHandler, handleSyncError, withErrorHandling } from './errorHandler';

const LOG_KEY = '@error_log';
/**
 * Reads what reached the phone, not the manager's memory. A log that was never written reads as an
 * empty list.
 */
const stored = () => JSON.parse(phone.keyValues.get(LOG_KEY) ?? '[]') as { message: string; retryable: boolean }[];

let notices: AppNotice[];
let dialog: ActiveDialog | undefined;
let detach: () => void;
beforeEach(() => {
  notices = [];
  notificationCenter.setHandler((notice) => notices.push(notice));
  detach = confirmCenter.attachHost((active) => {
    dialog = active;
  });
});
afterEach(() => {
  detach();
  // Done here so that real timers return even when a test fails halfway; otherwise `settle` in a
  // later test would wait forever.
  jest.useRealTimers();
});

const labels = () => dialog?.options.actions.map(({ label }) => label);
const press = (id: string) => confirmCenter.choose(dialog?.key ?? -1, id);
/**
 * A zero timer fires only after the promise callbacks already queued, which lets a pressed retry
 * run to its end.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 0));

test('the log keeps the kind of a failure and never its words, a hundred at most', async () => {
  const handler = new ErrorHandlingManager();
  await handler.handleError(new TypeError('he hit me'), 'media', 'low', { logToStorage: false });
  expect(stored()).toEqual([]);
  for (let index = 0; index < 100; index += 1) await handler.handleError('he hit me', 'media');
  // The 101st logged failure pushes out the oldest, leaving 99 of media and this one. The first
  // TypeError was never logged, so "low" stays at 0.
  await handler.handleError(new RangeError('he hit me'), 'storage', 'high');
  expect(phone.keyValues.get(LOG_KEY)).not.toContain('hit');
  expect([stored().length, stored()[0]?.message, stored().at(-1)?.message]).toEqual([100, 'Error', 'RangeError']);
  const { errorsByCategory, errorsBySeverity, recentErrors } = JSON.parse(handler.exportErrorLog()).stats;
  expect([errorsByCategory.media, errorsByCategory.navigation, Object.keys(errorsByCategory).length]).toEqual([
    99, 0, 9,
  ]);
  expect([errorsBySeverity, recentErrors.length]).toEqual([{ low: 0, medium: 99, high: 1, critical: 0 }, 10]);
});

test('what fails while the old log is being read is added to it', async () => {
  await new ErrorHandlingManager().handleError(new TypeError(), 'media');
  // The slow read keeps both new failures waiting on one shared load. They are already in memory
  // by then, and the stored entry is put before them.
  phone.delay('keyValueStore.get', 20);
  const restarted = new ErrorHandlingManager();
  await Promise.all([restarted.handleError(new RangeError()), restarted.handleError(new SyntaxError())]);
  expect(stored().map(({ message }) => message)).toEqual(['TypeError', 'RangeError', 'SyntaxError']);
  // The date was stored as JSON text, so the schema has to turn it back into a Date.
  expect(restarted.getErrorLog()[0]?.timestamp).toBeInstanceOf(Date);
  await restarted.clearErrorLog();
  expect(stored()).toEqual([]);
});

test('a log that can’t be read or saved stops nothing', async () => {
  // Valid JSON, but the schema wants an array, so the load fails and only the new failure remains
  // in memory.
  phone.keyValues.set(LOG_KEY, '{"not":"a list"}');
  phone.fail('keyValueStore.set', new Error('disk full'));
  const handler = new ErrorHandlingManager();
  await handler.handleError(new TypeError(), 'permission', 'high', { showAlert: true });
  expect(handler.getErrorLog()).toHaveLength(1);
  expect(notices).toHaveLength(1);
});

// The message decides for network and storage failures, while a sync failure stays retryable even
// with a 403.
test.each([
  ['network', 'HTTP 401', false],
  ['network', 'timeout', true],
  ['storage', 'quota exceeded', false],
  ['storage', 'disk busy', true],
  ['sync', '403', true],
  ['validation', '', false],
] as const)('a %s failure "%s" may be tried again: %p', (category, message, retryable) => {
  expect(errorHandler.createErrorInfo(new Error(message), category, 'low').retryable).toBe(retryable);
});

test('"Retry" runs what failed, says so when it fails again, and is only offered when there is something to run', async () => {
  await errorHandler.handleStorageError(new Error('busy'));
  expect(labels()).toEqual(['OK']);
  press('ok');

  const save = jest.fn().mockRejectedValueOnce(new Error('busy')).mockResolvedValue('saved');
  await errorHandler.handleStorageError(new Error('busy'), { retry: save });
  expect(labels()).toEqual(['OK', 'Retry']);
  press('retry');
  await settle();
  expect(notices).toEqual([
    {
      title: 'Error',
      message: 'KoraLune could not save that yet. Check device storage, then try again.',
      variant: 'error',
    },
  ]);
  // The second call of `save` succeeds, so the one notice is still that of the first attempt.
  await errorHandler.handleStorageError(new Error('busy'), { retry: save });
  press('retry');
  await settle();
  expect([save.mock.calls.length, notices.length]).toEqual([2, 1]);
});

test('automatic retries wait longer each time and end with success', async () => {
  jest.useFakeTimers();
  const send = jest.fn().mockRejectedValueOnce(new Error('a')).mockRejectedValueOnce(new Error('b'));
  await handleSyncError(new Error('x'), { retry: send });
  const counts = [];
  // The waits are 1, 2 and 4 seconds. The third call returns undefined, which counts as success
  // because only a throw or rejection is a failure, so the last minute adds no call.
  for (const ms of [999, 1, 2000, 4000, 60_000]) {
    await jest.advanceTimersByTimeAsync(ms);
    counts.push(send.mock.calls.length);
  }
  expect(counts).toEqual([0, 1, 2, 3, 3]);
});

test('nothing is tried again after everything was deleted', async () => {
  jest.useFakeTimers();
  const save = jest.fn();
  await handleSyncError(new Error('x'), { retry: save });
  await runAppReset('privacy-delete');
  // The retry was already waiting its first second when the reset emptied the queue; it wakes and
  // finds nothing to run.
  await jest.advanceTimersByTimeAsync(60_000);
  expect(save).not.toHaveBeenCalled();
});

test('a wrapped operation gives its result, or nothing once its failure is handled', async () => {
  const divide = jest.fn((a: number, b: number) => {
    if (b === 0) throw new RangeError('zero');
    return a / b;
  });
  const safely = withErrorHandling(divide, 'sync', { showAlert: true });
  await expect(safely(6, 3)).resolves.toBe(2);
  // `divide` throws before any promise exists, and the wrapper's `try` catches that too.
  await expect(safely(6, 0)).resolves.toBeUndefined();
  press('retry');
  await settle();
  expect(divide.mock.calls.at(-1)).toEqual([6, 0]);
});

test('a critical failure can’t be tapped away, and a failing fallback changes nothing', async () => {
  const fallbackAction = jest.fn(() => {
    throw new Error('x');
  });
  // Without `showAlert`, the dialog can only come from the report of critical failures.
  await errorHandler.handleError(new Error('y'), 'unknown', 'critical', { fallbackAction });
  expect(fallbackAction).toHaveBeenCalledTimes(1);
  expect(dialog?.options).toMatchObject({ title: 'Critical Error', dismissible: false, critical: true });
  expect(dialog?.options.actions.map(({ label, role }) => `${label}: ${role}`)).toEqual([
    'OK: primary',
    'Report: secondary',
  ]);
});

test('making room removes what was kept for speed, never what the person wrote', async () => {
  const keys = ['@image_cache', 'temp_upload', '@offline_case_cache', '@workflow_temp', 'other'];
  // The first four names all contain "cache" or "temp". Two of them survive because they count as
  // keys of the person's own data.
  for (const key of keys) phone.keyValues.set(key, 'x');
  await errorHandler.handleError(new Error('busy'), 'storage');
  // Earlier tests left entries in the shared log, so the newest one is taken.
  const { id } = errorHandler.getErrorLog().at(-1) ?? { id: '' };
  await expect(errorHandler.recoverFromError(id)).resolves.toBe(true);
  expect([...phone.keyValues.keys()].filter((key) => keys.includes(key))).toEqual([
    '@offline_case_cache',
    '@workflow_temp',
    'other',
  ]);
  // Nothing removable is left, so no room was made and the answer is false.
  await expect(errorHandler.recoverFromError(id)).resolves.toBe(false);
  await expect(errorHandler.recoverFromError('err_0')).resolves.toBe(false);
});
