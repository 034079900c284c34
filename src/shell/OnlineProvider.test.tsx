import { act, render, screen } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { useOnline } from '~/core/onlineStatus';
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
