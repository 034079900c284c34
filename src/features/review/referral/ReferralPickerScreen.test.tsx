/*
 * Tests the referral picker through the whole app screen: they press what a user would press, then
 * look at the route, the texts and the stored draft. Catalog and server answers are replaced by
 * spies, while drafts go through the real draftStorage calls. Most tests start with open, which
 * prepares catalog and draft "d1" before it renders; those about partners call offerPartners
 * first, so that the configuration is there when the screen appears. The last two tests also watch
 * the shield against second taps around the moment a button changes its meaning.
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
import { fingerprintReport, isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { PathwayConsentCheckpoint, ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import * as catalog from '~/features/support/directory/supportCatalog';
import type { SupportProvider } from '~/features/support/directory/supportProvider';
import { SecondTapShield } from '~/ui/actions/SecondTapShield';

beforeEach(restart);
// Some tests install fake timers or replace fetch and the catalog. Undoing both here keeps a
// failed test from passing them on to the next.
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

/**
 * A listing that can be chosen: verified, with a call and a whatsapp number that differ, and no
 * sms. The changes are spread last, so even an explicit undefined, as for DORVA's phone, replaces
 * the default.
 */
const listing = (id: string, change: Partial<SupportProvider> = {}): SupportProvider => ({
  id,
  name: `Centre ${id}`,
  type: 'GBV center',
  distance: '—',
  hours: 'Open 24/7',
  isOpen: true,
  languages: ['EN'],
  services: ['Counselling'],
  channels: { call: '0712 345 678', whatsapp: '0722 000 111' },
  phone: '0712 345 678',
  address: 'Nairobi',
  contactStatus: 'verified',
  packVersion: '1',
  expiresAt: '2027-02-01T00:00:00Z',
  eligibility: '',
  metadata: { reviewStatus: '', notes: '', sources: [], recordStatus: '', declaredChannels: [] },
  ...change,
});
/**
 * Pending and without any channel, so it cannot be contacted directly. Its id also appears in the
 * consent versions of offerPartners, which lets it take reports as a partner.
 */
const DORVA = listing('ke-coast-dorva', { name: 'Dorva', contactStatus: 'pending', channels: {}, phone: undefined });
const PACK = { version: '1', integrity: 'verified', freshness: 'current', trust: 'approved' } as const;

/**
 * The spies and the draft have to be in place before rendering, because the screen reads both when
 * it starts. Refreshing returns the same items unless a test replaces that answer. The fields go
 * into the draft, the params to the route.
 */
async function open(items: SupportProvider[], fields: Partial<ReportDraft> = {}, params = {}) {
  const result = {
    items,
    source: 'remote' as const,
    lastUpdated: null,
    providerPack: { ...PACK, expiresAt: null, rollbackUsed: false },
  };
  jest.spyOn(catalog, 'getProvidersWithInfo').mockResolvedValue(result);
  jest.spyOn(catalog, 'refreshProviders').mockResolvedValue({ ...result, updated: true });
  await draftStorage.saveDraft({ id: 'd1', ...fields });
  const container = await renderReport('ReferralPicker', { draftId: 'd1', ...params });
  await screen.findByText('Find a provider');
  return container;
}
async function offerPartners() {
  const configuration = {
    features: { caseSubmission: true, partnerRouting: true, partnerCallback: true },
    partnerConsentVersions: {
      partner_follow_up: 'partner-follow-up.ke-coast-dorva.v3',
      partner_callback: 'partner-callback.ke-coast-dorva.v1',
    },
  };
  // An implementation instead of a fixed value, because the body of a Response can be read only
  // once and each request needs a new one.
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(configuration));
  await act(() => refreshRemoteRuntimeConfig());
}
/**
 * Waits for the element to appear, so tests can press things that come up only after a save or a
 * change of route.
 */
const press = async (name: string | RegExp, role = 'button') =>
  fireEvent.press(await screen.findByRole(role, { name }));
const flip = (name: RegExp) => press(name, 'switch');
/**
 * Reads the draft back from storage, so the checks cover what was kept and not merely what the
 * screen shows.
 */
