/*
 * Renders the consent step on a stored draft and checks what may be confirmed, what a tick stands
 * for and what the draft holds afterwards. A test usually saves draft d1, opens the route, acts
 * through roles and visible texts, then reads the draft back, so screen and storage are judged
 * together. Whether the partner can take reports comes from the runtime config, which the tests
 * steer by mocking fetch. Config set before the screen opens is the starting state; config set
 * later plays an answer that arrives during the review. Delayed or failing storage writes show
 * what happens between a tap and its saving.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import {
  clearRuntimeConfigOverride,
  hydrateRuntimeConfig,
  refreshRemoteRuntimeConfig,
} from '~/core/config/runtimeConfig';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { recordPathwayConsent } from '~/features/consents/consentLedger';
import { listPendingWithdrawals } from '~/features/consents/withdrawal';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { SecondTapShield } from '~/ui/actions/SecondTapShield';

beforeEach(restart);
afterEach(() => {
  // One test below swaps in fake timers and swaps back near its end. If it fails before that, the
  // tests after it would wait on a clock that stands still.
  jest.useRealTimers();
  jest.restoreAllMocks();
});

/**
 * The record id of a partner consent. After a "no" the same id must turn up among the pending
 * withdrawals.
 */
const UUID = '11111111-2222-4333-8444-555555555555';
/**
 * An escalation without any partner. Tests that need a second party start from SHARED instead.
 */
const ESCALATED: Partial<ReportDraft> = {
  incidentDescription: 'He blocked the door.',
  selectedPathway: 'escalate',
  escalationData: { redactionLevel: 'light', contactPreference: 'none' },
};
const SHARED: Partial<ReportDraft> = {
  ...ESCALATED,
  partnerSharing: { partnerStableId: 'ke-coast-dorva', requested: true },
};

/**
 * The given fields come last, so a test can replace the step, for instance with "completed". The
 * params work the same way: passing draftId as undefined takes the id out of the route. It waits
 * for the heading of the choices, so tests in which that heading may not appear call renderReport
 * themselves.
 */
async function open(fields: Partial<ReportDraft>, params = {}) {
  await draftStorage.saveDraft({ id: 'd1', completedSteps: ['WhatHappened'], currentStep: 'ConsentGate', ...fields });
  const container = await renderReport('ConsentGate', { draftId: 'd1', ...params });
  await screen.findByText('Choose what happens next');
  return container;
}
/**
 * Waits for the element before pressing it, so a button that appears after a save or an answer
 * needs no extra wait. The pathways are radios and need the second argument.
 */
const press = async (name: string | RegExp, role = 'button') =>
  fireEvent.press(await screen.findByRole(role, { name }));
/**
 * Finds the agreement's checkbox but doesn't press it; the tests do that with fireEvent. A missing
 * checkbox makes it fail, so its absence is checked with queryByRole.
 */
const tick = async () => screen.findByRole('checkbox', { name: /^I understand|^I agree/ });
/**
 * Looks the checkbox up anew, because an element found before a render may carry old props. The
 * state is read from accessibilityState or, where that has none, from aria-checked.
 */
const isTicked = async () => (await tick()).props.accessibilityState?.checked ?? (await tick()).props['aria-checked'];
/**
 * The cast drops the case of no draft, so reading a field of a deleted d1 throws in the test.
 */
const stored = async () => (await draftStorage.getDraft('d1')) as ReportDraft;

/**
 * Each call builds a fresh Response, as a body can be read just once. The mock stays for later
 * requests, and act lets an open screen take the new config in before the test goes on. Spying on
 * fetch again gives the spy that is there already, so a call count started earlier goes on.
 */
async function configure(configuration: object) {
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(configuration));
  await act(() => refreshRemoteRuntimeConfig());
}
/**
 * Sending cases and routing to the partner are separate switches. One test below leaves
 * caseSubmission out to see the partner without any sending.
 */
const PARTNER = {
  features: { caseSubmission: true, partnerRouting: true },
  partnerConsentVersions: { partner_follow_up: 'partner-follow-up.ke-coast-dorva.v3' },
};
/**
 * The providerId equals the partnerStableId in SHARED, which makes the chosen provider and the
 * partner the same organisation.
 */
