// Kenya's national help lines. They are part of the app itself, so that they can be called without network,
// account or draft.

export type KenyaSupportContact = {
  readonly id: string;
  readonly label: string;
  readonly shortLabel: string;
  /** Only shown: "999 / 112" dialled as one would reach nobody. */
  readonly displayPhone: string;
  /**
   * The tuple type demands at least one number, so the first can be read without a check. Each
   * entry is dialled separately.
   */
  readonly phoneNumbers: readonly [string, ...string[]];
  readonly availability: string;
  readonly description: string;
  /** An address is added only once someone has opened and read the page. */
  readonly sources: readonly { readonly title: string; readonly url?: string }[];
};

/**
 * The satisfies check holds every entry to the contact type, yet keeps the exact keys, so a
 * misspelt one fails to compile. The order of entries is the order in which Object.values lists
 * them.
 */
export const KENYA_SUPPORT_RESOURCES = {
  gbvHelpline: {
    id: 'ke-gbv-1195',
    label: 'National GBV Toll-Free Helpline',
    shortLabel: 'GBV support 1195',
    displayPhone: '1195',
    phoneNumbers: ['1195'],
    availability: '24/7',
    description: 'Confidential GBV support and referral help within Kenya.',
    sources: [
      { title: 'Healthcare Assistance Kenya - 1195 Helpline' },
      { title: 'UN Women Kenya - National toll-free helpline 1195' },
    ],
  },
  policeEmergency: {
    id: 'ke-police-999-112',
    label: 'Police and emergency services',
    shortLabel: 'Police/emergency 999 or 112',
    displayPhone: '999 / 112',
    phoneNumbers: ['999', '112'],
    availability: '24/7',
    description: 'Kenya police and emergency contact numbers.',
    sources: [{ title: 'Kenya National Police Service - contact page' }],
  },
  childHelpline: {
    id: 'ke-child-116',
    label: 'National Child Helpline',
    shortLabel: 'Child Helpline 116',
    displayPhone: '116',
    phoneNumbers: ['116'],
    availability: '24/7',
    description: 'Free helpline for children and for anyone worried about a child.',
    sources: [{ title: 'Kenya State Department for Children Services - Child Helpline 116' }],
  },
} as const satisfies Record<string, KenyaSupportContact>;

/**
 * The wider type hides the literal values, so code using this contact does not depend on the exact
 * number.
 */
export const PRIMARY_KENYA_GBV_CONTACT: KenyaSupportContact = KENYA_SUPPORT_RESOURCES.gbvHelpline;
export const KENYA_POLICE_EMERGENCY_CONTACT: KenyaSupportContact = KENYA_SUPPORT_RESOURCES.policeEmergency;

/**
 * These two must stand above the texts below, which read them once while the module loads. A new
 * displayPhone reaches those texts by itself, but phoneNumbers, shortLabel and the source labels
 * repeat the number by hand.
 */
const gbv = PRIMARY_KENYA_GBV_CONTACT;
const police = KENYA_POLICE_EMERGENCY_CONTACT;

/** The link that opens the dialler. Every other platform than Android wants the longer form. */
export function getDialUrl(phoneNumber: string, platform: string): string {
  // Keeps digits and plus signs wherever they stand: "+254 (0) 1" becomes "+25401". It does not
  // check the result, so "none" leaves an empty number.
  const number = phoneNumber.replace(/[^0-9+]/g, '');
  // The comparison is exact, so "Android" with a capital would get the longer form.
  return platform === 'android' ? `tel:${number}` : `tel://${number}`;
}

/**
 * Kept as separate lines without bullet marks, so a screen can lay them out itself; the joined
 * text below adds the marks.
 */
export const KENYA_IMMEDIATE_HELP_LINES = [
  `GBV support/referrals: Call ${gbv.displayPhone} (${gbv.availability}).`,
  `Police/emergency services: Call ${police.displayPhone}.`,
  'Medical care: Go to the nearest public health facility or hospital and ask about urgent care options.',
] as const;

/** What helps only within hours. It stands wherever somebody asks for help at once. */
export const KENYA_72_HOURS_LINE =
  'After rape or other sexual violence, ask at a hospital for PEP, a medicine that can prevent HIV. It must start within 72 hours, best today.';

/**
 * Works above the definition of bullets because function declarations are hoisted. Turned into a
 * const arrow function, it would throw here as the module loads.
 */
export const KENYA_IMMEDIATE_HELP_TEXT = bullets(...KENYA_IMMEDIATE_HELP_LINES);

/**
 * Carries both numbers in the message itself, so help can be reached even when no reply can be
 * made.
 */
export const LEGAL_ASSISTANT_UNAVAILABLE_MESSAGE =
  'Local AI is not ready yet. Your message is saved on this phone. ' +
  `For help now, call ${gbv.displayPhone}. In an emergency, call ${police.displayPhone}.`;

/**
 * The 1195 here is typed in and does not follow the catalogue.
 */
export const KENYA_SUPPORT_SOURCE_LABELS = [
  'KoraLune Kenya support catalog',
  'HAK 1195 GBV Helpline',
  'Kenya National Police Service emergency contacts',
] as const;

/** They end the replies on care and on reporting: whoever asks about those may be in danger. */
const NUMBERS_TO_CALL = [
  `Call ${gbv.displayPhone} for GBV support`,
  `Police/emergency services: Call ${police.displayPhone}`,
];

/**
 * Each reply is finished text, composed once at load: bullets joins a list with single breaks,
 * then blocks sets that list between paragraphs. The greeting and the default reply embed the
 * whole immediate help text, so an edit to its lines changes both.
 */
export const OFFLINE_CHAT_RESPONSES = {
  greeting: blocks(
    'Hi. KoraLune can save this chat on your phone. If you need help now:',
    KENYA_IMMEDIATE_HELP_TEXT,
    'You can ask about reporting, medical care, evidence, or support contacts.',
    'No provider received this chat.',
  ),
  reporting: blocks(
    'Basic Kenya reporting options. Not legal advice:',
    bullets(
      'You can report at a police station and ask for the Gender Desk officer',
      'Ask about a P3 form if medical documentation is needed',
      ...NUMBERS_TO_CALL,
    ),
    'Your message is saved on this phone. No provider received this chat.',
  ),
  medical: blocks(
    'Health support options:',
    bullets(
      'Go to the nearest public health facility or hospital as soon as you can',
      'Ask a clinician about PEP, which must start within 72 hours, emergency contraception, STI care, and injury documentation',
      'You can seek medical care before deciding whether to report',
      ...NUMBERS_TO_CALL,
    ),
    'Your message is saved on this phone.',
  ),
  support: blocks(
    'Kenya support contacts:',
    bullets(
      `${gbv.label}: ${gbv.displayPhone} (${gbv.availability})`,
      `${police.label}: ${police.displayPhone}`,
      'Medical care: nearest public health facility or hospital',
    ),
    'Your message is saved on this phone.',
  ),
  default: blocks(
    'Your message is saved on this phone. Help options:',
    KENYA_IMMEDIATE_HELP_TEXT,
    'No provider received this chat.',
  ),
} as const;

/**
 * Two lines "a" and "b" give "- a", a line break and "- b", with no break at the end, so blocks
 * can add its own spacing. No lines give an empty string.
 */
function bullets(...lines: string[]): string {
  return lines.map((line) => `- ${line}`).join('\n');
}

/**
 * An empty part is not skipped and would leave extra blank lines.
 */
function blocks(...parts: string[]): string {
  return parts.join('\n\n');
}
