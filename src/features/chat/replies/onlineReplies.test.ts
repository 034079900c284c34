import { phone } from 'tests/phone';
import { applyServerConfiguration, standInForTests } from 'tests/server/inJest';
import { __resetEncryptedKeyValueStoreForTests } from '~/core/storage/localDataKey';
import { withdrawOnlineAssistantConsent } from '~/features/consents/consentLedger';
import { authClient } from '~/features/session/authClient';
import { createOnlineAssistantChatSession } from '../online/onlineAssistantChatSession';
import { requestOnlineAssistantReply } from '../online/onlineAssistantClient';
import { getOnlineAssistantOffer } from '../online/onlineAssistantOffer';
import {
  type AssistantReplyPreference,
  chooseOnlineAssistantExplicitly,
  getAssistantReplyPreference,
  getAssistantSetupChoice,
  getStoredAssistantReplyPreference,
  grantOnlineAssistantConsent,
  resetOnlineAssistant,
  setAssistantSetupChoice,
  subscribeToOnlineAssistantSettings,
  withdrawOnlineAssistantReplies,
} from '../online/onlineAssistantSettings';
import { resolveAssistantReplyRoute } from './assistantReplyRoute';
import { type AssistantReplyOptions, requestAssistantReply } from './requestAssistantReply';

const server = standInForTests();
/**
 * The version "c1" must equal the one consented to in the setup below; with another one the
 * consent would not count for this offer.
 */
const offer = { features: { onlineAssistant: true }, onlineAssistantConsentVersion: 'c1' };
/**
 * Options are spread last, so a test that passes its own "online" replaces the whole context and
 * not just a part of it.
 */
const ask = (preference: AssistantReplyPreference, options: AssistantReplyOptions = {}, content = 'Where is help?') =>
  requestAssistantReply([{ role: 'user', content }], { online: { isOnline: true, preference }, ...options });

// The reset comes first, so that it can't undo anything set up after it.
beforeEach(async () => {
  __resetEncryptedKeyValueStoreForTests();
  // Empties the list in place, so whoever holds the same array sees it empty too.
  server.current.assistantDesk.asked.length = 0;
  // One test sets this to "cache", which would make the online answers of later tests fail.
  server.current.assistantDesk.source = 'online';
  await authClient.signInAnonymously();
  await applyServerConfiguration(server.current, offer);
  await grantOnlineAssistantConsent('c1', 'online');
});

// The last argument is the greatest age in milliseconds: 300,000 is 300 seconds, so 299 passes and
// 301 is stale. A time ahead of the phone's clock is accepted too, but only by about a minute: 59
// seconds pass, 61 don't.
test('the offer holds only while the server has made it a moment ago', () => {
  const now = Date.parse('2026-05-01T10:00:00Z');
  // "more" is spread last and can replace the source, the features or the version of a
  // configuration that is otherwise good.
  const reasonFor = (ageSeconds: number, more = {}) =>
    getOnlineAssistantOffer(
      {
        source: 'remote',
        appliedAt: new Date(now - ageSeconds * 1000).toISOString(),
        ...offer,
        ...more,
      },
      now,
      300_000,
    ).reason;
  expect([299, 301, -59, -61].map((age) => reasonFor(age))).toEqual([
    'enabled',
    'config_stale',
    'enabled',
    'config_stale',
  ]);
  // Freshness alone isn't enough: these three have an age of zero, and each fails for a reason of
  // its own.
  expect(reasonFor(0, { source: 'override' })).toBe('config_missing');
  expect(reasonFor(0, { features: {} })).toBe('flag_off');
  expect(reasonFor(0, { onlineAssistantConsentVersion: ' ' })).toBe('consent_version_missing');
});

