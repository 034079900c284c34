/*
 * Mounts the message list in a native stack and checks which replies are announced to a screen
 * reader. The Support screen hands its state setter out through a module variable, so the test can
 * put in a reply from outside React. Four replies come in turn: in front, with the app left, under
 * another page, and in front again. Only the first and the last may be announced, and the missed
 * ones must not be made up for later.
 */
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render } from '@testing-library/react-native';
import { useState } from 'react';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { CHAT_COPY_EN } from '~/i18n/chatCopyEn';
import type { ChatMessage } from '../chatMessage';
import { MessageList } from './MessageList';

const Stack = createNativeStackNavigator<{ Support: undefined; Home: undefined }>();

/**
 * Does nothing until Support has been rendered, which puts its own setter here.
 */
let reply: (content: string) => void = () => {};

function Support() {
  const [messages, setMessages] = useState<ChatMessage[]>([]);
  // The content is also the id, so replies with different words count as different messages.
  reply = (content) => setMessages([{ id: content, role: 'assistant', content, createdAt: new Date() }]);
  return <MessageList messages={messages} renderMessage={() => null} typingLabel={null} copy={CHAT_COPY_EN} />;
}

test('a reply is read out only to somebody who looks at the chat', async () => {
  const container = createNavigationContainerRef<{ Support: undefined; Home: undefined }>();
  await render(
    <NavigationContainer ref={container}>
      <Stack.Navigator>
        <Stack.Screen name="Support" component={Support} />
        <Stack.Screen name="Home">{() => null}</Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>,
  );
  jest.useFakeTimers();
  const hear = async (content: string) => {
    await act(async () => reply(content));
    await act(async () => jest.advanceTimersByTime(1000));
  };
  await hear('in front');
  pretendAppState.leave();
  await hear('in another app');
  pretendAppState.comeBack();
  // Home is pushed on top while Support stays mounted below, so reply still reaches its state.
  await act(async () => container.navigate('Home'));
  await hear('on another page');
  await act(async () => container.goBack());
  await hear('in front again');
  expect(phone.calls('accessibility.announce')).toEqual([['in front'], ['in front again']]);
});