const stored = async () => (await draftStorage.getDraft('d1')) as ReportDraft;

test('a provider and a channel are frozen into the report, and choices stay through a refresh', async () => {
  const container = await open([listing('a'), listing('b')], { includeBrief: true });
  await press(/^Centre a, /);
  await press(/^WhatsApp message, available/);
  await flip(/^Include support brief/);
  // The refresh comes after the choices and before going on, so the stored values below show that
  // it did not reset them.
  await press('Refresh');
  await screen.findByText('Providers updated');
  await press('Continue to review');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ConsentGate'));
  // The brief starts as true and is flipped once, hence false. The frozen phone is the whatsapp
  // number 0722 000 111, not the listing's general 0712 345 678.
  expect(await stored()).toMatchObject({
    selectedProvider: 'a',
    includeBrief: false,
    referralSelection: { providerName: 'Centre a', selectedChannel: 'whatsapp', phone: '0722 000 111' },
  });
});

test('whoever only looks at the provider of a report that waits to be sent leaves it as agreed to', async () => {
  // Saved once beforehand because the fingerprint is computed from the saved draft. It is then
  // added through open, which saves to the same id and relies on the earlier fields staying.
  const agreed = await draftStorage.saveDraft({
    id: 'd1',
    currentStep: 'completed',
    selectedPathway: 'referral',
    selectedProvider: 'a',
    selectedChannel: 'call',
    pathwayConsent: { pathway: 'referral' } as PathwayConsentCheckpoint,
  });
  const fields = { consentedReport: fingerprintReport(agreed) };
  const container = await open([listing('a'), listing('b')], fields, { editCompleted: true });
  const goOn = async () => {
    await press('Continue to review');
    await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ConsentGate'));
    // Going on may still be writing when the route changes. Without this wait the old draft could
    // be read, and the first check would pass for the wrong reason.
    await act(() => draftStorage.waitForPendingWrites());
    return isCoveredByConsent(await stored());
  };
  // Nothing was changed, so the consent still covers the report. After another provider and
  // channel are picked, the same steps have to give false.
  expect(await goOn()).toBe(true);
  await press('Change provider or channel');
  await press(/^Centre b, /);
  await press(/^Phone call, available/);
  expect(await goOn()).toBe(false);
});

test('before a provider is chosen, going on stores nothing', async () => {
  const container = await open([listing('a', { contactStatus: 'expired' }), listing('b')]);
  await press('Continue to review');
  await press(/^Centre b, /);
  // The first press had no provider, this one has a provider but no channel. Neither may leave the
  // screen or store the choice.
  await press('Continue to review');
  expect(container.getCurrentRoute()?.name).toBe('ReferralPicker');
  expect((await stored()).selectedProvider).toBeUndefined();
});

test('a way of contact that needs a connection is said to be out of reach without one', async () => {
  // Set before the screen opens, so the stored whatsapp channel is out of reach from the start
  // although the listing has it.
  phone.setNetwork({ isConnected: false });
  await open([listing('a')], { selectedProvider: 'a', selectedChannel: 'whatsapp' });
  await screen.findByText('Choose a listed contact method before consent.');
});

test('one partner’s form never lands on another provider', async () => {
  await offerPartners();
  await open([DORVA, listing('b')], {
    selectedProvider: 'ke-coast-dorva',
    partnerSharing: { partnerStableId: 'ke-coast-dorva', requested: true },
  });
  expect(await screen.findByRole('switch', { name: /^Also share with/, checked: true })).toBeTruthy();
  await press(/^Centre b, /);
  // The query form returns null for a missing element, where the find and get forms would fail.
  expect(screen.queryByRole('switch', { name: /^Also share with/ })).toBeNull();
  await press(/^Phone call, available/);
  await press('Continue to review');
  await waitFor(async () => expect((await stored()).selectedProvider).toBe('b'));
  // The draft began with sharing requested for the first partner. Saving the other provider has to
  // remove that record, not just hide its switch.
  expect((await stored()).partnerSharing).toBeUndefined();
});