// "online" falls back to the phone, and then to fixed replies, when consent is lacking. "auto"
// takes the phone's model first if it is ready. "phone" doesn't go online even with consent and no
// model.
test.each([
  ['online', true, true, 'online'],
  ['auto', true, false, 'online'],
  ['auto', true, true, 'local'],
  ['phone', true, false, 'fixed'],
  ['phone', true, true, 'local'],
  ['online', false, true, 'local'],
  ['online', false, false, 'fixed'],
] as const)(
  '"%s" with online allowed: %s and the model ready: %s is answered: %s',
  (preference, allowed, localReady, route) => {
    // The connection is up in all rows, so only preference, consent and model decide.
    const facts = { offer: { available: true, consentVersion: 'c1' }, isOnline: true, preference, localReady };
    // Lack of consent is played by consent to another version, which must count as none.
    expect(resolveAssistantReplyRoute({ ...facts, consentedVersion: allowed ? 'c1' : 'older' })).toBe(route);
  },
);

// Of five turns the first falls away, and the last reaches the server with 633 of its 651
// characters.
test('a question goes online with its last turns only, and is marked before it leaves', async () => {
  // Runs before the server has been asked anything. If this expectation threw, onlineSent would
  // stay false and the check of the reply below would fail as well.
  const onOnlineDispatch = jest.fn(() => expect(server.current.assistantDesk.asked).toEqual([]));
  const turns = ['a', 'b', 'c', 'd', 'x'.repeat(651)].map((content) => ({ role: 'user' as const, content }));
  const online = { isOnline: true, preference: 'online' as const };
  const reply = await requestAssistantReply(turns, { online, onOnlineDispatch });
  expect(reply).toMatchObject({ route: 'online', onlineSent: true, sources: ['Online reply'] });
  expect(onOnlineDispatch).toHaveBeenCalledTimes(1);
  const [sent] = server.current.assistantDesk.asked;
  expect(sent?.map(({ content }) => content.length)).toEqual([1, 1, 1, 633]);
});

// A code in the body outweighs the status: 500 with "rate_limited" is reported as such, while a
// bare 500 is "unavailable", like a dropped connection.
test.each([
  ['rate_limited', { status: 500, body: { code: 'rate_limited' } }],
  ['timeout', { status: 504 }],
  ['unauthorized', { status: 401 }],
  ['unavailable', { drop: true }],
  ['unavailable', { status: 500 }],
])('a failure of the kind "%s" ends in basic guidance', async (onlineFailure, disturbance) => {
  server.current.disturb({ path: '/api/assistant', ...disturbance });
  const reply = await ask('online');
  // onlineSent is true though no answer came, since the question is marked before the outcome is
  // known.
  expect(reply).toMatchObject({ route: 'fixed', onlineFailure, onlineSent: true });
  // The reason comes first, then a blank line and the guidance on the question. The group with
  // "\n" is needed because a dot doesn't match a line break.
  expect(reply.content).toMatch(/\n\n(.|\n)*1195/);
  // The question did leave the phone, so the claim that nobody received it must be gone from both
  // parts.
  expect(reply.content).not.toContain('No provider received');
  await expect(ask('online', { allowUnavailableFallback: false })).rejects.toMatchObject({ code: onlineFailure });
});

test('an answer of another source, and one that comes too late, count for nothing', async () => {
  server.current.assistantDesk.source = 'cache';
  expect(await ask('online')).toMatchObject({ onlineFailure: 'provider_error' });
  // The answer would take 300 ms and the request waits 50. It calls the client directly because
  // requestAssistantReply has no option for the time limit.
  server.current.disturb({ path: '/api/assistant', delay: 300 });
  const options = { consentVersion: 'c1', languageCode: 'en', timeoutMs: 50 };
  const late = requestOnlineAssistantReply([{ role: 'user', content: 'Hi' }], options);
  await expect(late).rejects.toMatchObject({ code: 'timeout' });
});

test('nothing goes online without an account, or for a preference that keeps replies on the phone', async () => {
  // A missing "route" shows that askOnline didn't run: it sets one on whatever it returns.
  expect(await ask('phone')).not.toHaveProperty('route');
  await authClient.signOut();
  expect(await ask('online')).not.toHaveProperty('route');
  expect(await requestAssistantReply([{ role: 'user', content: 'Hi' }])).toMatchObject({ sources: ['System notice'] });
  // Covers all three requests above, including the one without an online context.
  expect(server.current.assistantDesk.asked).toEqual([]);
});

