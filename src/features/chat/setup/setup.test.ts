/*
 * Checks the pure decisions of the chat's setup with tables of facts and expected results, without
 * rendering anything. Most tests start from a complete set of facts and change only what the case
 * is about. The setup state is tested together with the source choice it contains, so one row
 * covers both. The texts come from the real copy, so a change of wording there can fail the tests
 * of the modes and of the time left.
 */
import {
  type AssistantSetupFacts,
  deriveAssistantSetupState,
  deriveChatActionGate,
  resolveModelChooserRequest,
} from './assistantSetupState';
import { deriveAssistantSourceChoice } from './assistantSourceChoice';
import { deriveLegalAidChatMode, type LegalAidChatFacts } from './chatMode';
import { formatRemainingDownloadTime } from './formatRemainingDownloadTime';

/**
 * A first visit where everything is possible and nothing is chosen yet. Rows override single
 * facts, so a changed default here shifts the meaning of many of them.
 */
const fresh: AssistantSetupFacts = {
  localEnabled: true,
  localAppReady: true,
  localState: 'idle',
  localProgress: 0,
  localResumable: false,
  modelDownloaded: false,
  offerAvailable: true,
  hasOwnedSession: true,
  isLocalGuest: false,
  isOnline: true,
  sessionLocalOnly: true,
  consentedToOffer: false,
  preference: 'phone',
  offerReason: 'enabled',
  hasAnyOnlineConsent: false,
  hasSavedConversations: false,
  setupChoice: null,
  enteredChat: false,
};
const noOffer = { offerAvailable: false, offerReason: 'flag_off' } as const;
/**
 * The two consents go together here; the row with the stale server sets only the second, as
 * consent to the present offer is a fact of its own.
 */
const agreed = { consentedToOffer: true, hasAnyOnlineConsent: true };

// After the name and the changed facts come the id of the setup state, the kind of badge, the
// local action and the online status. An empty action means that there is none.
test.each<[string, Partial<AssistantSetupFacts>, string, string, string, string]>([
  ['the first visit', {}, 'setup', 'choose', 'download', 'available'],
  ['a build without a usable model', { localAppReady: false }, 'setup', 'choose', '', 'available'],
  ['neither model nor offer', { localEnabled: false, ...noOffer }, 'setup', 'basic', '', 'unavailable'],
  [
    'a guest of this phone',
    { hasOwnedSession: false, isLocalGuest: true },
    'setup',
    'choose',
    'download',
    'needs_connection',
  ],
  ['nobody signed in', { hasOwnedSession: false }, 'setup', 'choose', 'download', 'needs_account'],
  ['no connection', { isOnline: false }, 'setup', 'choose', 'download', 'offline'],
  ['a conversation of the server', { sessionLocalOnly: false }, 'setup', 'choose', 'download', 'unavailable'],
  [
    'a download',
    { localState: 'downloading', localProgress: 40.4 },
    'downloading',
    'downloading',
    'pause',
    'available',
  ],
  ['a paused download', { localResumable: true, localProgress: 12 }, 'downloading', 'paused', 'resume', 'available'],
  ['a failed download', { localState: 'error' }, 'setup', 'choose', 'retry', 'available'],
  [
    'a model that did not start',
    { localState: 'error', modelDownloaded: true },
    'ready-loading',
    'local-error',
    'load',
    'available',
  ],
  [
    'a saved model',
    { localState: 'downloaded', modelDownloaded: true },
    'ready-loading',
    'preparing',
    'load',
    'available',
  ],
  ['a ready model', { localState: 'ready', modelDownloaded: true }, 'ready-local', 'phone', '', 'available'],
  ['online when the phone can not', { ...agreed, preference: 'auto' }, 'ready-online', 'online', 'download', 'active'],
  [
    'online beside a ready model',
    { ...agreed, preference: 'auto', localState: 'ready', modelDownloaded: true },
    'ready-auto',
    'phone',
    '',
    'standby',
  ],
  [
    'always online',
    { ...agreed, preference: 'online', localState: 'ready', modelDownloaded: true },
    'ready-online',
    'online',
    '',
    'active',
  ],
  [
    'a server not heard of for a while',
    { hasAnyOnlineConsent: true, preference: 'online', offerAvailable: false, offerReason: 'config_stale' },
    'ready-online',
    'choose',
    'download',
    'unavailable',
  ],
  [
    'an online choice that no longer holds',
    { localEnabled: false, ...noOffer, setupChoice: 'online' },
    'ready-basic',
    'basic',
    '',
    'unavailable',
  ],
  ['basic answers', { setupChoice: 'basic' }, 'ready-basic', 'basic', 'download', 'available'],
])('%s', (_name, facts, id, badge, action, online) => {
  const state = deriveAssistantSetupState({ ...fresh, ...facts });
  const { choice, actions } = state;
  expect([state.id, choice.badge.kind, actions.local ?? '', choice.online.status]).toEqual([id, badge, action, online]);
  // Ties the names to the behaviour: an id beginning with 'ready' allows chatting, even
  // 'ready-loading' and 'ready-basic', and the others don't.
  expect(state.canChat).toBe(id.startsWith('ready'));
});

