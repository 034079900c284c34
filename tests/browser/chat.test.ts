/*
 * Tries the support chat in a real browser: basic answers without a signal, online replies after
 * consent, and what stays on the phone afterwards. Two kinds of trouble are kept apart. Taking the
 * browser offline leaves only basic answers, whereas disturbing the server makes a single online
 * request slow or fails it. The slow ones give a test time to stop a reply, leave the conversation
 * or tap twice before the answer comes. What was deleted is looked up in the phone's storage as
 * well as on the screen.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { openApp } from './app.ts';
import {
  chooseQuickExit,
  kept,
  press,
  sees,
  seesOnlyCalculator,
  startWithoutAccount,
  swipeDownWithTwoFingers,
} from './hands.ts';

const configuration = { features: { onlineAssistant: true }, onlineAssistantConsentVersion: 'online-assistant.v1' };

/**
 * Does not wait for the reply, so that a caller can stop it or walk away from it.
 */
async function ask(page: Page, question: string) {
  await page.getByLabel('Message input').fill(question);
  await press(page, 'Send message');
}

/**
 * Counts the stored files themselves, which shows leftovers that no screen would mention.
 */
const keptFiles = async (page: Page) => (await kept(page, 'files')).filter((uri) => uri.includes('chat-attachments'));

async function openConversations(page: Page) {
  await press(page, 'Expand conversation sidebar');
  await press(page, 'Open conversations');
  await sees(page, 'Conversations');
}

