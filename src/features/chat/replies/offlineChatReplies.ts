// The fixed replies of the chat, chosen by words in the message.
import { getOfflineChatResponseCopy } from '~/i18n/offlineChatReplies';
import { NOTHING_SENT } from '~/i18n/onlineAssistantCopy';

export type OfflineChatReply = { content: string; sources: string[] };

const GREETING = /^(?:hi|hello|hey|mambo|sasa(?! hivi)|habari)(?![a-z0-9_])/;
/** The first line that fits decides. Most words also fit within a longer one: "kuripoti", "alinirape". */
const BY_WORDS = [
  // After a rape, care helps only within hours, also where another one is feared. "Kila siku" is every day.
  [/\braped|(li|me)nibaka|bakwa|nibaka kila/, 'medical'],
  // He beat me and raped me, came to rape me, comes again and again or used to come for it; after raping me.
  [/(li|me|ka)nipiga na kunibaka|kanibaka|(likuja|(kila \w+|siku|[hk]uw?a) w?anakuja|baada ya) kunibaka/, 'medical'],
  // While it happens, or is about to, numbers to call come first. Not before "tena" (again): she was raped already.
  [/(trying|wants?|going) to rape|ananibaka|taka kunibaka|kunibaka sasa|(ata|[nt]akuja ku)nibaka(?! tena)/, 'default'],
  // Not "he keeps coming to rape me", "he was …", "he is … again" or "… daily": she was raped already.
  [/(\b(is|are)|['’](s|re)) coming to rape(?!( \w+){1,5} (again|always|daily|each|every|whenever)\b)/, 'default'],
  // Every other word for it. Not "scraped", nor "is raping": that may be happening now.
  [
    /(?<!sc)rape|\b(been|keeps?|on) raping|\brapped|defile|sodomi|sexual(ly)? assault|\bsex\b(?! tape| video)/,
    'medical',
  ],
  // Not kibaka (a thief), Bakari, Embakasi or najisikia (I feel).
  [/(?<!\b[kv]i)baka(?![rs])|r[ae]piwa|najisi(wa)?\b|lawiti|fanya (ngono|mapenzi)|fanyi.{1,15}tabia mbaya/, 'medical'],
  // By force he "entered" or slept with someone. Not "kulala na njaa" (to go to bed hungry).
  [/force[ds] (him|her|them) ?sel[fv]\w* on\b|forced (\w+ ){0,3}to sleep with (him|them)\b/, 'medical'],
  [/(li|me|ka)((ni?|m[uw])ingilia|lala na.{1,12}) kwa ?nguvu/, 'medical'],
  [/(li|me|ka)(ni|mu?|wa)lazimisha( \w+){0,2} kulala na(y?e|o| yeye| wao)\b/, 'medical'],
  // Whoever is in danger of their life needs numbers to call.
  [/\bkill|suicid|want to die|knife|\bgun\b|beating me right now|assaulting me|call (the )?police/, 'default'],
  // -ua is to kill, often spelt -uwa: ataniua, kujiua, kuua, atawaua.
  [/(ni|ji|u|wa)uw?a|nataka kufa|\bkisu\b|\bpanga\b|bunduki|nipiga sasa hivi|pigie polisi/, 'default'],
  // He "entered" someone; with a weapon, somebody may be breaking in. Not "kati" (he stepped in) or "mambo" (he meddled).
  [/(li|me|ka)(ni?|m[uw])ingilia(?! (kati|(k\w+ )?mambo)\b)/, 'medical'],
  // Someone was "entered". Not by thieves, and not a house ("imeingiliwa").
  [/\b(ni|w?a)(me|li)ingiliwa(?!.*\b(wezi|mwizi|(ma)?jambazi|[kv]ibaka)\b)/, 'medical'],
  [/medical|pep|matibabu|afya|assault|pregnan|mimba|after pill|\b(p2|hiv|ukimwi)\b|doctor|daktari|hospital/, 'medical'],
  // Not "haki nisaidie" (please help me).
  [/report|police|ripoti|polisi|evidence|ushahidi|p3|rights|\bhaki\b(?! nisaidie)/, 'reporting'],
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
