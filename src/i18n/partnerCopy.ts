// What the app says about sharing a report with a partner organisation. These texts are promises about what leaves
// the phone: change them only together with what the app does.
import { PARTNER_PHONE } from './buildFacts';
import { formatCopy } from './formatCopy';
import resource from './resources/en.product.v1/partnerSharing.json';

const { neutral, omvera, providers, providerNotReady } = resource;

export type PartnerCopy = (typeof providers)['ke-coast-dorva'];

const BLOCKS: Readonly<Record<string, PartnerCopy>> = {
  'ke-coast-dorva': withPhone(PARTNER_PHONE),
  omvera: forOmvera(),
};

/** The default partner's texts. */
export const PARTNER_SHARING_COPY = BLOCKS['ke-coast-dorva'] as PartnerCopy;

/**
 * Names no organisation but says "this partner" everywhere, so that any name can be inserted. That makes some
 * sentences stiff.
 */
export const NEUTRAL_PARTNER_COPY: PartnerCopy = mapTexts(neutral, withoutCalls);

/** For texts that speak of the default partner, whoever was chosen: puts the other name in, with its "a" or "an". */
export function withPartnerName(text: string, name: string): string {
  const article = /^[AEIOU]/i.test(name) ? 'an' : 'a';
  return text.replace(/(?:\b([Aa])n? )?DORVA\b/g, (_, a?: string) => (a ? `${a}${article.slice(1)} ${name}` : name));
}

/** For a referral that reaches the partner only by sharing. */
export const PARTNER_REFERRAL_COPY = {
  cardTitle: (partner: string) => `Share with ${partner}`,
  hint: (partner: string) => `Your report reaches ${partner} only if you turn this on. Without it, nothing is sent.`,
  details: 'Include support details',
  detailsHint: (partner: string) =>
    `What happened, when and where, and the list of your evidence. Without them, ${partner} learns only that you ask for help.`,
} as const;

/** Shown with a listed provider that cannot receive reports yet. */
export const PARTNER_PROVIDER_NOT_READY_COPY = providerNotReady;
/** Nobody could ask yet whether it can. */
export const PARTNER_NOT_KNOWN_YET_COPY = 'Connect first. Then you see if it can get your report.';

export function getPartnerProviderCopy(copyKey: string | null | undefined): PartnerCopy | null {
  return copyKey && Object.hasOwn(BLOCKS, copyKey) ? (BLOCKS[copyKey] ?? null) : null;
}

export { formatCopy as formatPartnerCopy };

/** Without a phone number, sentences that say whom to call only ask for the reference. */
function withPhone(partnerPhone: string): PartnerCopy {
  return mapTexts(providers['ke-coast-dorva'], (text) => {
    const fitting = partnerPhone ? text : withoutCalls(text);
    return formatCopy(fitting, { partnerPhone });
  });
}

/** Nobody is told to call a partner whose number isn't there. */
function withoutCalls(text: string): string {
  return text
    .replace(/(To talk to \w+), call \{partnerPhone\} and quote/, '$1 about this report, quote')
    .replace(/ Without it, you call [\w ]+ yourself and quote your reference\./, '')
    .replace(/ and call [\w ]+ yourself\./, '.')
    .replace(/ Call [\w ]+ to find out more\./, '');
}

/** The same promises under its own name. It has no phone number. */
function forOmvera(): PartnerCopy {
  const { toggleLabel, ...review } = omvera;
  const copy = mapTexts(withPhone(''), (text) =>
    withPartnerName(text.replace('Dorva Rights Forum', 'OMVERA'), 'OMVERA'),
  );
  return { ...copy, ...review, optIn: { ...copy.optIn, toggleLabel } };
}

function mapTexts(copy: PartnerCopy, change: (text: string) => string): PartnerCopy {
  return JSON.parse(JSON.stringify(copy), (_key, value: unknown) =>
    typeof value === 'string' ? change(value) : value,
  );
}