test('what can be done about each source', () => {
  const actionsFor = (facts: Partial<AssistantSetupFacts>) => {
    const { actions, basicIsPrimary } = deriveAssistantSetupState({ ...fresh, ...facts });
    // Keeps only what is exactly true, which drops the local action because it is a string. The
    // names come in the order of the object's keys, so reordering those fails the lists below.
    const offered = Object.entries({ ...actions, basicIsPrimary }).filter(([, value]) => value === true);
    return offered.map(([name]) => name);
  };
  expect(actionsFor({})).toEqual(['useOnline', 'useBasic']);
  // The download has begun at 0 percent: the state alone is enough to offer cancelling.
  expect(actionsFor({ localState: 'downloading' })).toEqual(['cancelDownload', 'useOnlineMeanwhile', 'useBasic']);
  expect(actionsFor({ localEnabled: false, ...noOffer })).toEqual(['useBasic', 'basicIsPrimary']);
  // 'as const' keeps the literal values; as plain strings the state and the preference wouldn't
  // fit the facts.
  const ready = { ...agreed, localState: 'ready', modelDownloaded: true, preference: 'auto' } as const;
  expect(actionsFor(ready)).toEqual(['usePhone', 'alwaysOnline', 'stopOnline']);
  // With the preference 'phone' the consent still stands, so it can be withdrawn although online
  // is just 'available'.
  expect(actionsFor({ ...ready, preference: 'phone' })).toEqual(['useOnline', 'stopOnline']);
  const percentOf = (localProgress: number) => deriveAssistantSourceChoice({ ...fresh, localProgress }).local.percent;
  // The state is 'idle', so the 100 comes from the upper limit and not from the fixed 100 of a
  // ready model.
  expect([101.6, -3, Number.NaN].map(percentOf)).toEqual([100, 0, 0]);
});

test('the gate and the chooser', () => {
  // Someone reads a saved conversation and has no source of replies: the setup screen stays away,
  // but nothing can be sent.
  const reading = { canChat: false, hasSession: true, busy: false, viewingSavedWithoutSource: true };
  expect(deriveChatActionGate(reading)).toMatchObject({ showSetupScreen: false, readOnly: true, canSend: false });
  // toMatchObject compares just the named fields, so the gate may gain others without failing
  // here.
  expect(deriveChatActionGate({ ...reading, canChat: true, busy: true })).toMatchObject({
    canSend: false,
    showRetryButton: true,
    canEdit: false,
  });
  // Request 5 is new because 4 was the last one handled. Each case below changes one or two facts
  // of it.
  const asked = { request: 5, handledRequest: 4, loaded: true, canChat: true };
  expect(resolveModelChooserRequest(asked)).toBe('sheet');
  expect(resolveModelChooserRequest({ ...asked, canChat: false })).toBe('setup');
  expect(resolveModelChooserRequest({ ...asked, loaded: false })).toBe('wait');
  // Not loaded as well, yet 'none' and not 'wait': a request that is already handled is settled
  // before loading matters.
  expect(resolveModelChooserRequest({ ...asked, handledRequest: 5, loaded: false })).toBe('none');
});

// Each row gives the id of the mode, the value of the delivery row and the changed facts. The
// empty one shows the base: online, on this phone only, with an idle model. The count of 1.9 must
// read as 1 message, and an error at 3 percent must count as resumable.
test.each<[string, string, Partial<LegalAidChatFacts>]>([
  ['chat-unavailable', 'Not available', { hasSession: false }],
  ['offline-queued', '1 message queued', { isOnline: false, sessionLocalOnly: false, queuedMessageCount: 1.9 }],
  ['online-assistant', 'Local phone save', { onlineAssistantActive: true }],
  ['local-assistant', 'Local phone save', { localAssistantState: 'ready' }],
  ['local-assistant-preparing', 'Local phone save', { localAssistantState: 'configuring' }],
  ['local-assistant-setup', 'Local phone save', { localAssistantState: 'error', localAssistantProgress: 3 }],
  ['local-assistant-downloaded', 'Local phone save', { localAssistantState: 'downloaded' }],
  ['stored-history', 'Online history save', { sessionLocalOnly: false, hasStoredHistory: true }],
  ['local-assistant-setup', 'Local phone save', {}],
  ['local-guidance-unavailable', 'Local phone save', { localAssistantEnabled: false }],
])('the chat in the mode "%s" tells: %s', (id, delivery, facts) => {
  const mode = deriveLegalAidChatMode({
    isOnline: true,
    hasSession: true,
    sessionLocalOnly: true,
    hasStoredHistory: false,
    localAssistantEnabled: true,
    localAssistantState: 'idle',
    providerReferralAvailable: false,
    onlineAssistantActive: false,
    chatWentOnline: false,
    ...facts,
  });
  // Index 2 is the delivery row, after assistant and history, so a new order of the rows fails
  // here.
  expect([mode.id, mode.rows[2]?.value]).toEqual([id, delivery]);
});

test('the time left', () => {
  // The values sit on both sides of each limit: 89 seconds round to 1 minute and 90 to 2, 3569
  // stay at 59 minutes and 3570 become an hour. The first four have no usable time and give
  // undefined.
  const texts = [0, -1, Number.NaN, Infinity, 59, 89, 90, 3569, 3570, 5400].map(formatRemainingDownloadTime);
  expect(texts).toEqual([
    ...Array(4).fill(undefined),
    'less than 1 min left',
    '1 min left',
    '2 min left',
    '59 min left',
    '1 hr left',
    '1 hr 30 min left',
  ]);
});
