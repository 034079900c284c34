import { act, render, renderHook, waitFor } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { pretendLinks } from 'tests/phone/links';
import { runAppReset } from '~/core/appReset';
import { LanguageProvider } from '~/i18n/LanguageProvider';
import { AuthProvider, useAuth } from './AuthProvider';
import { clearHeldAuthLink, heldAuthLinkKind } from './authLinks';

const TOKEN = 'abcdefgh-_123456';

function Providers({ children }: { children?: ReactNode }) {
  return (
    <LanguageProvider>
      <AuthProvider
        resetOfflineData={async () => {}}
        hasChatWords={async () => false}
        countSentCases={async () => 0}
        deleteLocalReports={async () => ({ failures: [] })}
        holdSending={() => () => {}}
        sendWithdrawals={async () => 0}
      >
        {children}
      </AuthProvider>
    </LanguageProvider>
  );
}

test('a link from a mail is held, from the start and while the app runs, until a reset', async () => {
  // What is held lives outside React and outlasts a render, so the test starts by emptying it.
  clearHeldAuthLink();
  pretendLinks.startWith(`koralune://auth/verify#t=${TOKEN}`);
  await render(<Providers />);
  // The link that opened the app is read through a promise, hence the wait. Later links reach the
  // listener directly and are checked without one. The one to home leads to nothing held being
  // expected in between.
  await waitFor(() => expect(heldAuthLinkKind()).toBe('verify'));
  pretendLinks.arrive('koralune://home');
  pretendLinks.arrive(`koralune://auth/reset#t=${TOKEN}`);
  expect(heldAuthLinkKind()).toBe('reset');
  await act(() => runAppReset('user-switch'));
  expect(heldAuthLinkKind()).toBeNull();
});

test('whoever signs out while they connect, or comes next, can start again at once', async () => {
  // This answer never comes, so the connection stays under way until the sign-out.
  jest.spyOn(globalThis, 'fetch').mockImplementation(() => new Promise(() => {}));
  const { result } = await renderHook(useAuth, { wrapper: Providers });
  await waitFor(() => expect(result.current.isHydrated).toBe(true));
  await act(() => result.current.startLocalGuestOnly());
  // Not awaited, because the promise can't settle while fetch hangs.
  await act(async () => void result.current.connectWithoutAccount().catch(() => {}));
  await waitFor(() => expect(result.current.isConnecting).toBe(true));
  await act(() => result.current.signOut());
  expect(result.current).toMatchObject({ isLocalGuest: false, isConnecting: false });
});

test('outside the provider it fails at once', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await expect(renderHook(useAuth)).rejects.toThrow('useAuth must be used within an AuthProvider');
});
