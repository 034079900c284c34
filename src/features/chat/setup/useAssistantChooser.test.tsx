import { act, render, screen } from '@testing-library/react-native';
import { pauseLocalAssistantPreparation } from '~/features/localAi/assistant/preparation';
import { getChatLegalAidCopy } from '~/i18n/chatCopy';
import { getOnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import { ToastProvider } from '~/ui/states/Toast';
import { type AssistantChooserActions, useAssistantChooser } from './useAssistantChooser';

jest.mock('~/features/session/AuthProvider', () => ({ useAuth: () => ({ isLocalGuest: true }) }));
jest.mock('~/features/localAi/assistant/preparation', () => ({ pauseLocalAssistantPreparation: jest.fn() }));

type Options = Parameters<typeof useAssistantChooser>[0];
let chooser: AssistantChooserActions;

function Chooser({ state }: { state: string }) {
  chooser = useAssistantChooser({
    model: { status: { state } },
    settings: { preference: 'phone', setupChoice: 'local', refresh: async () => {} },
    copy: getChatLegalAidCopy(),
    onlineCopy: getOnlineAssistantCopy(),
  } as unknown as Options);
  return null;
}
const withModel = (state: string) => (
  <ToastProvider>
    <Chooser state={state} />
  </ToastProvider>
);

test('"Download paused" goes once the download goes on', async () => {
  jest.mocked(pauseLocalAssistantPreparation).mockResolvedValue(true);
  await render(withModel('downloading'));
  await act(async () => chooser.chooseLocalModel());
  await screen.findByText('Download paused');
  await screen.rerender(withModel('idle'));
  expect(screen.getByText('Download paused')).toBeOnTheScreen();
  await screen.rerender(withModel('downloading'));
  expect(screen.queryByText('Download paused')).toBeNull();
});
