/*
 * Checks how the app follows the network and when waiting reports are sent. Two small components
 * print what useOnline gives, so the tests read the state from the screen. The server's answers
 * are replaced through fetch, and the clock is moved to make an earlier answer too old. The queue
 * and the runtime config live outside the components and outlast a single render, so some tests
 * reset them.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import {
  clearRuntimeConfigOverride,
  hydrateRuntimeConfig,
  refreshRemoteRuntimeConfig,
} from '~/core/config/runtimeConfig';
import { useOnline } from '~/core/onlineStatus';
import { noteFirstScreen } from '~/core/startupTiming';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { isCaseSubmissionEnabled } from '~/features/cases/caseSubmission';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { AppText } from '~/ui/text/AppText';
import { OnlineProvider } from './OnlineProvider';

/**
 * The same text shows the state and, when pressed, asks for sending at once.
 */
const Sending = () => {
  const { queueSize, syncStatus, syncNow } = useOnline();
  return <AppText onPress={() => void syncNow()}>{`${queueSize} waiting, ${syncStatus}`}</AppText>;
};
const Status = () => <AppText>{useOnline().isOnline ? 'online' : 'offline'}</AppText>;

test('the app follows what the phone tells, and does not ask again: just after a loss the answer may be the old one', async () => {
  // Set before the first render, so that the provider starts out offline.
  phone.setNetwork({ isConnected: false });
  await render(
    <OnlineProvider>
      <Status />
    </OnlineProvider>,
  );
  await screen.findByText('offline');
  // After act the change must already be on the screen, which is why the next line doesn't wait
  // for it.
  await act(async () => phone.setNetwork({ isConnected: true }));
  screen.getByText('online');
  await act(async () => phone.setNetwork({ isConnected: false }));
  screen.getByText('offline');
  // The single question is the one at the start. Both later changes arrived as events.
  expect(phone.calls('network.state')).toHaveLength(1);
});

test('with the network comes the question whether reports may be sent, so that those that wait go at once', async () => {
  const asked = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => Response.json({ features: { caseSubmission: true } }));
  // Gives the app a first answer, which can then grow old.
  await hydrateRuntimeConfig();
  await render(
    <OnlineProvider>
      <Status />
    </OnlineProvider>,
  );
  await act(async () => phone.setNetwork({ isConnected: false }));
  // The last answer grows too old meanwhile.
  const before = Date.now();
  // The clock stands still one hour ahead.
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => before + 3_600_000);
  // Forgets the earlier requests but keeps the prepared answer, so the count at the end covers
  // only what follows.
  asked.mockClear();
  const mayGo: boolean[] = [];
  // Notes whether sending was allowed at the moment it was tried. Attempts before the server's
  // answer may note false; what counts is that one comes after the yes.
  jest.spyOn(offlineSyncManager, 'sendWaiting').mockImplementation(() => {
    mayGo.push(isCaseSubmissionEnabled());
  });
  await act(async () => phone.setNetwork({ isConnected: true }));
  await waitFor(() => expect(mayGo).toContain(true));
  expect(asked).toHaveBeenCalledTimes(1);
  clock.mockRestore();
  asked.mockRestore();
});

// Each row holds the end of the test's name, the server's answer and the text expected afterwards.
test.each<[string, () => Response, string]>([
  ['waits on without an answer', () => new Response('', { status: 503 }), '1 waiting, error'],
  ['goes if it may', () => Response.json({ features: { caseSubmission: true } }), '0 waiting, success'],
])('whoever has a report sent now makes the app ask first whether that may be: it %s', async (_what, answer, end) => {
  // The last answer has grown old.
  const later = Date.now() + 24 * 3_600_000;
  const clock = jest.spyOn(Date, 'now').mockReturnValue(later);
  // Holds the answer back until the test calls it. Without this pause the syncing state could pass
  // before anything had looked for it.
  let give = () => {};
  const asked = jest.spyOn(globalThis, 'fetch').mockImplementation(
    () =>
      new Promise((resolve) => {
        give = () => resolve(answer());
      }),
  );
  await render(
    <OnlineProvider>
      <Sending />
    </OnlineProvider>,
  );
  // An entry of an unknown type counts as sent without a request.
  await act(() => offlineSyncManager.addToSyncQueue({ id: 'a', type: 'old', data: {}, maxRetries: 3 }));
  await fireEvent.press(screen.getByText('1 waiting, idle'));
  await screen.findByText('1 waiting, syncing');
  await act(async () => give());
  await screen.findByText(end);
  // After the 503 the entry is still waiting, and the reset keeps it from reaching the next test.
  await act(() => offlineSyncManager.reset());
  clock.mockRestore();
  asked.mockRestore();
});

test('a report that waits for its person’s decision is no trouble with the connection', async () => {
  const asked = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => Response.json({ features: { caseSubmission: true } }));
  await refreshRemoteRuntimeConfig();
  const held = { type: 'submit', maxRetries: 3, retryCount: 0, timestamp: 0 };
  // The entries differ in why they are held: a needs its person's confirmation, b has used up its
  // tries. Together they must show one waiting and an error, because only b counts. With a alone,
  // nothing waits and the status is idle.
  const queue = [
    { ...held, id: 'a', data: { draftId: 'a', pathway: 'escalate' }, blockedReason: 'needs_confirmation' },
    { ...held, id: 'b', data: { draftId: 'b', pathway: 'escalate' }, blockedReason: 'max_retries' },
  ];
  // Goes through the storage, so that the entries are blocked from the start and no failed
  // attempts have to be played first.
  const hold = async (items: object[]) => {
    await encryptedKeyValueStore.setItem('@sync_queue', JSON.stringify(items));
    await offlineSyncManager.rehydrateFromStorage();
    await offlineSyncManager.startSync();
  };
  await render(
    <OnlineProvider>
      <Sending />
    </OnlineProvider>,
  );
  // In the running app this call comes from the navigator's onReady; here the test makes it
  // itself.
  noteFirstScreen();
  await act(() => hold(queue));
  await screen.findByText('1 waiting, error');
  // Leaves only the entry that needs a confirmation.
  await act(() => hold(queue.slice(0, 1)));
  await screen.findByText('0 waiting, idle');
  asked.mockRestore();
});

test('what waits because the server could not be asked goes as soon as it says yes, also without a new signal', async () => {
  // Takes back replacements from earlier tests. If sendWaiting were still the one that only takes
  // notes, nothing would leave the queue here.
  jest.restoreAllMocks();
  const asked = jest.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('', { status: 503 }));
  // First the stored answer goes, then the new request gets a 503, so no earlier yes can let the
  // entry through.
  await clearRuntimeConfigOverride();
  await refreshRemoteRuntimeConfig().catch(() => {});
  await render(
    <OnlineProvider>
      <Sending />
    </OnlineProvider>,
  );
  noteFirstScreen();
  await act(() => offlineSyncManager.addToSyncQueue({ id: 'a', type: 'old', data: {}, maxRetries: 3 }));
  await screen.findByText('1 waiting, idle');
  asked.mockImplementation(async () => Response.json({ features: { caseSubmission: true } }));
  // The phone's network isn't touched in this test, so the refreshed answer alone has to set the
  // sending off.
  await act(() => refreshRemoteRuntimeConfig());
  await screen.findByText('0 waiting, success');
  asked.mockRestore();
});
