import { act, render, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { hydrateRuntimeConfig } from '~/core/config/runtimeConfig';
import { useOnline } from '~/core/onlineStatus';
import { isCaseSubmissionEnabled } from '~/features/cases/caseSubmission';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { AppText } from '~/ui/text/AppText';
import { OnlineProvider } from './OnlineProvider';

const Status = () => <AppText>{useOnline().isOnline ? 'online' : 'offline'}</AppText>;

test('the app follows what the phone tells, and does not ask again: just after a loss the answer may be the old one', async () => {
  phone.setNetwork({ isConnected: false });
  await render(
    <OnlineProvider>
      <Status />
    </OnlineProvider>,
  );
  await screen.findByText('offline');
  await act(async () => phone.setNetwork({ isConnected: true }));
  screen.getByText('online');
  await act(async () => phone.setNetwork({ isConnected: false }));
  screen.getByText('offline');
  expect(phone.calls('network.state')).toHaveLength(1);
});

test('with the network comes the question whether reports may be sent, so that those that wait go at once', async () => {
  const asked = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => Response.json({ features: { caseSubmission: true } }));
  await hydrateRuntimeConfig();
  await render(
    <OnlineProvider>
      <Status />
    </OnlineProvider>,
  );
  await act(async () => phone.setNetwork({ isConnected: false }));
  // The last answer grows too old meanwhile.
  const before = Date.now();
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => before + 3_600_000);
  asked.mockClear();
  const mayGo: boolean[] = [];
  jest.spyOn(offlineSyncManager, 'sendWaiting').mockImplementation(() => {
    mayGo.push(isCaseSubmissionEnabled());
  });
  await act(async () => phone.setNetwork({ isConnected: true }));
  await waitFor(() => expect(mayGo).toContain(true));
  expect(asked).toHaveBeenCalledTimes(1);
  clock.mockRestore();
  asked.mockRestore();
});
