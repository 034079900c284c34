// The fixed replies of the chat, chosen by words in the message.
import { getOfflineChatResponseCopy } from '~/i18n/offlineChatReplies';
import { NOTHING_SENT } from '~/i18n/onlineAssistantCopy';

export type OfflineChatReply = { content: string; sources: string[] };

const GREETING = /^(?:hi|hello|hey|mambo|sasa|habari)(?![a-z0-9_])/;
/** The first line that fits decides, so care that helps only within hours comes first. A longer word that holds one of these fits too. */
const BY_WORDS = [
  [
    /medical|pep|matibabu|afya|rape|baka|bakwa|defile|najis|\bsex\b|assault|pregnan|mimba|hiv|doctor|daktari|hospital/,
    'medical',
  ],
  [/report|police|ripoti|polisi|evidence|ushahidi|p3|rights|haki/, 'reporting'],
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
