/*
 * Checks that a consent withdrawal which failed while offline reaches the server later without a
 * new request from the person. A consent is created at the test server and recorded on the phone,
 * then withdrawn with the network down, which must fail. After that the hook is mounted under
 * OnlineProvider and the signal comes back.
 */
import { act, render, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { standInForTests } from 'tests/server/inJest';
import { noteFirstScreen } from '~/core/startupTiming';
import { recordServerConsent } from '~/features/consents/consentLedger';
import { withdrawConsentFromPrivacySettings } from '~/features/consents/partnerConsents';
import { createServerConsent } from '~/features/consents/serverConsents';
import { authClient } from '~/features/session/authClient';
import { requireOwnedApiToken } from '~/features/session/ownedApiToken';
import { OnlineProvider } from './OnlineProvider';
import { useWaitingWithdrawals } from './useWaitingWithdrawals';

const server = standInForTests();
const VERSION = 'partner-follow-up.omvera.v1';

function Waiting() {
  useWaitingWithdrawals('somebody');
  return null;
}

test('a sharing that was stopped without a signal ends when the signal is back', async () => {
  restart();
  await authClient.signInAnonymously();
  await requireOwnedApiToken();
  const purpose = 'partner_follow_up';
  const held = await createServerConsent(purpose, VERSION);
  await recordServerConsent({ ...held, purpose, version: VERSION });
  phone.setNetwork({ isConnected: false });
  server.current.disturb({ path: '/api', drop: true });
  await expect(withdrawConsentFromPrivacySettings(held.id)).rejects.toThrow();

  await render(
    <OnlineProvider>
      <Waiting />
    </OnlineProvider>,
  );
  // The hook begins through startAfterFirstScreen, so the test has to report the first screen
  // itself.
  noteFirstScreen();
  // The server must answer before the signal returns: the hook's next timed attempt comes after
  // two minutes, far beyond the 5 seconds waited below.
  server.current.calm();
  await act(async () => phone.setNetwork({ isConnected: true }));
  await waitFor(() => expect(server.current.consents.map(({ status }) => status)).toEqual(['withdrawn']), {
    timeout: 5000,
  });
});
