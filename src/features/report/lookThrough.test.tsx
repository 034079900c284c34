// A report waits to be sent, and its person opens it from the cases: only what they change ends their agreement.
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import { fingerprintReport, isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { buildWhatHappenedFields, readWhatHappenedForm } from './whatHappenedForm';

beforeEach(restart);

/**
 * Waits for the element to appear, so a press may directly follow one that opens another screen. A
 * pattern serves for names of which just the beginning matters.
 */
const press = async (name: string | RegExp, role = 'button') =>
  fireEvent.press(await screen.findByRole(role, { name }));
const type = async (label: string, text: string) => fireEvent.changeText(await screen.findByLabelText(label), text);
const stored = async () => (await draftStorage.getDraft('d1')) as ReportDraft;
/**
 * Waiting inside `act` lets the screen take in what the finished writes change before a test goes
 * on.
 */
const settled = () => act(() => draftStorage.waitForPendingWrites());

const photo: EvidenceMediaFile = {
  id: 'p1',
  type: 'photo',
  uri: 'file:///p1.jpg',
  fileName: 'p1.jpg',
  size: 4,
  timestamp: new Date('2026-03-01T10:00:00.000Z'),
};
/**
 * The first step's answers go through the form's own reader and builder, so they have the shape in
 * which that form would store them again.
 */
const TOLD: Partial<ReportDraft> = {
  ...buildWhatHappenedFields({ ...readWhatHappenedForm(), patterns: ['stalking'], description: 'He followed me' }),
  location: { address: 'Outside a shop', type: 'street' },
  textEvidence: 'My notes',
  mediaFiles: [photo],
};
/**
 * Has no description, and its place carries coordinates. Passing through the steps must neither
 * fill in what is absent nor drop what the person did not type.
 */
const HIDDEN_RECORDING: Partial<ReportDraft> = {
  patterns: ['other'],
  location: { address: 'Location captured', coordinates: { latitude: -1.28, longitude: 36.81 } },
  datetime: { date: '2026-03-01', time: '10:00', accuracy: 'exact' },
  textEvidence: 'Auto-recorded via stealth mode',
};

/**
 * Saves twice, because the fingerprint has to be taken from the draft as storage gives it back,
 * without any earlier fingerprint in it. The second save adds the result, and the check makes sure
 * that the test starts from a report its agreement covers.
 */
async function open(told: Partial<ReportDraft>) {
  const { consentedReport: _, ...agreed } = await draftStorage.saveDraft({
    id: 'd1',
    ...told,
    currentStep: 'completed',
    completedSteps: ['WhatHappened', 'WhereWhen', 'EvidenceDetail', 'EscalationForm', 'ConsentGate'],
    selectedPathway: 'escalate',
    escalationData: { redactionLevel: 'light', contactPreference: 'none' },
    pathwayConsent: {
      recordId: 'c1',
      purpose: 'pathway_submission',
      version: 'v1',
      pathway: 'escalate',
      grantedAt: '2026-03-01T10:00:00.000Z',
      agreedTo: 'send',
    },
  });
  const before = await draftStorage.saveDraft({ id: 'd1', consentedReport: fingerprintReport(agreed) });
  expect(isCoveredByConsent(before)).toBe(true);
  const container = await renderReport('WhatHappened', { draftId: 'd1', editCompleted: true });
  return { before, route: () => container.getCurrentRoute()?.name };
}

type Visit = () => Promise<unknown>;
type Visits = { first?: Visit; second?: Visit; third?: Visit; form?: Visit };

/** Through all steps to the review, with something done on some of them. */
async function lookThrough({ first, second, third, form }: Visits, route: () => string | undefined) {
  // Each report opened here has exactly one pattern, so this text appears once the stored answers
  // are on the screen. Acting earlier could work on an empty form.
  await screen.findByText(/1 pattern selected/);
  await first?.();
  await press('Continue to location');
  await screen.findByText('Where did it happen?');
  await second?.();
  await press('Continue to evidence');
  await screen.findByText('Add evidence');
  await third?.();
  // Asks for an enabled button, so the press waits until the step lets the person go on.
  await fireEvent.press(await screen.findByRole('button', { name: /^Continue to review/, disabled: false }));
  await waitFor(() => expect(route()).toBe('ConsentGate'));
  // A detour that begins and ends at the review. An empty `form` function still makes the detour;
  // leaving `form` out skips it.
  if (form) {
    await press('Change escalation details');
    await screen.findByText('Escalation form');
    await form();
    await press('Review consent');
    await waitFor(() => expect(route()).toBe('ConsentGate'));
  }
  await settled();
}

/**
 * The parameter hides the imported `act` within this function: what is called here is the visit
 * that was passed in.
 */
const inDetails = (act: Visit) => async () => {
  await press('Read or change your details');
  await act();
};
const write = (words: string) => type('Your words (optional)', words);

test.each<[string, Partial<ReportDraft>, Visits]>([
  ['all of it', TOLD, {}],
  ['one without words or a place', { patterns: ['stalking'] }, {}],
  ['a hidden recording', HIDDEN_RECORDING, {}],
  ['the page for the time, too', TOLD, { second: () => press('Add optional time details') }],
  ['the escalation form, too', TOLD, { form: async () => {} }],
])('looking at %s changes nothing', async (_, told, visits) => {
  const { before, route } = await open(told);
  await lookThrough(visits, route);
  // Compares the whole draft with `updatedAt`, so even storing the same answers under a new time
  // would fail.
  expect(await stored()).toEqual(before);
});

test.each<[string, Visits]>([
  [
    'a word',
    {
      first: inDetails(async () => {
        // Slows the writes down, so the second text can arrive while the first is still being
        // stored. The last one typed has to win, whatever the order in which the writes finish.
        phone.delay('database.run', 100);
        await write('He followed me home');
        await write('He followed me');
      }),
    },
  ],
  [
    'the choice of a place',
    {
      // Goes to the other choice and back. The address typed before has to survive the moment in
      // which no exact place was chosen.
      async second() {
        await press(/^General area only/, 'radio');
        await press(/^Type a place manually/, 'radio');
      },
    },
  ],
])('%s that is taken back leaves the report as it was agreed to', async (_, visits) => {
  const { before, route } = await open(TOLD);
  await lookThrough(visits, route);
  // The change and its return may both have been stored, so the time may be newer. Everything
  // else, including the agreement and its fingerprint, has to be as before.
  expect(await stored()).toEqual({ ...before, updatedAt: expect.any(Date) });
});

// The update comes from outside the form while the second step is open. What the later steps store
// must not put older values over it, nor set the completed report back to an earlier step.
test('what arrives at KoraLune meanwhile stays noted', async () => {
  const { route } = await open(TOLD);
  const sent = { caseId: 'k1', casePathway: 'escalate', status: 'submitted' } as const;
  await lookThrough({ second: () => act(() => draftStorage.updateExistingDraft('d1', () => sent)) }, route);
  expect(await stored()).toMatchObject({ ...sent, currentStep: 'completed' });
});

test.each<[string, Visits]>([
  ['another pattern', { first: () => press(/^Verbal harassment/, 'checkbox') }],
  ['new words', { first: inDetails(() => write('He followed me home')) }],
  [
    'new words that the phone can’t store at first',
    {
      first: inDetails(async () => {
        // The first press on continue meets the failing database and stays on the step with its
        // message. Only then does the phone heal, and the press in `lookThrough` that follows has
        // to store the words after all.
        phone.fail('database.run', new Error('busy'));
        await write('He followed me home');
        await press('Continue to location');
        await screen.findAllByText('Save failed');
        phone.heal();
      }),
    },
  ],
  ['an impact level', { first: inDetails(() => press(/^Moderate impact/, 'radio')) }],
  ['a new place', { second: () => type('Exact place or address (optional)', 'At home') }],
  ['no exact place', { second: () => press(/^General area only/, 'radio') }],
  [
    'a time',
    {
      async second() {
        await press('Add optional time details');
        await press(/^Use current date and time/, 'checkbox');
      },
    },
  ],
  ['new notes', { third: () => type('Text evidence', 'My notes, and') }],
  [
    'a note about a photo',
    {
      async third() {
        await press(/^Open photo evidence details/);
        await type('Notes', 'His seat');
      },
    },
  ],
  ['a vehicle', { form: () => type('Vehicle plate', 'KDD 123A') }],
  ['a removed photo', { third: () => act(() => draftStorage.updateExistingDraft('d1', () => ({ mediaFiles: [] }))) }],
])('%s: nothing is sent at any moment without a new agreement', async (_, visits) => {
  const { before, route } = await open(TOLD);
  // Leaves out the consent, the progress and the time, which may change without a new answer.
  // Sorting the entries keeps the order of the keys from counting as a difference.
  const said = ({ pathwayConsent: _, completedSteps, currentStep, updatedAt, ...answers }: ReportDraft) =>
    JSON.stringify(Object.entries(answers).sort());
  /** What the sending queue would find each time that something is stored. */
  const found: ReportDraft[] = [];
  // Looks at storage after each change and not just at the end, since a state that lasts for a
  // moment could already be sent.
  const stopLooking = draftStorage.subscribe(() => void stored().then((now) => found.push(now)));
  await lookThrough(visits, route);
  // Leaving the app and coming back may cause further writes; the subscription is still on, so
  // these are looked at too.
  pretendAppState.leave();
  pretendAppState.comeBack();
  await settled();
  stopLooking();
  // A covered draft may turn up on the way, as long as it still holds the old answers. A changed
  // answer next to a valid agreement fails here, even if a later write puts it right.
  for (const draft of found.filter(isCoveredByConsent)) expect(said(draft)).toBe(said(before));
  expect(said(await stored())).not.toBe(said(before));
  expect(isCoveredByConsent(await stored())).toBe(false);
  await press('Cancel');
  await screen.findByText(/saved as a draft/);
});
