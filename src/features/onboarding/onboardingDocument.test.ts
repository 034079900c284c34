/*
 * Checks that stored first-run records keep their meaning through older formats, simultaneous
 * changes and a store that fails or hangs. The parsing tests work on plain text, while the others
 * write through the persist functions and read back from the test phone's store. What they guard
 * above all is `phoneSetup`: if it were lost, people would have to set up their phone again.
 */
import { phone } from 'tests/phone';
import { ONBOARDING_STORAGE_KEY } from '~/core/storage/storageKeys';
import {
  MIGRATED_PHONE_SETUP_AT,
  parseOnboardingDocument,
  persistPhoneSetupComplete,
  persistPrivacyNoticeAcceptance,
  readOnboardingDocument,
  readOnboardingDocumentForStartup,
  updatePersistedOnboardingState,
} from './onboardingDocument';

const done = { PhoneSetup: true };
/**
 * The three steps that together counted as setup before version 3.
 */
const formerlyDone = { Onboarding: true, PermissionGate: true, StealthTriggerSetup: true };
const stealthSettings = { trigger: 'tap', enableVibration: false, enableAutoRecord: true };

test.each<[string, object, string[]]>([
  ['one state for everybody', { steps: formerlyDone, stealthSettings }, ['anonymous']],
  ['a state for each user', { a: { steps: formerlyDone }, b: { steps: {} }, c: 'broken' }, ['a', 'b']],
  ['the second version', { version: 2, users: { a: { steps: formerlyDone } } }, ['a']],
  ['a user who is done, without the phone’s own record', { version: 3, users: { a: { steps: done } } }, ['a']],
])('nobody sets their phone up again after an update from %s', (_, stored, users) => {
  const document = parseOnboardingDocument(JSON.stringify(stored));
  // User `c` is missing from the second case because a state that isn't an object is dropped.
  expect(Object.keys(document.users)).toEqual(users);
  expect(document.phoneSetup).toEqual({ completedAt: MIGRATED_PHONE_SETUP_AT });
});

// In the last text a step of the old form is done, but version 3 no longer looks at it.
test.each(['', 'no json', '[]', '{"version":3,"users":{"a":{"steps":{"Onboarding":true}}}}'])(
  'what tells of no setup leaves it to be done: %s',
  (text) => expect(parseOnboardingDocument(text).phoneSetup).toBeNull(),
);

test('changes made at the same moment are all kept, and the first completion stays', async () => {
  const at = (day: number) => new Date(Date.UTC(2026, 0, day));
  // All five start without waiting for each other. The completion of day 3 runs after that of day
  // 2 and must not replace it.
  await Promise.all([
    persistPrivacyNoticeAcceptance('v1', at(1)),
    persistPhoneSetupComplete(at(2)),
    updatePersistedOnboardingState('a', (state) => ({ ...state, stealthSettings })),
    updatePersistedOnboardingState('b', (state) => ({ ...state, steps: done })),
    persistPhoneSetupComplete(at(3)),
  ]);
  expect(await readOnboardingDocument()).toMatchObject({
    users: { a: { steps: { PhoneSetup: false }, stealthSettings }, b: { steps: done } },
    privacyNotice: { version: 'v1', acceptedAt: at(1).toISOString() },
    phoneSetup: { completedAt: at(2).toISOString() },
  });
});

describe('at the start', () => {
  // Without an argument the hard limit falls back to its default.
  const read = (hardLimitMs?: number) =>
    readOnboardingDocumentForStartup({ budgetMs: 5, hardLimitMs, onBudget: () => {}, onFailed: () => {} });

  test.each([
    ['for a moment', 2, 'loaded'],
    ['for longer', 4, 'timed-out'],
  ])('a store that refuses reads %s sends nobody through the first run again', async (_, times, status) => {
    // Stored before the store starts to fail, so a `phoneSetup` that isn't null proves the real
    // document was read and not an empty one.
    await persistPhoneSetupComplete();
    phone.fail('keyValueStore.get', new Error('database is locked'), {
      times,
      when: (key) => key === ONBOARDING_STORAGE_KEY,
    });
    // Two refusals are overcome within the first attempt; after four the answer is `timed-out` and
    // the document comes through `late`.
    const answer = await read();
    expect(answer.status).toBe(status);
    const document = answer.status === 'loaded' ? answer.document : await answer.late;
    expect(document.phoneSetup).not.toBeNull();
  });

  test('a store that hangs is left behind, and its answer still comes', async () => {
    await persistPhoneSetupComplete();
    phone.delay('keyValueStore.get', 100);
    // The limit of 50 ms passes before the store answers at 100 ms.
    const answer = await read(50);
    expect(answer.status).toBe('timed-out');
    if (answer.status === 'timed-out') expect((await answer.late).phoneSetup).not.toBeNull();
  });
});
