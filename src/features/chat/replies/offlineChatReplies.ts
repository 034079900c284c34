// The fixed replies of the chat, chosen by words in the message.
import { getOfflineChatResponseCopy } from '~/i18n/offlineChatReplies';
import { NOTHING_SENT } from '~/i18n/onlineAssistantCopy';

export type OfflineChatReply = { content: string; sources: string[] };

const GREETING = /^(?:hi|hello|hey|mambo|sasa(?! hivi)|habari)(?![a-z0-9_])/;
/** The first line that fits decides. People mix both languages, even within a word: "alinirape". */
const BY_WORDS = [
  // After a rape, care helps only within hours: it comes before everything else. Not a grape or a scrape.
  [/(?<![cdt]|\bg|the)rap(e|iwa)|defile|sodomi|lawiti|sexual(ly)? (abuse|assault)|\bpep\b/, 'medical'],
  [/\bsex\b(?! (tape|video|work))|fany[ae] (ngono|mapenzi)/, 'medical'],
  // Not kibaka (a thief), mabaka (marks on the skin), tabaka (a class), Bakari or Embakasi.
  [/bakw|(?<!\b(ki|vi|ma|ta|mata))baka(ji)?\b/, 'medical'],
  // Not najisikia (I feel).
  [/najisi(w|\b)/, 'medical'],
  // Whoever is in danger of their life needs the numbers.
  [/\b(u|ma)?panga\b|\b[kv]isu\b|bunduki|silaha|chinja|(ni|ji|wa|u)uw?[ae]\b|uaw[ae]\b|taka kufa/, 'default'],
  [/\bkni(fe|ves)|\bgun(s|point)?\b|weapon|stabb|\bkill|murder|suicid|want to die/, 'default'],
  [/call (the )?police|(ita|itie|piga|pigie) polisi|nipiga sasa hivi|beating me (right )?now/, 'default'],
  [
    /medical|pep|matibabu|afya|assault(?!ing)|pregnan|mimba\b|\bhiv\b|ukimwi|doctor(?!ed)|daktari|hospital(?!ity)/,
    'medical',
  ],
  [/report|police|ripoti|polisi|evidence|ushahidi|p3|rights|\bhaki\b(?! ya mungu)/, 'reporting'],
  [/help|support|msaada|saidizi/, 'support'],
] as const;

const NO_PROVIDER_CLAIMS = ['en', 'sw']
  .map((language) => getOfflineChatResponseCopy(language).greeting.split('\n').at(-1) ?? '')
  .filter((sentence) => sentence !== '')
  .concat(` ${NOTHING_SENT}`);

/** Once something of the conversation went online, the reply no longer says that nobody received it. */
export function selectOfflineChatResponse(
  text: string,
  languageCode?: string,
  { chatWentOnline = false }: { chatWentOnline?: boolean } = {},
): OfflineChatReply {
  const copy = getOfflineChatResponseCopy(languageCode);
  const message = text.trim().toLowerCase();
  const topic = BY_WORDS.find(([words]) => words.test(message))?.[1];
  const kind = topic ?? (GREETING.test(message) ? 'greeting' : 'default');
  const content = copy[kind];
  return { content: chatWentOnline ? withoutNoProviderClaim(content) : content, sources: [...copy.sources] };
}

export function withoutNoProviderClaim(text: string): string {
  return NO_PROVIDER_CLAIMS.reduce((rest, claim) => rest.replaceAll(claim, ''), text)
    .replace(/[ \t]+(?=\n)/g, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}