const PARTNER_CHOSEN: ReportDraft['referralSelection'] = {
  providerId: 'ke-coast-dorva',
  providerName: 'Dorva Rights Forum',
  providerType: 'Legal aid',
  contactStatus: 'pending',
  includeBrief: false,
  catalogSource: 'seed',
  selectedAt: '',
  serviceScope: [],
};

test('whoever opens the review while or after the answer at the start is lost can send, and each time one question is enough', async () => {
  let answer = () => {};
  // The one-time results are used up in order: the first request fails, the second hangs until
  // answer is called, and any later one gets PARTNER at once.
  const asked = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => Response.json(PARTNER))
    .mockRejectedValueOnce(new TypeError('Network request failed'))
    .mockReturnValueOnce(
      new Promise((done) => {
        answer = () => done(Response.json(PARTNER));
      }),
    );
  await open(SHARED);
  // No request has been made yet, and still the button below is disabled: not knowing counts as
  // waiting, not as a "no".
  expect(asked).not.toHaveBeenCalled();
  // Confirmed now, the report would go without the partner.
  await screen.findByRole('button', { name: 'Send to KoraLune', disabled: true });
  await fireEvent.press(await tick());
  expect(await isTicked()).toBe(true);
  await act(() => hydrateRuntimeConfig());
  // The failed first request is followed by a second without any tap. That one hangs, so the
  // button must stay disabled although the box is ticked.
  await waitFor(() => expect(asked).toHaveBeenCalledTimes(2));
  expect(screen.getByRole('button', { name: 'Send to KoraLune' })).toBeDisabled();
  await act(async () => answer());
  await screen.findByText('What DORVA will see');
  expect(screen.getByRole('button', { name: 'Send to KoraLune' })).toBeEnabled();
  // Whoever agreed while it was being checked has not read what the partner gets.
  expect(await isTicked()).toBe(false);
  expect(asked).toHaveBeenCalledTimes(2);

  await screen.unmount();
  // Makes the next opening start without the earlier answer. The count rises from 2 to 3 once and
  // stays at 3 in the second round, so one answer serves both openings.
  await act(() => clearRuntimeConfigOverride());
  for (const _ of [1, 2]) {
    await open(SHARED);
    await screen.findByText('What DORVA will see');
    expect(asked).toHaveBeenCalledTimes(3);
    await screen.unmount();
  }
  // A "no" is an answer, too.
  await configure({ features: {} });
  await open(SHARED);
  await screen.findByRole('button', { name: 'Save packet' });
  expect(asked).toHaveBeenCalledTimes(4);
});

// The pathways differ in what is left without the partner: an escalation can still be ticked and
// sent, while a referral to the partner can't. Both are tried with an answer and with a request
// that never ends.
test.each([
  ['escalate', 'an answer'],
  ['escalate', 'silence'],
  ['referral', 'an answer'],
  ['referral', 'silence'],
] as const)(
  'with a signal that comes during the review nothing goes without the partner by an old tick: %s, %s',
  async (pathway, what) => {
    await clearRuntimeConfigOverride();
    let answer = () => {};
    const asked = jest
      .spyOn(globalThis, 'fetch')
      .mockRejectedValueOnce(new TypeError('Network request failed'))
      .mockRejectedValueOnce(new TypeError('Network request failed'))
      .mockImplementation(
        () =>
          new Promise((done) => {
            answer = () => done(Response.json(PARTNER));
          }),
      );
    // The shield is a tree of its own. Since screen follows the latest render, which is the
    // report, the shield is read through this handle.
    const shield = await render(<SecondTapShield />);
    phone.setNetwork({ isConnected: false });
    await hydrateRuntimeConfig();
    await open({ ...SHARED, selectedPathway: pathway, referralSelection: PARTNER_CHOSEN });
    const name = 'Send to KoraLune';
    const cannotGetIt =
      pathway === 'escalate' ? /^Sharing with DORVA is not available/ : /^DORVA can't get this report/;
    await screen.findAllByText(cannotGetIt);
    // In a referral there is no checkbox while the partner is out of reach, so only the escalation
    // can carry an old tick into the check.
    if (pathway === 'escalate') {
      await fireEvent.press(await tick());
      expect(await isTicked()).toBe(true);
      expect(screen.getByRole('button', { name })).toBeEnabled();
    }

    // The shield from opening must be gone first. Otherwise its later presence would not show that
    // the answer raised it.
    await waitFor(() => expect(shield.toJSON()).toBeNull());
    // The clock is faked so that seconds pass at once. The functions named here stay real, because
    // promises and rendering go on through them and the awaits below could hang without them.
    jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask', 'performance'] });
    await act(async () => phone.setNetwork({ isConnected: true }));
    await screen.findByText(/^Checking whether/);
    expect(screen.getByRole('button', { name })).toBeDisabled();
    expect(screen.queryByText(cannotGetIt)).toBeNull();
    // After 6 seconds the check is still running: no confirming, and no shield either, because
    // nothing has moved. In the silent case 2 more seconds pass, so the check must have given up
    // by 8 seconds.
    await act(() => jest.advanceTimersByTimeAsync(6000));
    expect(screen.getByRole('button', { name })).toBeDisabled();
    expect(shield.toJSON()).toBeNull();
    if (what === 'an answer') await act(async () => answer());
    else await act(() => jest.advanceTimersByTimeAsync(2000));
    // What comes now moves the tick, and no tap on its way there may hit something else.
    expect(shield.toJSON()).not.toBeNull();
    // The texts below are awaited in real time again.
    jest.useRealTimers();
    await screen.findAllByText(what === 'an answer' ? 'What DORVA will see' : cannotGetIt);
    expect(screen.queryByText(/^Checking whether/)).toBeNull();
    // A referral that met silence is left out, as it has no checkbox to look at.
    if (pathway === 'escalate' || what === 'an answer') expect(await isTicked()).toBe(false);
    // Two failures and the one request after the signal came back. A fourth would mean that the
    // screen had asked again by itself.
    expect(asked).toHaveBeenCalledTimes(3);
  },
);

