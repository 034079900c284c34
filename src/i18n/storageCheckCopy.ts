/**
 * Holds the texts of the storage check in English and Swahili, in one table keyed by language
 * code. English sets the shape, and whoever reads the table picks the language, since no lookup or
 * fallback is done here.
 */
const english = {
  rowTitle: 'Storage check',
  rowMeta: 'Test whether this phone can save KoraLune data. Shows a code only, never your data.',
  running: 'Checking storage…',
  okTitle: 'Storage is working',
  problemTitle: 'Storage problem found',
  okBody: 'This phone saved, read and removed a test value.',
  problemBody:
    'This phone could not save protected data. Send this code to the KoraLune team. It contains no personal data.',
  copy: 'Copy code',
  copied: 'Code copied',
  close: 'Close',
  failed: 'The storage check could not run.',
};

/**
 * The annotation makes a missing or misspelt key a compile error, while the values stay free
 * because `english` has plain `string` fields.
 */
const kiswahili: typeof english = {
  rowTitle: 'Ukaguzi wa hifadhi',
  rowMeta: 'Angalia kama simu hii inaweza kuhifadhi data ya KoraLune. Huonyesha msimbo tu, kamwe si data yako.',
  running: 'Inakagua hifadhi…',
  okTitle: 'Hifadhi inafanya kazi',
  problemTitle: 'Tatizo la hifadhi limepatikana',
  okBody: 'Simu hii imehifadhi, imesoma na imeondoa thamani ya majaribio.',
  problemBody:
    'Simu hii haikuweza kuhifadhi data iliyolindwa. Tuma msimbo huu kwa timu ya KoraLune. Hauna data yoyote ya kibinafsi.',
  copy: 'Nakili msimbo',
  copied: 'Msimbo umenakiliwa',
  close: 'Funga',
  failed: 'Ukaguzi wa hifadhi haukuweza kufanyika.',
};

export const storageCheckCopy = { en: english, sw: kiswahili };
