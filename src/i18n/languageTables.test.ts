/*
 * Checks the copy tables in two ways. The lookup functions answer in English for each code tried,
 * so the tests that cover Kiswahili read the tables directly by code. The remaining tests fix what
 * the texts have to contain and how the functions among them word zero, one, several and absent
 * values.
 */
import { getLanguageAccessHeaderCopy, getLanguageAccessibilityCopy } from './accessibilityCopy';
import { ASSISTANT_LANGUAGE_COPY, getAssistantLanguageCopy, getAssistantLanguageInstruction } from './assistantCopy';
import { CHAT_LEGAL_AID_COPY, getChatLegalAidCopy } from './chatCopy';
import { getEvidencePhotoNoticeCopy } from './evidenceCopy';
import { KENYA_POLICE_EMERGENCY_CONTACT, PRIMARY_KENYA_GBV_CONTACT } from './helpLines';
import { getModeratedTestCopy } from './measurementCopy';
import { getOfflineChatResponseCopy, OFFLINE_CHAT_RESPONSE_COPY } from './offlineChatReplies';
import { getSettingsCopy } from './settingsCopy';
import { getSetupCopy } from './setupCopy';

test('every lookup ends in English, whatever the code', () => {
  for (const code of ['sw', 'fr', '']) {
    for (const get of [
      getAssistantLanguageCopy,
      getAssistantLanguageInstruction,
      getChatLegalAidCopy,
      getEvidencePhotoNoticeCopy,
      getLanguageAccessHeaderCopy,
      getOfflineChatResponseCopy,
      getSettingsCopy,
      getLanguageAccessibilityCopy,
      getModeratedTestCopy,
      getSetupCopy,
    ]) {
      // For records toBe compares identity, so a lookup that returned an equal copy would fail.
      expect(get(code)).toBe(get('en'));
    }
  }
});

test.each(['en', 'sw'] as const)('%s: whoever needs help now reads the numbers', (code) => {
  const replies = OFFLINE_CHAT_RESPONSE_COPY[code];
  for (const text of [
    replies.greeting,
    replies.reporting,
    replies.medical,
    replies.support,
    replies.default,
    ASSISTANT_LANGUAGE_COPY[code].unavailableMessage,
  ]) {
    // Both numbers are taken from the contacts, so the texts are held to whatever those say.
    expect(text).toContain(PRIMARY_KENYA_GBV_CONTACT.displayPhone);
    expect(text).toContain(KENYA_POLICE_EMERGENCY_CONTACT.displayPhone);
  }
});

test.each(['en', 'sw'] as const)('%s: the sentence about who received the chat can be taken out', (code) => {
  const replies = OFFLINE_CHAT_RESPONSE_COPY[code];
  // The greeting's last line serves as the pattern. It must close the reporting reply after a
  // space and the default reply on a line of its own, character for character, or code that
  // removes it by matching would leave it behind.
  const sentence = replies.greeting.split('\n').at(-1) as string;
  expect(replies.reporting.endsWith(` ${sentence}`)).toBe(true);
  expect(replies.default.endsWith(`\n${sentence}`)).toBe(true);
  expect(`${replies.medical}${replies.support}`).not.toContain(sentence);
});

test('texts around a value read well with one, several and none', () => {
  const copy = CHAT_LEGAL_AID_COPY.en;
  const { detail } = copy.initializing;
  expect([0, 1, 3].map(copy.attachmentMessage)).toEqual(['Uploaded 0 files', 'Uploaded 1 file', 'Uploaded 3 files']);
  expect(copy.toast.queuedMessagesSaved(1)).toMatch(/^1 queued message was saved/);
  expect(copy.toast.attachmentUploadedMessage(2)).toMatch(/^2 files are saved/);
  // Zero per cent is left out of the text, while 40 is shown.
  expect([detail.configuring(0), detail.configuring(40)]).toEqual(['Starting model', 'Starting model - 40%']);
  // Without a time left the text says that it is being calculated, and a missing speed adds
  // nothing.
  expect(detail.downloading(30)).toBe('30% - calculating time');
  expect(detail.downloading(30, '2 min left', '1 MB/s')).toBe('30% - 2 min left - 1 MB/s');
  expect(copy.modal.modelSize()).toBe('Model size: device dependent.');
  expect(copy.setup.downloadedMeta(5)).toBe('5% downloaded - calculating speed');
  expect(copy.localStatus.savedModelRetry('Out of memory.')).toBe('Out of memory. Retry loads the saved model.');
});