// A clear "no" and a server error both leave the partner unavailable, but by different ways. A
// later yes must raise the shield after either.
test.each([
  ['a no', async () => Response.json({ features: {} })],
  ['silence', async () => new Response('', { status: 503 })],
])('no tap lands on what an answer moves that comes after %s', async (_what, first) => {
  const shield = await render(<SecondTapShield />);
  await clearRuntimeConfigOverride();
  jest.spyOn(globalThis, 'fetch').mockImplementation(first);
  await act(() => hydrateRuntimeConfig());
  await open(SHARED);
  // Waits out the shield from opening, so the one seen at the end belongs to the new answer.
  await waitFor(() => expect(shield.toJSON()).toBeNull());
  await configure(PARTNER);
  await screen.findByText('What DORVA will see');
  expect(shield.toJSON()).not.toBeNull();
});

test('a tick goes with the words that it stood for', async () => {
  await configure({ features: {} });
  const container = await open(SHARED);
  await screen.findByText(/Sharing with DORVA is not available right now/);
  await fireEvent.press(await tick());
  expect(await isTicked()).toBe(true);

  // The partner takes reports again, and the person reads what that means.
  await configure(PARTNER);
  await screen.findByText('What DORVA will see');
  // The tick was given while the page said that the partner gets nothing. The new text tells
  // something else, so the agreement has to be given again.
  expect(await isTicked()).toBe(false);
  await fireEvent.press(await tick());
  expect(await isTicked()).toBe(true);

  await press('Edit incident details');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('WhatHappened'));
  await act(() => container.goBack());
  await screen.findByText('Choose what happens next');
  // Going to another step and back also takes the tick away, even though nothing was edited there.
  expect(await isTicked()).toBe(false);

  await press("Don't share with DORVA");
  await waitFor(() => expect(screen.queryByText('What DORVA will see')).toBeNull());
  // The partner's id stays in the draft; only the request is turned off.
  expect((await stored()).partnerSharing).toEqual({ partnerStableId: 'ke-coast-dorva', requested: false });
});

