import { act, render, renderHook, waitFor } from '@testing-library/react-native';
import { pretendLinks } from 'tests/phone/links';
import { runAppReset } from '~/core/appReset';
import { LanguageProvider } from '~/i18n/LanguageProvider';
import { AuthProvider, useAuth } from './AuthProvider';
import { clearHeldAuthLink, heldAuthLinkKind } from './authLinks';

const TOKEN = 'abcdefgh-_123456';

test('a link from a mail is held, from the start and while the app runs, until a reset', async () => {
  clearHeldAuthLink();
  pretendLinks.startWith(`koralune://auth/verify#t=${TOKEN}`);
  await render(
    <LanguageProvider>
      <AuthProvider
        resetOfflineData={async () => {}}
        hasChatWords={async () => false}
        countSentCases={async () => 0}
        deleteLocalReports={async () => ({ failures: [] })}
        holdSending={() => () => {}}
        sendWithdrawals={async () => 0}
      >
        {null}
      </AuthProvider>
    </LanguageProvider>,
  );
  await waitFor(() => expect(heldAuthLinkKind()).toBe('verify'));
  pretendLinks.arrive('koralune://home');
  pretendLinks.arrive(`koralune://auth/reset#t=${TOKEN}`);
  expect(heldAuthLinkKind()).toBe('reset');
  await act(() => runAppReset('user-switch'));
  expect(heldAuthLinkKind()).toBeNull();
});

test('outside the provider it fails at once', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await expect(renderHook(useAuth)).rejects.toThrow('useAuth must be used within an AuthProvider');
});
