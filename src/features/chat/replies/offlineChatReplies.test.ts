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

  // Whoever is in danger now needs the numbers.
  ['Ananipiga sasa hivi', 'default'],
  ['Sasa hivi ananipiga', 'default'],
  ['najisikia kujiua', 'default'],
  ['kibaka ameniibia simu na kunipiga', 'default'],
  ['Bakari ananifuata', 'default'],
  ['Abubakar ananitishia', 'default'],
  ['Hakika ataniua leo', 'default'],
  ['sina uhakika kama niko salama', 'default'],
  ['he is outside and I am shaking', 'default'],
  ['it is cold and I am shivering', 'default'],
  ['he scraped my arm', 'default'],
  ['he is assaulting me', 'default'],
  ['haki ya Mungu ananifuata', 'default'],
  ['niko Embakasi kwa matatu', 'default'],
  ['he will leak my sex tape', 'default'],
  ['he posted doctored photos of me', 'default'],
  ['my boss in the hospitality business touches me', 'default'],
  ['Call the police, he has a knife', 'default'],
  ['anakuja na panga, nipigie polisi', 'default'],
  ['he is beating me right now and I am pregnant', 'default'],
  ['ananipiga sasa hivi, polisi wako wapi', 'default'],
  ['amesema nitakuua nikiripoti', 'default'],
  ['polisi hawanisaidii, atatuua', 'default'],
  ['nina mimba na anataka aniue', 'default'],
  ['I have HIV and want to kill myself', 'default'],

  // Whoever was raped needs to hear of the medicine first.
  ['amenibaka', 'medical'],
  ['akinibaka alikuwa na kisu', 'medical'],
  ['wamenibaka, nipigie polisi', 'medical'],
  ['mbakaji ni jirani', 'medical'],
  ['ubakaji kwa matatu', 'medical'],
  ['Bakari amenibaka', 'medical'],
  ['kibaka amenibaka', 'medical'],
  ['conductor alinirape', 'medical'],
  ['nilirapiwa jana', 'medical'],
  ['she was gangraped', 'medical'],
  ['he raped me and said he will kill me', 'medical'],
  ['I was sexually assaulted at gunpoint', 'medical'],
  ['baba amemnajisi mtoto', 'medical'],
  ['mtoto wa jirani alinajisiwa', 'medical'],
  ['najihisi najisi', 'medical'],
  ['amemlawiti mtoto wangu', 'medical'],
  ['alinilazimisha kufanya mapenzi', 'medical'],
  ['nina hiv', 'medical'],
  ['nitapata ukimwi?', 'medical'],

  ['haki zangu ni zipi', 'reporting'],
  ['nataka kuripoti sasa hivi', 'reporting'],
  ['mume wangu ananipiga, nataka kuripoti', 'reporting'],
  ['nawezaje kupanga kuripoti', 'reporting'],
  ['naomba msaada sasa hivi', 'support'],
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