test('a "no" to the partner counts from the tap, and until it is stored nothing is confirmed', async () => {
  await configure(PARTNER);
  await open(SHARED);
  await fireEvent.press(await tick());
  // Kept before the spy takes its place, so the delayed write below can still store for real.
  // Bound, because the method is called without its object.
  const write = draftStorage.updateExistingDraft.bind(draftStorage);
  let storeIt = () => {};
  // Only the first write hangs, and storeIt lets it go. Writes after it go through the real
  // method, so the confirmation at the end is stored as usual.
  const storing = jest.spyOn(draftStorage, 'updateExistingDraft').mockImplementationOnce(async (...change) => {
    await new Promise<void>((done) => {
      storeIt = done;
    });
    return write(...change);
  });
  await press("Don't share with DORVA");
  // The write still hangs, so the tick falls because of the tap and not because of the stored
  // change.
  expect(await isTicked()).toBe(false);
  // Ticking again must not open a way around the pending "no": a confirmation now could still
  // count the partner in.
  await fireEvent.press(await tick());
  await press('Send to KoraLune');
  expect((await stored()).pathwayConsent).toBeUndefined();

  await act(async () => storeIt());
  await waitFor(() => expect(screen.queryByText('What DORVA will see')).toBeNull());
  // The second tick was given while the partner's part was still on the page, so it falls too when
  // that part goes.
  expect(await isTicked()).toBe(false);
  storing.mockRestore();
  await fireEvent.press(await tick());
  await press('Send to KoraLune');
  await waitFor(async () => expect((await stored()).pathwayConsent).toBeDefined());
  expect((await stored()).partnerSharing).toEqual({ partnerStableId: 'ke-coast-dorva', requested: false });
});

test('a "no" that could not be stored is stored before anything else', async () => {
  await configure(PARTNER);
  await open(SHARED);
  await screen.findByText('What DORVA will see');
  // One write fails, as if the phone had no room. The next attempt succeeds, which lets the button
  // below make up for it.
  jest.spyOn(draftStorage, 'updateExistingDraft').mockRejectedValueOnce(new Error('full'));
  await press("Don't share with DORVA");
  await screen.findByText('KoraLune could not save that choice yet. Try again.');
  await fireEvent.press(await tick());
  // This press stores the "no" that failed and stops there. The partner's part disappears and
  // pathwayConsent stays empty, so the person has to agree to the changed page.
  await press('Send to KoraLune');
  await waitFor(() => expect(screen.queryByText('What DORVA will see')).toBeNull());
  expect(await stored()).toMatchObject({ partnerSharing: { requested: false } });
  expect((await stored()).pathwayConsent).toBeUndefined();
});

test('a "no" that failed here and was stored on the form keeps nobody from confirming', async () => {
  await configure(PARTNER);
  const container = await open(SHARED);
  await screen.findByText('What DORVA will see');
  jest.spyOn(draftStorage, 'updateExistingDraft').mockRejectedValueOnce(new Error('full'));
  await press("Don't share with DORVA");
  await screen.findByText('KoraLune could not save that choice yet. Try again.');
  await press('Edit incident details');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('WhatHappened'));
  const partnerSharing = { partnerStableId: 'ke-coast-dorva', requested: false };
  // Stores the same "no" by another route while the review lies underneath. The screen must then
  // drop its own failed attempt, or the press on send would again store the "no" instead of
  // confirming.
  await act(() => draftStorage.saveDraft({ id: 'd1', partnerSharing }));
  await act(() => container.goBack());
  await waitFor(() => expect(screen.queryByText('What DORVA will see')).toBeNull());
  await fireEvent.press(await tick());
  await press('Send to KoraLune');
  await waitFor(async () => expect((await stored()).pathwayConsent).toBeDefined());
});

test('who says "no" to a partner that may have the report already learns that it can still read it', async () => {
  await configure(PARTNER);
  // An agreement with the partner that is already on record. Withdrawing has to refer to it by its
  // recordId, so it must not be lost with the "no".
  const followUpConsent = { version: 'v', textId: 't', agreedAt: '2026-12-22T10:00:00.000Z', recordId: UUID };
  const partnerSharing = { partnerStableId: 'ke-coast-dorva', requested: true, followUpConsent };
  await open({ ...ESCALATED, partnerSharing, unansweredConsentId: 'c' });
  // With the network failing the withdrawal can't be confirmed, so it has to stay in the list of
  // pending ones.
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  await press("Don't share with DORVA");
  await screen.findByText(/^You asked to stop\. DORVA can still see it until KoraLune confirms\./);
  await waitFor(() => expect(screen.queryByText('What DORVA will see')).toBeNull());
  // A "no" here adds the time of withdrawal and keeps the consent, unlike the plain "no" to a
  // partner without one, which leaves just requested: false.
  expect((await stored()).partnerSharing).toMatchObject({ followUpConsent, withdrawnAt: expect.any(String) });
  expect(await listPendingWithdrawals()).toEqual([UUID]);
});