test('a conversation without a signal, one online, and nothing left of either', async () => {
  await using app = await openApp({ configuration });
  const { page, server } = app;
  await startWithoutAccount(page);
  await app.setOffline(true);
  await press(page, 'Support', 'tab');
  await press(page, 'Continue with basic answers');
  await ask(page, 'Where is medical help?');
  await sees(page, 'Health support options:');
  await sees(page, 'Saved on this device only. It was not queued for sending.');

  await app.setOffline(false);
  await press(page, /Change how the assistant answers/);
  await press(page, 'Use online now');
  await press(page, 'Use online replies');
  await sees(page, 'Online replies on');
  // Fails one request only, so the questions after it are answered normally.
  server.disturb({ path: '/api/assistant', status: 502, times: 1 });
  await ask(page, 'Can the police help?');
  await sees(page, /The online reply did not work this time/);
  // Although the reply failed, the question did leave the phone, and the chat has to say so.
  await sees(page, /Sent to KoraLune's server for an online reply/);

  server.disturb({ path: '/api/assistant', delay: 2000, times: 1 });
  await ask(page, 'Never mind');
  await press(page, 'Stop reply');
  await sees(page, 'KoraLune stopped waiting for this reply.');

  server.disturb({ path: '/api/assistant', delay: 2500, times: 1 });
  await ask(page, 'A slow question');
  await page.getByRole('button', { name: 'Stop reply' }).waitFor();
  await press(page, 'Expand conversation sidebar');
  await press(page, 'Start new chat');
  await sees(page, /what would you like to understand/);
  // Asked in the new conversation while the reply to the slow question is still on its way to the
  // old one.
  await ask(page, 'A quick question');
  await sees(page, /^You asked:/);
  // Outlasts the delay of the slow reply, so that it would have shown up here if it went to the
  // wrong conversation.
  await page.waitForTimeout(2500);
  assert.equal(await page.getByText('A slow question').filter({ visible: true }).count(), 0);
  await openConversations(page);
  // Passes over buttons marked as disabled and takes the last of the others, which has to lead to
  // the earlier conversation.
  await page
    .getByRole('button', { name: /^Open conversations: / })
    .filter({ visible: true })
    .and(page.locator(':not([aria-disabled=true])'))
    .last()
    .click();
  await sees(page, 'A slow question');
  // The reply that was stopped must not have slipped in later, while the slow one must be in its
  // own conversation exactly once.
  assert.equal(await page.getByText('You asked: Never mind').count(), 0);
  assert.equal(await page.getByRole('button', { name: /^Copy reply: You asked: A slow question/ }).count(), 1);

  // The wait starts before the press, or the event could come and go unnoticed.
  const chooser = page.waitForEvent('filechooser');
  await press(page, 'Upload attachment');
  await (await chooser).setFiles({ name: 'bus.jpg', mimeType: 'image/jpeg', buffer: await page.screenshot() });
  await sees(page, 'Uploaded 1 file');
  assert.equal((await keptFiles(page)).length, 1);

  await openConversations(page);
  for (const name of ['Conversation 1', 'Conversation 2']) {
    await press(page, `Delete: ${name}`);
    await sees(page, new RegExp(`^${name}\\. This removes`));
    await press(page, 'Delete');
    await sees(page, 'Conversation deleted');
    await page.waitForTimeout(500);
  }
  // After a reload the app has only its storage to go by, so a deletion that merely changed the
  // screen would come to light.
  await page.reload();
  await sees(page, /what would you like to understand/);
  assert.deepEqual(await keptFiles(page), []);
  const messages = (await kept(page, 'keyValues')).filter((key) => key.startsWith('chat_messages:'));
  // One entry is allowed because the app may keep the new, empty conversation it opens with.
  assert.ok(messages.length <= 1, `only the empty conversation is left, not ${messages}`);
  assert.deepEqual(app.errors, []);
});

test('two fingers hide the chat from under its consent dialog, and a reply on its way with it', async () => {
  await using app = await openApp({ configuration });
  const { page } = app;
  await startWithoutAccount(page, () => chooseQuickExit(page));
  await press(page, 'Support', 'tab');
  await press(page, 'Use online now');
  await sees(page, 'Use online replies?');
  await page.waitForTimeout(1100);
  // The consent dialog is still open and unanswered here, so the gesture has to work through it.
  await swipeDownWithTwoFingers(page);
  await seesOnlyCalculator(page);
  assert.deepEqual(app.errors, []);
});

test('earlier messages come without a drag, and a second tap on Send stops no reply', async () => {
  await using app = await openApp({ configuration });
  const { page, server } = app;
  await startWithoutAccount(page);
  await app.setOffline(true);
  await press(page, 'Support', 'tab');
  await press(page, 'Continue with basic answers');
  for (let number = 1; number < 9; number++) {
    await ask(page, `Question ${number}`);
    // Each question must be in the chat before the next one is typed, so that all eight are kept
    // in order.
    await page.getByText(`Question ${number}`, { exact: true }).waitFor();
  }
  await app.setOffline(false);
  await page.reload();
  await page.getByRole('button', { name: 'Earlier messages' }).focus();
  // Focusing the button has waited for the chat to load, so the absence of the oldest question
  // means something here.
  assert.equal(await page.getByText('Question 1', { exact: true }).count(), 0);
  await page.keyboard.press('Enter');
  // Being in the page is enough, since the message may lie above the part that is scrolled into
  // view.
  await page.getByText('Question 1', { exact: true }).waitFor({ state: 'attached' });

  await press(page, /Change how the assistant answers/);
  await press(page, 'Use online now');
  await press(page, 'Use online replies');
  await sees(page, 'Online replies on');
  // Keeps the reply pending while the second click lands, when there is a reply that it could
  // stop.
  server.disturb({ path: '/api/assistant', delay: 1500, times: 1 });
  await page.getByLabel('Message input').fill('Twice');
  await page.getByRole('button', { name: 'Send message' }).dblclick();
  await sees(page, /^You asked:/);
  await app.setOffline(true);
  // Without a signal the chat must fall back to basic answers by itself.
  await page.getByRole('button', { name: 'Basic answers. Change how the assistant answers' }).waitFor();
  assert.deepEqual(app.errors, []);
});

test('in double type on a small phone without a signal, the greeting is whole and an answer has room', async () => {
  await using app = await openApp({ path: '/?fontScale=2', size: { width: 320, height: 640 } });
  const { page } = app;
  // The page has to be loaded before the signal goes.
  await page.getByRole('button', { name: 'Continue without an account' }).waitFor();
  await app.setOffline(true);
  await startWithoutAccount(page);
  await press(page, 'Support', 'tab');
  await press(page, 'Continue with basic answers');
  const boxOf = async (part: Locator) => {
    // A part without a box fails the test at once instead of being measured as zero.
    const { y, height } = (await part.filter({ visible: true }).last().boundingBox()) ?? assert.fail('it is not there');
    return { top: y, bottom: y + height };
  };
  const bar = page.getByRole('button', { name: /Change how the assistant answers/ });
  const field = page.getByLabel('Message input');
  const greeting = page.getByText(/what would you like to understand/);
  await greeting.waitFor();
  // The greeting must begin below the bar and end above the input field, covered by neither.
  assert.ok((await boxOf(greeting)).top >= (await boxOf(bar)).bottom);
  assert.ok((await boxOf(greeting)).bottom <= (await boxOf(field)).top);

  await ask(page, 'my husband beats me');
  await sees(page, /GBV support/);
  // That is 240 pixels, measured between the bar's lower edge and the field's upper edge.
  const fiveLines = 5 * 48;
  assert.ok((await boxOf(field)).top - (await boxOf(bar)).bottom >= fiveLines, 'there is room to read the answer');
});
