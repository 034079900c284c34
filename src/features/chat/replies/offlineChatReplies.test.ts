/*
 * Checks which fixed reply a message gets, and that the reply on care keeps its key sentence. The
 * big table passes each question through selectOfflineChatResponse and compares the full text with
 * the English copy of the expected kind. Rows are grouped by what they guard: everyday words that
 * contain an alarming one, danger to life, a rape that has happened, and questions on reporting or
 * support. The patterns are tried in order and the first that fits wins, so a change to one
 * pattern or to their order can move rows in another group. The last two tests cover the suggested
 * questions and the wording on PEP.
 */
import { CHAT_COPY_EN } from '~/i18n/chatCopyEn';
import { OFFLINE_CHAT_RESPONSE_COPY } from '~/i18n/offlineChatReplies';
import { selectOfflineChatResponse } from './offlineChatReplies';

/**
 * Rows name a key of this copy, so rewording a reply doesn't break the table.
 */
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

  // Everyday words that hold one of the others.
  ['Ananipiga sasa hivi', 'default'],
  ['sasa hivi ananipiga', 'default'],
  ['it is cold and I am shivering', 'default'],
  ['najisikia vibaya', 'default'],
  ['kibaka ameniibia simu na kunipiga', 'default'],
  ['Abubakar ananitishia', 'default'],
  ['jamaa amenifuata toka stage ya Embakasi', 'default'],
  ['unyanyasaji wa kingono kwa matatu', 'default'],
  ['sina uhakika kama niko salama', 'default'],
  ['haki nisaidie, kuna msee ananifuata', 'default'],
  ['he wants to leak our sex tape', 'default'],
  ['ukimwita haji', 'default'],
  ['he trapped me in the matatu', 'default'],
  ['he forced himself into my house', 'default'],
  ['jirani aliingilia kati', 'default'],
  ['majirani waliingilia kati kwa nguvu', 'default'],
  ['alinilazimisha kulala nje', 'default'],
  ['mume wangu ana tabia mbaya', 'default'],
  ['he scraped me with a knife', 'default'],

  // Whoever is in danger of their life needs the numbers, whatever else they ask.
  ['Call the police, he has a knife', 'default'],
  ['he is trying to rape me right now', 'default'],
  ['ananibaka', 'default'],
  ['anataka kunibaka sasa hivi', 'default'],
  ['wanakuja kunibaka', 'default'],
  ['atakuja kunibaka', 'default'],
  ['anasema atanibaka nikiripoti', 'default'],
  ['anataka kulala na mimi kwa nguvu', 'default'],
  ['please call police', 'default'],
  ['the police are far and he has a gun', 'default'],
  ['where is the police, he has a knife', 'default'],
  ['anakuja na panga, nipigie polisi', 'default'],
  ['nimechomwa kisu, niende hospitali gani', 'default'],
  ['polisi hawaji na ako na panga', 'default'],
  ['nipigie polisi, ananifuata', 'default'],
  ['polisi mwenye bunduki ananitishia', 'default'],
  ['he is beating me right now and I am pregnant', 'default'],
  ['nina mimba na ananipiga sasa hivi', 'default'],
  ['he is assaulting me', 'default'],
  ['Hakika ataniua leo, polisi wako wapi', 'default'],
  ['bwanangu amesema ataniuwa nikienda polisi', 'default'],
  ['amesema nitakuua nikiripoti', 'default'],
  ['anasema atawaua watoto nikiripoti', 'default'],
  ['he said he will kill me if I report', 'default'],
  ['najisikia kujiua juu nina ukimwi', 'default'],
  ['nina mimba, nataka kufa', 'default'],
  ['I have HIV and want to die', 'default'],
  ['pregnant and suicidal', 'default'],

  // Whoever was raped needs to hear of the medicine first.
  ['he raped me and said he will kill me', 'medical'],
  ['he raped me and wants to rape me again', 'medical'],
  ['alinibaka jana na anataka kunibaka tena', 'medical'],
  ['mume wangu ananibaka kila siku', 'medical'],
  ['Walikuja kunibaka jana', 'medical'],
  ['walikuja kunibaka jana na wanakuja kunibaka tena', 'medical'],
  ['alinipiga na kunibaka', 'medical'],
  ['alinipiga na kunibaka sasa sijui nifanye nini', 'medical'],
  ['alinipiga akanibaka, anasema atanibaka nikiripoti', 'medical'],
  ['baada ya kunibaka', 'medical'],
  ['baada ya kunibaka sasa ananitishia', 'medical'],
  ['kila usiku anakuja kunibaka', 'medical'],
  ['atakuja kunibaka tena', 'medical'],
  ['i was rapped by my uncle', 'medical'],
  ['he sexually assaulted me with a knife', 'medical'],
  ['my son was sodomised', 'medical'],
  ['wamenibaka, nipigie polisi', 'medical'],
  ['nilimpata akibaka mtoto', 'medical'],
  ['kibaka amenibaka', 'medical'],
  ['mbakaji ni jirani', 'medical'],
  ['conductor alinirape', 'medical'],
  ['beste yangu alirapiwa jana', 'medical'],
  ['baba amemnajisi mtoto', 'medical'],
  ['amemlawiti mtoto wangu', 'medical'],
  ['alinilazimisha kufanya mapenzi', 'medical'],
  ['alitaka kufanya ngono kwa nguvu', 'medical'],
  ['He forced himself on me', 'medical'],
  ['they forced themselves on my sister', 'medical'],
  ['aliniingilia kwa nguvu', 'medical'],
  ['alimwingilia kwa nguvu', 'medical'],
  ['alilala na mimi kwa nguvu', 'medical'],
  ['alilala na mtoto wangu kwa nguvu', 'medical'],
  ['nimerepiwa', 'medical'],
  ['mtoto amefanyiwa tabia mbaya', 'medical'],
  ['mwalimu amemfanyia mtoto wangu tabia mbaya', 'medical'],
  ['p2 napata wapi', 'medical'],
  ['where can i get the morning after pill', 'medical'],
  ['nina hiv', 'medical'],
  ['nitapata ukimwi?', 'medical'],
  ['nafaa kupata pep ndani ya masaa ngapi', 'medical'],
  ['what do I do after an assault', 'medical'],

  ['haki zangu ni zipi', 'reporting'],
  ['nitapata haki wapi', 'reporting'],
  ['mume wangu ananipiga, nataka kuripoti', 'reporting'],
  ['nawezaje kupanga kuripoti', 'reporting'],
  ['polisi wa Kisumu wako wapi', 'reporting'],
  ['naomba msaada sasa hivi', 'support'],
] as const)('"%s" gets the reply on: %s', (question, kind) => {
  // The message is lowercased before matching, so "HIV" and "hiv" count alike. No option is
  // passed, so the copy comes back whole, with its sentence that nobody received the message.
  expect(selectOfflineChatResponse(question, 'en').content).toBe(en[kind]);
});

// A suggested question that fell through to "default" would look as if the chat didn't understand
// its own suggestion.
test('each question that the chat itself suggests gets an answer of its own', () => {
  // Only the label is matched, in the order of the chips.
  const answers = CHAT_COPY_EN.quickChips.map(({ label }) => selectOfflineChatResponse(label, 'en').content);
  // One entry for each chip, by position: adding, removing or moving a chip means changing this
  // list too.
  expect(answers).toEqual([en.reporting, en.reporting, en.medical, en.reporting, en.reporting]);
});

// The table only proves that the medical reply is chosen, and only in English. This holds the
// content that makes its priority worthwhile.
test('the reply on care names the 72 hours, in both languages', () => {
  expect(en.medical).toContain('PEP, which must start within 72 hours');
  expect(OFFLINE_CHAT_RESPONSE_COPY.sw.medical).toContain('PEP, ambayo lazima ianze ndani ya saa 72');
});