test('a callback that is offered after the tick needs a tick of its own', async () => {
  const callback = { requested: true, phoneNumber: '+254712345678' };
  await configure(PARTNER);
  await open({ ...ESCALATED, partnerSharing: { partnerStableId: 'ke-coast-dorva', requested: true, callback } });
  // The draft asks for a call, but PARTNER offers none. The page must say so instead of repeating
  // the wish as if it would be met.
  await screen.findByText('DORVA cannot call you: it gets no number.');
  expect(screen.getAllByText(/No follow-up contact requested$/)).toHaveLength(2);
  await fireEvent.press(await tick());
  expect(await isTicked()).toBe(true);
  // Adds both the feature and the version of its consent text, and keeps what PARTNER already has.
  await configure({
    features: { ...PARTNER.features, partnerCallback: true },
    partnerConsentVersions: {
      ...PARTNER.partnerConsentVersions,
      partner_callback: 'partner-callback.ke-coast-dorva.v1',
    },
  });
  await screen.findByText(/^Callback number: /);
  expect(screen.queryByText('DORVA cannot call you: it gets no number.')).toBeNull();
  expect(screen.getAllByText(/Follow-up call requested$/)).toHaveLength(2);
  // The partner would now get a phone number, which the earlier tick did not cover.
  expect(await isTicked()).toBe(false);
});

test('while nothing is sent no partner is promised, and who can only get it by sharing is out of reach', async () => {
  // Routing is on but sending is off. The partner depends on both, so it must not be promised
  // anything.
  await configure({ ...PARTNER, features: { partnerRouting: true } });
  const { partnerSharing } = SHARED;
  await open({ selectedPathway: 'referral', referralSelection: PARTNER_CHOSEN, partnerSharing });
  await screen.findByText("DORVA can't get this report right now");
  expect(screen.queryByText('What DORVA will see')).toBeNull();
  expect(screen.queryByText(/goes to KoraLune only/)).toBeNull();
  expect(screen.queryByRole('checkbox')).toBeNull();
  expect(screen.getByRole('button', { name: 'Save referral choice' })).toBeDisabled();
  // Confirming is disabled, yet the help line must still work for someone who can't get help by
  // sharing.
  await press('Call 1195');
  await waitFor(() => expect(phone.calls('links.open')).toEqual([['tel:1195']]));

  await configure(PARTNER);
  await screen.findByText('What DORVA will see');
  expect(screen.getByText(/^DORVA learns that you ask for help, and nothing of what you reported/)).toBeTruthy();
  // A referral gives away nothing of what was reported, so a warning about names left in the words
  // would be out of place.
  expect(screen.queryByText(/names in small letters may remain/)).toBeNull();
  expect(screen.queryByText("DORVA can't get this report right now")).toBeNull();

  await press("Don't share with DORVA");
  await screen.findByText('DORVA will not get this report.');
  expect(screen.queryByText(/to KoraLune only/)).toBeNull();
});

test('what a partner has already stays agreed as it was', async () => {
  await configure(PARTNER);
  const agreedAt = '2026-12-22T10:00:00.000Z';
  // The outcome says that the partner has the report. Neither the shown texts nor the saved
  // changes may treat this sharing as still to be decided.
  const partnerSharing: ReportDraft['partnerSharing'] = {
    partnerStableId: 'ke-coast-dorva',
    requested: true,
    followUpConsent: { version: 'v', textId: 't', agreedAt, recordId: '11111111-2222-4333-8444-555555555555' },
    outcome: { status: 'routed', reference: 'R-1', partnerStatus: 'new', callbackShared: false, at: agreedAt },
  };
  const sent = { ...ESCALATED, partnerSharing, caseId: 'c1', currentStep: 'completed', status: 'submitted' } as const;
  // A completed draft is otherwise led away to the cases; editCompleted keeps it here.
  await open(sent, { editCompleted: true });
  await fireEvent.press(await tick());
  expect(screen.queryByText('What DORVA will see')).toBeNull();
  await press('Save changes');
  await screen.findByText('Changes saved on this phone');
  expect(await stored()).toMatchObject({ partnerSharing, status: 'submitted', caseId: 'c1' });
});