// Both rows share pathway and step and differ only in the patterns. That one piece of report
// content decides where Back leads.
test.each<[string, Partial<ReportDraft>, string]>([
  ['who only looks at the listings has no report, and goes back to where one can begin', {}, 'ReportHome'],
  ['who came from a report goes back to it', { patterns: ['stalking'] }, 'ConsentGate'],
])('%s', async (_, told, route) => {
  const container = await open([listing('a')], { selectedPathway: 'referral', currentStep: 'ReferralPicker', ...told });
  await press('Back');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe(route));
});

test('a number to call back is checked before anything is stored', async () => {
  await offerPartners();
  await open([DORVA]);
  await press(/^Dorva, /);
  await flip(/^Also share with/);
  await flip(/call me back/);
  await fireEvent.changeText(await screen.findByLabelText(/number/i), '12');
  await press('Continue to review');
  expect(await screen.findAllByText('Enter a Kenyan mobile number, for example 0712 345 678.')).not.toHaveLength(0);
  // The short number "12" stops the save as a whole, so the provider is not stored either.
  expect((await stored()).selectedProvider).toBeUndefined();
  // The typed number exists only on the screen so far, so leaving has to ask first. Staying keeps
  // the form, and the corrected number then goes through.
  await press('Back');
  await screen.findByText('What you typed has not been saved yet.');
  await press('Stay');
  await fireEvent.changeText(screen.getByLabelText(/number/i), '0712 345 678');
  await press('Continue to review');
  await screen.findByText('Dorva saved for review.');
});

test('those who can take the report come first, and the others say whom to call', async () => {
  await open([
    listing('a', { contactStatus: 'pending' }),
    listing('b'),
    listing('c', { contactStatus: 'expired' }),
    listing('d'),
  ]);
  // Character 7 of a label such as "Centre a, GBV center" is the letter of the id, as "Centre "
  // takes up places 0 to 6.
  const names = screen.getAllByRole('button', { name: /^Centre/ }).map(({ props }) => props.accessibilityLabel[7]);
  // The verified b and d come first, then a and c. Within each group the order of the catalog is
  // kept.
  expect(names.join('')).toBe('bdac');
  await press(/^Centre a, /);
  await screen.findByText('Centre a. To talk to somebody now, call 1195. It is free.');
});

test('nobody says that a partner takes no reports before the server has said so', async () => {
  await clearRuntimeConfigOverride();
  const asked = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  // The failure is swallowed on purpose: the test needs the state after a question to the server
  // that got no answer.
  await refreshRemoteRuntimeConfig().catch(() => {});
  await open([DORVA, listing('a', { contactStatus: 'pending' })]);
  const notYet = "Can't receive reports through KoraLune yet";
  // Both listings are pending, yet only Dorva may turn out to be a partner. The other one gets its
  // final wording at once, while Dorva's depends on the server.
  await screen.findByRole('button', { name: `Centre a, GBV center. ${notYet}` });
  await press('Dorva, GBV center. Connect first. Then you see if it can get your report.');
  await screen.findByText('Dorva. To talk to somebody now, call 1195. It is free.');
  expect(screen.getAllByText('Connect first. Then you see if it can get your report.')).toHaveLength(2);
  // Now the server answers, but without partnerRouting. Only then may Dorva get the same wording
  // as the other listing.
  asked.mockImplementation(async () => Response.json({ features: { caseSubmission: true } }));
  await act(() => refreshRemoteRuntimeConfig());
  await screen.findByRole('button', { name: `Dorva, GBV center. ${notYet}` });
});

test('"Open now" is offered where a listing is known to be open, and can always be switched off', async () => {
  await open([listing('a')]);
  await press('Open now');
  // The new answer reuses the mocked catalog and swaps the items for one that is closed, so the
  // active filter matches nothing after the refresh.
  jest.mocked(catalog.refreshProviders).mockResolvedValue({
    ...(await catalog.getProvidersWithInfo()),
    items: [listing('b', { isOpen: false })],
    updated: true,
  });
  await press('Refresh');
  await screen.findByText('No provider matches');
  // The chip is still there although nothing is open, because its filter is on. Once switched off
  // it disappears, which the last check confirms.
  await press('Open now');
  await screen.findByRole('button', { name: /^Centre b, / });
  expect(screen.queryByRole('button', { name: 'Open now' })).toBeNull();
});

