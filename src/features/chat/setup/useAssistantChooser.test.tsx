/*
 * Runs the chooser hook inside a component that draws nothing and calls its actions from outside,
 * through a variable that is set again on each render. A rerender with another state or preference
 * plays the part of a change in the model or the settings. One test follows the toast of a paused
 * download, the other the choice of basic answers when the phone's store refuses a write.
 */
import { act, render, screen } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pauseLocalAssistantPreparation } from '~/features/localAi/assistant/preparation';
import { getChatLegalAidCopy } from '~/i18n/chatCopy';
import { getOnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import { ToastProvider } from '~/ui/states/Toast';
import { getAssistantSetupChoice, resetOnlineAssistant } from '../online/onlineAssistantSettings';
import { type AssistantChooserActions, useAssistantChooser } from './useAssistantChooser';

jest.mock('~/features/session/AuthProvider', () => ({ useAuth: () => ({ isLocalGuest: true }) }));
jest.mock('~/features/localAi/assistant/preparation', () => ({ pauseLocalAssistantPreparation: jest.fn() }));

type Options = Parameters<typeof useAssistantChooser>[0];
let chooser: AssistantChooserActions;

function Chooser({ state, preference = 'phone' }: { state: string; preference?: string }) {
  // The cast hides that `setupState` and `onlineRequests` are left out, so a test of
  // `chooseOnlineReplies` has to add them first.
  chooser = useAssistantChooser({
    model: { status: { state } },
    settings: { preference, setupChoice: 'local', refresh: async () => {} },
    copy: getChatLegalAidCopy(),
    onlineCopy: getOnlineAssistantCopy(),
  } as unknown as Options);
  return null;
}
const withModel = (state: string, preference?: string) => (
  <ToastProvider>
    <Chooser state={state} preference={preference} />
  </ToastProvider>
);

test('"Download paused" goes once the download goes on', async () => {
  jest.mocked(pauseLocalAssistantPreparation).mockResolvedValue(true);
  await render(withModel('downloading'));
  await act(async () => chooser.chooseLocalModel());
  await screen.findByText('Download paused');
  await screen.rerender(withModel('idle'));
  // Leaving 'downloading' is not enough to remove the notice; only coming back to it does.
  expect(screen.getByText('Download paused')).toBeOnTheScreen();
  await screen.rerender(withModel('downloading'));
  expect(screen.queryByText('Download paused')).toBeNull();
});

test('basic answers begin on a full phone too, for as long as the person is here', async () => {
  phone.fail('keyValueStore.set', new Error('full'));
  await render(withModel('idle', 'online'));
  await act(async () => chooser.chooseBasicAnswers());
  // After a restart replies would go online again, so it is told.
  await screen.findByText('This phone could not save your choice. Try again.');
  expect(await getAssistantSetupChoice()).toBeNull();

  // With 'phone' as the preference, a failed write of it is swallowed, and the work goes on to the
  // setup choice.
  await screen.rerender(withModel('idle'));
  await act(async () => chooser.chooseBasicAnswers());
  expect(await getAssistantSetupChoice()).toBe('basic');
  await resetOnlineAssistant('sign-out');
  expect(await getAssistantSetupChoice()).toBeNull();
});