// The same partner had the report through an escalation and is now chosen for a referral.
// Escalating is offered again only where sharing was stopped; otherwise the way on is another
// provider.
test.each([
  [undefined, 'DORVA already has this report', false],
  ['2026-12-23T10:00:00.000Z', 'You stopped sharing this report with DORVA', true],
])(
  'help from a partner that had the report before leads on, sharing stopped: %s',
  async (withdrawnAt, title, isStopped) => {
    await configure(PARTNER);
    const container = await open(
      {
        ...ESCALATED,
        selectedPathway: 'referral',
        caseId: 'c1',
        casePathway: 'escalate',
        selectedProvider: 'ke-coast-dorva',
        partnerSharing: {
          partnerStableId: 'ke-coast-dorva',
          requested: true,
          outcome: { status: 'routed', reference: 'R', partnerStatus: 'new', callbackShared: false, at: '' },
          ...(withdrawnAt && { withdrawnAt }),
        },
      },
      { editCompleted: true },
    );
    await screen.findByText(title);
    expect(screen.queryByRole('checkbox')).toBeNull();
    expect(screen.queryByRole('button', { name: 'Send to KoraLune' })).toBeNull();
    expect(screen.queryByRole('button', { name: 'Escalate' }) !== null).toBe(isStopped);
    if (isStopped) {
      await press('Escalate');
      await screen.findByRole('radio', { name: /^Escalate for action/, checked: true });
      return;
    }
    await press('Change provider');
    await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ReferralPicker'));
  },
);

test('help from a partner after a referral to somebody else was sent is not said to be saved, and leads on', async () => {
  await configure(PARTNER);
  // The case went out as a referral, but the draft has no sharing with this partner. Calling the
  // changes saved would suggest that the partner had been told.
  const sent = { caseId: 'c1', casePathway: 'referral', currentStep: 'completed', status: 'submitted' } as const;
  const chosen = { selectedPathway: 'referral', selectedProvider: 'ke-coast-dorva' } as const;
  await open({ ...ESCALATED, ...sent, ...chosen }, { editCompleted: true });
  await screen.findByText('DORVA does not have this report');
  expect(screen.queryByRole('checkbox')).toBeNull();
  expect(screen.queryByRole('button', { name: 'Save changes' })).toBeNull();
  await press('Escalate');
  await screen.findByRole('radio', { name: /^Escalate for action/, checked: true });
});

test('before the agreement is ticked its button says so, and confirms nothing', async () => {
  await configure(PARTNER);
  await open(ESCALATED);
  // The test renderer lays nothing out, so the event is fired by hand for whatever waits on the
  // checkbox's place.
  await fireEvent(await tick(), 'layout');
  await press('Send to KoraLune');
  await waitFor(() =>
    expect(phone.calls('accessibility.announce')).toContainEqual(['Please check the consent box to continue.']),
  );
  expect(await stored()).toMatchObject({ currentStep: 'ConsentGate' });
  expect((await stored()).pathwayConsent).toBeUndefined();
});

test('whatever there is to read stands before the agreement', async () => {
  await configure(PARTNER);
  await open(SHARED);
  const label: string = (await tick()).props.accessibilityLabel;
  const page = JSON.stringify(screen.toJSON());
  const texts = [
    'What this sends',
    'Context tags (optional)',
    'Privacy and redaction status',
    'Change before confirming',
  ];
  // The position of each text in the printed tree stands for its place on the page. The last
  // occurrence counts, and the agreement's label comes at the end of the list.
  const places = [...texts, 'Retention and limits', 'What DORVA will see', label].map((text) => page.lastIndexOf(text));
  // Sorting works on a copy, as sort changes its array. Places such as 10, 50, 90 equal their
  // sorted copy; 50, 10, 90 do not.
  expect(places).toEqual([...places].sort((a, b) => a - b));
  // A text that isn't found gives -1, and -1, 50, 90 would still pass as sorted.
  expect(places).not.toContain(-1);
});

// Without masking there is nothing to warn about. With it the warning stands twice: beside the
// redaction status and beside what the partner sees.
test.each([
  ['none', 0],
  ['light', 2],
  ['heavy', 2],
] as const)(
  'what masking at the level "%s" may leave in the words is told beside it, and beside what the partner sees',
  async (redactionLevel, times) => {
    await configure(PARTNER);
    await open({ ...SHARED, escalationData: { redactionLevel, contactPreference: 'none' } });
    await screen.findByText('What DORVA will see');
    expect(screen.getByText('Nothing leaves this phone until you choose and confirm.')).toBeTruthy();
    expect(screen.queryAllByText(/names in small letters may remain/)).toHaveLength(times);
  },
);