test('stopping online replies ends one under way, and holds though neither record could be written', async () => {
  const heard: string[] = [];
  const stop = subscribeToOnlineAssistantSettings((preference) => heard.push(preference));
  server.current.disturb({ path: '/api/assistant', delay: 500 });
  const requests = createOnlineAssistantChatSession();
  const { signal } = requests.newController();
  // The promise settles once the request calls onOnlineDispatch, so the withdrawal below meets a
  // request that is really under way and not one still being prepared.
  let leave = () => {};
  const left = new Promise<void>((resolve) => {
    leave = resolve;
  });
  const reply = ask('online', { signal, onOnlineDispatch: leave });
  await left;
  // From here on writes fail, so the stop has to take effect without being saved.
  phone.fail('keyValueStore.set', new Error('full'));
  // Not awaited yet: the running reply must end with the stop, while the withdrawal itself reports
  // the failed write.
  const withdrawn = withdrawOnlineAssistantReplies();
  await expect(reply).rejects.toMatchObject({ name: 'OnlineAssistantStoppedError' });
  await expect(withdrawn).rejects.toThrow('full');
  phone.heal();
  server.current.calm();
  stop();
  expect(heard).toEqual(['phone']);
  // Nothing was stored, yet the preference now reads "phone", though the setup had made it
  // "online".
  expect(await getAssistantReplyPreference()).toBe('phone');
  // The preference is passed in as "online" here, so it is the withdrawn consent that must hold
  // the question back.
  expect(await ask('online')).not.toHaveProperty('route');
  requests.close();
  // After closing, a new controller comes already aborted, so a late request can't start.
  expect(requests.newController().signal.aborted).toBe(true);
});

test('online replies are switched on with a consent, asked for once', async () => {
  // The setup has granted consent already; without this the question would not need to be asked.
  await withdrawOnlineAssistantConsent();
  const agree = jest.fn(async () => true);
  const choose = (more = {}) =>
    chooseOnlineAssistantExplicitly({
      getOffer: async () => ({ available: true, consentVersion: 'c1', reason: 'enabled' }),
      hasOwnedApiSession: async () => true,
      ask: agree,
      mode: 'auto',
      ...more,
    });
  // A session check that fails counts as having no account, and doesn't throw.
  expect(await choose({ hasOwnedApiSession: () => Promise.reject(new Error()) })).toBe('needs_account');
  expect(await choose({ ask: async () => false })).toBe('declined');
  expect(await choose({ isClosed: () => true })).toBe('closed');
  expect([await choose(), await choose()]).toEqual(['granted', 'granted']);
  // Counts the four runs that share "agree"; the declined one brings a function of its own.
  expect(agree).toHaveBeenCalledTimes(2);
  expect(await getAssistantReplyPreference()).toBe('auto');
  expect(await getAssistantSetupChoice()).toBe('online');
});

test('whoever leaves takes consent and choices along', async () => {
  await setAssistantSetupChoice('online');
  await resetOnlineAssistant('privacy-delete');
  // Deleting data clears the setup choice but keeps the preference; only the sign-out below sets
  // it back to "phone".
  expect([await getAssistantSetupChoice(), await getStoredAssistantReplyPreference()]).toEqual([null, 'online']);
  await resetOnlineAssistant('sign-out');
  expect(await getStoredAssistantReplyPreference()).toBe('phone');
  // Written past the settings functions, to play a record of another format. Its mode says
  // "online" but must not be believed: the result is null, as if nothing had been chosen.
  phone.keyValues.set('@koralune_assistant_reply_preference_v1', '{"schema":"other","version":2,"mode":"online"}');
  expect(await getStoredAssistantReplyPreference()).toBeNull();
});