test('choosing a partner says what is needed, and takes the details along when they are wanted', async () => {
  await offerPartners();
  const container = await open([DORVA]);
  await press(/^Dorva, /);
  expect(screen.getByText('Share with DORVA')).toBeTruthy();
  expect(screen.queryByText(/optional\)$/)).toBeNull();
  expect(screen.getByText('Provider selected')).toBeTruthy();
  expect(screen.getByText('Calls and messages stay off until this listing is checked.')).toBeTruthy();
  await flip(/^Also share with/);
  // With sharing requested, the general switch for the brief is gone from the card and the
  // partner's form asks instead. Its answer has to arrive both in the draft and in the frozen
  // selection.
  await flip(/^Include support details/);
  await press('Continue to review');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ConsentGate'));
  await screen.findByText('Dorva saved for review; no contact action was enabled.');
  expect(await stored()).toMatchObject({
    includeBrief: true,
    referralSelection: { includeBrief: true },
    partnerSharing: { requested: true },
  });
});

test('sharing that is switched off counts at once', async () => {
  await offerPartners();
  await open([DORVA], {
    selectedProvider: 'ke-coast-dorva',
    partnerSharing: { partnerStableId: 'ke-coast-dorva', requested: true },
  });
  await flip(/^Also share with/);
  // Nobody pressed "Continue to review" here. The withdrawal has to reach storage by itself, and
  // the wait allows for that write.
  await waitFor(async () => expect((await stored()).partnerSharing?.requested).toBe(false));
});

test('a list that could not be read comes by itself', async () => {
  await draftStorage.saveDraft({ id: 'd1' });
  // This test does not use open, whose spy would answer the first read. Here the first read fails
  // and later ones succeed, as a value set for one call is used up before the general one.
  const read = jest.spyOn(catalog, 'getProvidersWithInfo').mockRejectedValueOnce(new Error('busy'));
  read.mockResolvedValue({ items: [listing('a')], source: 'seed', lastUpdated: null, providerPack: null } as never);
  await renderReport('ReferralPicker', { draftId: 'd1' });
  await screen.findAllByText('Provider list unavailable.');
  // The longer timeout leaves room for the screen to read again on its own; the test presses
  // nothing.
  await screen.findByRole('button', { name: /^Centre a, / }, { timeout: 5000 });
  expect(screen.queryByText('Provider list unavailable.')).toBeNull();
});

test('where nobody can be chosen, a number still helps', async () => {
  await open([listing('a', { contactStatus: 'pending' })]);
  // The screen may wait some seconds for an answer about partners before it offers this help, so
  // the usual timeout would be too short.
  await screen.findByText('You can still get help now', {}, { timeout: 12_000 });
  // Opening the dialler fails once. The app then has to show the number as text, so that it can
  // still be dialled by hand.
  phone.fail('links.open', new Error('no dialler'), { times: 1 });
  await press('Call the GBV helpline 1195');
  await screen.findByText('Dial 1195 from your phone app.');
  await press('Save privately');
  await screen.findByText('Nothing was sent.');
  expect(await stored()).toMatchObject({ selectedPathway: 'referral', includeBrief: false });
});

test.each([true, false])(
  'after the referral, the other app gets the channel’s own number and nothing else, online: %s',
  async (isOnline) => {
    phone.setNetwork({ isConnected: isOnline });
    // The selection carries no phone number, so the one in the link has to come from the listing's
    // whatsapp channel.
    const selection = { providerId: 'a', providerName: 'Centre a', selectedChannel: 'whatsapp', includeBrief: true };
    await open(
      [listing('a')],
      { referralSelection: selection as ReportDraft['referralSelection'], currentStep: 'completed' },
      { editCompleted: true, contactReady: true },
    );
    await press('Open WhatsApp message');
    await press('Open');
    // The leading 0 of 0722 000 111 gives way to the country code 254, which makes 254722000111.
    // Comparing the whole list of calls also proves that there was one opening and that no message
    // text went along.
    await waitFor(() => expect(phone.calls('links.open')).toEqual([['https://wa.me/254722000111']]));
  },
);