test('another way is stored at once, and asks first for what it needs', async () => {
  const container = await open({ incidentDescription: 'He blocked the door.' });
  await screen.findByText('What stays on this device');
  await press(/^Get help \(referral\)/, 'radio');
  await screen.findByText('Choose provider first');
  expect(screen.queryByRole('button', { name: 'Save referral choice' })).toBeNull();
  // The pathway is stored although the provider is still missing, so the choice survives the trip
  // to the picker.
  expect(await stored()).toMatchObject({ selectedPathway: 'referral', currentStep: 'ConsentGate' });
  await press('Choose provider');
  await waitFor(() =>
    expect(container.getCurrentRoute()).toMatchObject({ name: 'ReferralPicker', params: { draftId: 'd1' } }),
  );
});

test('a choice that can’t be stored is not made', async () => {
  await open({ incidentDescription: 'He blocked the door.' });
  await screen.findByText('What stays on this device');
  // Choosing a pathway writes through saveExistingDraft, while the partner's "no" goes through
  // updateExistingDraft. A spy on the other method would leave this write untouched.
  jest.spyOn(draftStorage, 'saveExistingDraft').mockRejectedValueOnce(new Error('full'));
  await press(/^Add to safety map/, 'radio');
  await screen.findByText('KoraLune could not save that choice yet. Try again.');
  expect(screen.getByText('What stays on this device')).toBeTruthy();
});

test('whoever keeps the report to themselves sends nothing with the button below, however quick', async () => {
  await configure({ features: { caseSubmission: true } });
  await open(ESCALATED);
  await fireEvent.press(await tick());
  const save = draftStorage.saveExistingDraft.bind(draftStorage);
  let storeIt = () => {};
  // Holds back the first write to open the gap between choosing and storing, in which the button
  // still shows the old pathway.
  jest.spyOn(draftStorage, 'saveExistingDraft').mockImplementationOnce(async (patch) => {
    await new Promise<void>((done) => {
      storeIt = done;
    });
    return save(patch);
  });
  await press(/^Save privately/, 'radio');
  expect(await isTicked()).toBe(false);
  await fireEvent.press(await tick());
  await press('Send to KoraLune');
  // The tick and the press came while "Save privately" was being stored. Had they counted, a
  // report meant to stay here would have been sent.
  expect((await stored()).pathwayConsent).toBeUndefined();

  await act(async () => storeIt());
  // The button takes its new title once the choice is stored, and it confirms the private pathway
  // without a further tick.
  await press('Save privately');
  await waitFor(async () => expect(await stored()).toMatchObject({ pathwayConsent: { pathway: 'save-private' } }));
});

test('a finished report leaves for the cases, unless it is to be changed', async () => {
  await draftStorage.saveDraft({ id: 'd1', ...ESCALATED, currentStep: 'completed' });
  const container = await renderReport('ConsentGate', { draftId: 'd1' });
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('Cases'));
  expect(screen.getAllByText('Report already completed')).toHaveLength(1);
});

test('who reviews a report again sees what becomes of the earlier agreement, while it happens', async () => {
  // Keeps the queue from sending, so the report stays waiting for as long as the test looks at it.
  jest.spyOn(offlineSyncManager, 'sendWaiting').mockImplementation(() => {});
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'escalate', draftId: 'd1' });
  const agreement = { recordId, version, grantedAt, purpose: 'pathway_submission', pathway: 'escalate' } as const;
  const pathwayConsent = { ...agreement, agreedTo: 'send' } as const;
  await open({ ...ESCALATED, currentStep: 'completed', pathwayConsent }, { editCompleted: true });
  await act(() => offlineSyncManager.sendReport({ draftId: 'd1', pathway: 'escalate', consentId: recordId }));
  await screen.findByText('Waiting to be sent');
  expect(screen.getByText('You already agreed to send this report.')).toBeTruthy();
  expect(screen.queryByText(/^Nothing leaves this phone/)).toBeNull();
  // Puts the same report in the queue again, with or without a reason that blocks it. Blocked for
  // want of consent, it counts as staying on the phone; unblocked, it counts as agreed to.
  const sendAs = (blockedReason?: 'needs_consent') =>
    act(() =>
      offlineSyncManager.sendReport({ draftId: 'd1', pathway: 'escalate', consentId: recordId }, blockedReason),
    );
  await sendAs('needs_consent');
  await screen.findByText('Nothing leaves this phone until you choose and confirm.');
  await sendAs();
  await screen.findByText('You already agreed to send this report.');
  await act(async () => {
    // The draft is marked as submitted before its queue item goes. In the other order the report
    // would for a moment be neither waiting nor submitted, and could show as not sent.
    await draftStorage.updateExistingDraft('d1', () => ({ caseId: 'k', casePathway: 'escalate', status: 'submitted' }));
    await offlineSyncManager.removeQueueItemsForDraft('d1');
  });
  await waitFor(() => expect(screen.queryByText('Waiting to be sent')).toBeNull());
  expect(screen.queryByText('Not sent')).toBeNull();
});

