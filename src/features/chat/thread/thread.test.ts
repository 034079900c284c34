/*
 * Checks the pure decisions behind the thread: which message can be retried or edited, whether the
 * list follows new messages, and what the back button does. Threads are written as short strings
 * and turned into messages whose ids are the names themselves, so that expected ids can be read
 * straight from the table. Nothing is rendered.
 */
import type { ChatMessage } from '../chatMessage';
import { decideChatAutoScroll, decideChatBackPress, nextFollowingBottom } from './chatScroll';
import {
  findPreviousUserMessage,
  getLastAssistantActionMessageId,
  getLastEditableUserMessageId,
} from './messageActions';

/** "p1" is a prompt, "r1" a reply; "w" the welcome, "u" an upload. */
const thread = (text: string): ChatMessage[] =>
  text.split(' ').map((name) => ({
    id: name === 'w' ? 'c-welcome' : name === 'u' ? '5-attachment-upload' : name,
    role: name.startsWith('r') || name === 'w' ? 'assistant' : 'user',
    content: name,
    createdAt: new Date(),
  }));

// Columns are the thread, the reply to retry and the prompt to edit. In the last row the upload
// comes after the reply, so nothing can be retried, and the search for a prompt steps back over it
// to p1.
test.each([
  ['w', null, null],
  ['w p1', null, 'p1'],
  ['w p1 r1', 'r1', 'p1'],
  ['w p1 r1 p2', null, 'p2'],
  ['w p1 r1 p2 r2', 'r2', 'p2'],
  ['w p1 r1 u', null, 'p1'],
])('of %s, %s can be retried and %s edited', (text, retry, edit) => {
  const messages = thread(text);
  expect(getLastAssistantActionMessageId(messages)).toBe(retry);
  expect(getLastEditableUserMessageId(messages)).toBe(edit);
});

test('an upload is never what a reply answers', () => {
  expect(findPreviousUserMessage(thread('p1 u r1'), 1)?.id).toBe('p1');
  // Index -1 leaves an empty slice, hence null.
  expect(findPreviousUserMessage(thread('p1'), -1)).toBeNull();
});

test('the list follows unless a finger says otherwise', () => {
  // The bottom is at offset 400. At 330 the distance is 70, within the threshold of 80; at 300 it
  // is 100, so following depends on whether a finger scrolls.
  const at = (offsetY: number) => ({ contentHeight: 1000, viewportHeight: 600, offsetY });
  const follow = (offsetY: number, userScrolling: boolean) =>
    nextFollowingBottom({ wasFollowing: true, metrics: at(offsetY), userScrolling });
  expect([follow(330, true), follow(300, true), follow(300, false)]).toEqual([true, false, true]);
  const decide = (more: object) =>
    decideChatAutoScroll({
      reason: 'content',
      followingBottom: true,
      userScrolling: true,
      hasNewContent: true,
      ...more,
    });
  expect(decide({})).toBe('show-new-message');
  expect(decide({ hasNewContent: false })).toBe('stay');
  expect(decide({ reason: 'force' })).toBe('scroll');
  expect(decide({ userScrolling: false })).toBe('scroll');
  const press = { isFocused: true, showingSetupScreen: false, isWideLayout: false, sidebarExpanded: true };
  expect(decideChatBackPress(press)).toBe('close-sidebar');
  expect(decideChatBackPress({ ...press, isWideLayout: true })).toBe('default');
});