test('nobody calls who taps "Continue to review" just as the wait for an answer ends', async () => {
  await clearRuntimeConfigOverride();
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  await refreshRemoteRuntimeConfig().catch(() => {});
  // Rendered on its own, so its output can be read apart from the screen: null means that it shows
  // nothing.
  const shield = await render(<SecondTapShield />);
  phone.setNetwork({ isConnected: false });
  await open([listing('a', { contactStatus: 'pending' })]);
  await screen.findByRole('button', { name: 'Call 1195' });
  await waitFor(() => expect(shield.toJSON()).toBeNull());
  // Installed only after the steps above, which wait in real time. The functions left out keep
  // running for real, so promises and storage can still finish while the clock stands still.
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask', 'performance'] });
  // Coming back online starts the wait anew. It has to happen under the fake clock, or advancing
  // that clock would not move the wait.
  await act(async () => phone.setNetwork({ isConnected: true }));
  // The two steps add up to 8100 ms. At 7900 the old button is still there but disabled, and 200
  // ms later the call has taken its place, so the wait ends in between.
  await act(() => jest.advanceTimersByTimeAsync(7900));
  expect(screen.getByRole('button', { name: 'Continue to review' })).toBeDisabled();
  expect(shield.toJSON()).toBeNull();
  await act(() => jest.advanceTimersByTimeAsync(200));
  expect(screen.getByRole('button', { name: 'Call 1195' })).toBeEnabled();
  // The shield has to be up at the moment the call button appears, so that a tap meant for the old
  // button does not dial.
  expect(shield.toJSON()).not.toBeNull();
});

// Stays the last one: from here on the app's first question to the server is over.
test('once the server was asked in vain, the call is there at once, while nobody says yet that reports go nowhere', async () => {
  await clearRuntimeConfigOverride();
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  const shield = await render(<SecondTapShield />);
  await open([listing('a', { contactStatus: 'pending' })]);
  expect(screen.getByRole('button', { name: 'Continue to review' })).toBeDisabled();
  // A shield raised by the opening itself has to be gone first, or the check after hydrating would
  // prove nothing.
  await waitFor(() => expect(shield.toJSON()).toBeNull());
  // The question to the server ends here without an answer. The call is offered right away,
  // although the title still says that checking goes on.
  await act(() => hydrateRuntimeConfig());
  expect(screen.getByRole('button', { name: 'Call 1195' })).toBeEnabled();
  expect(shield.toJSON()).not.toBeNull();
  expect(screen.getByText('Checking…')).toBeTruthy();
  await waitFor(() => expect(shield.toJSON()).toBeNull());

  // Whoever calls just as the words above the button change gets through.
  await act(async () => phone.setNetwork({ isConnected: false }));
  await screen.findByText('You can still get help now');
  // Only the words changed and the button was already the call, so no shield may come up and
  // swallow a tap.
  expect(shield.toJSON()).toBeNull();
  await act(async () => phone.setNetwork({ isConnected: true }));

  // A promise that the test settles itself holds the refresh open, so the disabled button in
  // between can be checked.
  const refreshed = Promise.withResolvers<never>();
  jest.mocked(catalog.refreshProviders).mockReturnValue(refreshed.promise);
  await press('Refresh');
  expect(screen.getByRole('button', { name: 'Continue to review' })).toBeDisabled();
  // A failed refresh has to bring the call back as well. The button changes its meaning again, so
  // the shield is expected once more.
  await act(async () => refreshed.reject(new Error('no data')));
  expect(screen.getByRole('button', { name: 'Call 1195' })).toBeEnabled();
  expect(shield.toJSON()).not.toBeNull();
});