test('a report that is gone says so and offers a way on', async () => {
  const container = await renderReport('ConsentGate', { draftId: 'gone' });
  await screen.findByText('Review needs local details');
  expect(screen.queryByText('Choose what happens next')).toBeNull();
  await press('Reopen editor');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('WhatHappened'));
});

test('who comes back to a report that was deleted meanwhile goes on with another one', async () => {
  await draftStorage.saveDraft({ id: 'd2', incidentDescription: 'She took my phone.', currentStep: 'WhereWhen' });
  // Without an id in the route the screen has to find a draft by itself, and later another one
  // when d1 is gone.
  const container = await open(ESCALATED, { draftId: undefined });
  await act(() => (container.navigate as (name: string) => void)('Cases'));
  await act(() => draftStorage.deleteDraft('d1'));
  // The review lies under the cases at this moment, so it must not announce a new draft until the
  // person is back.
  expect(screen.queryByText('Opened saved draft')).toBeNull();
  await act(() => container.goBack());
  await waitFor(() => expect(container.getCurrentRoute()?.params).toMatchObject({ draftId: 'd2' }));
  expect(screen.getAllByText('Opened saved draft')).toHaveLength(1);
});

test('a tick doesn’t stand for what was added to the report after it', async () => {
  await configure(PARTNER);
  await open(ESCALATED);
  await fireEvent.press(await tick());
  expect(await isTicked()).toBe(true);
  // Writes only the new evidence into d1 while the review is open, as another part of the app
  // could do.
  await act(() => draftStorage.saveDraft({ id: 'd1', textEvidence: 'He said he would find me.' }));
  await waitFor(async () => expect(await isTicked()).toBe(false));
  await press('Send to KoraLune');
  expect((await stored()).pathwayConsent).toBeUndefined();
});

test('a report that the phone can’t read now is not gone, and opens by itself', async () => {
  const getDraft = draftStorage.getDraft.bind(draftStorage);
  let isBusy = true;
  jest.spyOn(draftStorage, 'getDraft').mockImplementation(async (id) => {
    // A read that throws is not the same as a draft that doesn't exist: the first asks for
    // patience, the second offers the editor.
    if (isBusy) throw new Error('busy');
    return getDraft(id);
  });
  await draftStorage.saveDraft({ id: 'd1', ...ESCALATED, currentStep: 'ConsentGate' });
  await renderReport('ConsentGate', { draftId: 'd1' });
  await screen.findByText('This report did not open');
  expect(screen.queryByText('Review needs local details')).toBeNull();
  isBusy = false;
  // Nobody presses anything here, so the screen has to try again by itself. The longer timeout
  // leaves room for that, as the usual wait is one second.
  await screen.findByText('Choose what happens next', {}, { timeout: 5000 });
  expect(screen.queryByText('This report did not open')).toBeNull();
});

test('two quick presses confirm once', async () => {
  const container = await open({ incidentDescription: 'He blocked the door.' });
  const button = await screen.findByRole('button', { name: 'Save privately' });
  // Holds the database write, so both presses fall into the time before the first confirmation is
  // stored.
  const save = phone.hold('database.run');
  await fireEvent.press(button);
  await fireEvent.press(button);
  await act(async () => save());
  await screen.findByText('Saved privately');
  expect(screen.getAllByText('Your report stays local on this device.')).toHaveLength(1);
  expect((await stored()).currentStep).toBe('completed');
  expect(container.getCurrentRoute()?.name).not.toBe('ConsentGate');
  expect(screen.queryByText('Report already completed')).toBeNull();
});
