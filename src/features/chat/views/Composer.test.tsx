/*
 * Checks when Composer calls onLeave: on blur and when the keyboard hides, but not when the text
 * becomes empty while the field has the focus.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { DeviceEventEmitter } from 'react-native';
import { CHAT_COPY_EN } from '~/i18n/chatCopyEn';
import { createComposerText } from '../desk/composerText';
import { Composer } from './Composer';

test('says when the person has left the field, and not while they empty it', async () => {
  const onLeave = jest.fn();
  const text = createComposerText();
  text.set('hello');
  const others = { isAvailable: true, isBusy: false, isEditing: true, onAttach() {}, onSend() {}, onStop() {} };
  await render(<Composer {...others} text={text} copy={CHAT_COPY_EN} onLeave={onLeave} />);
  const field = screen.getByLabelText('Message input');
  await fireEvent(field, 'focus');
  await fireEvent.changeText(field, '');
  expect(onLeave).not.toHaveBeenCalled();
  await fireEvent(field, 'blur');
  expect(onLeave).toHaveBeenCalledTimes(1);
  // On Android the field keeps its focus when its keyboard is closed.
  await fireEvent(field, 'focus');
  // No blur is fired here, so the second call can only come from the keyboard listener. The count
  // goes from 1 to 2.
  await act(() => DeviceEventEmitter.emit('keyboardDidHide', {}));
  expect(onLeave).toHaveBeenCalledTimes(2);
});
