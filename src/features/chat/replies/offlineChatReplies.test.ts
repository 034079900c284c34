import { CHAT_COPY_EN } from '~/i18n/chatCopyEn';
import { OFFLINE_CHAT_RESPONSE_COPY } from '~/i18n/offlineChatReplies';
import { selectOfflineChatResponse } from './offlineChatReplies';

const { en } = OFFLINE_CHAT_RESPONSE_COPY;

test.each([
  ['i was raped last night', 'medical'],
  ['nimebakwa nifanye nini', 'medical'],
  ['Hi, I was raped last night', 'medical'],
  ['Habari, nimebakwa nifanye nini', 'medical'],
  ['Hello, how do I report this?', 'reporting'],
  ['my daughter was defiled', 'medical'],
  ['mtoto amenajisiwa', 'medical'],
  ['he forced me to have sex', 'medical'],
  ['I live in Essex', 'default'],
  ['can i get pregnant', 'medical'],
  ['HIV', 'medical'],
  ['should I report before I go to hospital', 'medical'],
  ['How do I report to the police?', 'reporting'],
  ['who can help me', 'support'],
  ['habari yako', 'greeting'],
  ['what now', 'default'],
] as const)('"%s" gets the reply on: %s', (question, kind) => {
  expect(selectOfflineChatResponse(question, 'en').content).toBe(en[kind]);
});

test('each question that the chat itself suggests gets an answer of its own', () => {
  const answers = CHAT_COPY_EN.quickChips.map(({ label }) => selectOfflineChatResponse(label, 'en').content);
  expect(answers).toEqual([en.reporting, en.reporting, en.medical, en.reporting, en.reporting]);
});

test('the reply on care names the 72 hours, in both languages', () => {
  expect(en.medical).toContain('PEP, which must start within 72 hours');
  expect(OFFLINE_CHAT_RESPONSE_COPY.sw.medical).toContain('PEP, ambayo lazima ianze ndani ya saa 72');
});
