/*
 * Narrows the directory to the listings that fit what a person typed and the chips they switched
 * on. Each provider is turned into one lower-case text, widened with everyday English and Swahili
 * words and county names, and the typed words are looked up in it as parts of words. Chips are
 * matched by id to the filters declared here. Order is kept, and nothing is ranked.
 */
import { REFERRAL_PICKER_COPY } from '~/i18n/referralPickerCopy';
import { HELP_KINDS } from './kindsOfHelp';
import { NO_DISTANCE } from './listingLabels';
import type { SupportProvider } from './supportProvider';

/**
 * An id that no filter has is ignored.
 */
export type ReferralFilterChip = { id: string; active: boolean };

const NEAR_KM = 2;
const COPY = REFERRAL_PICKER_COPY.find.chips;

type ListingFilter = { id: string; label: string; keeps: (provider: SupportProvider) => boolean };

/** In the order in which they are offered. */
export const LISTING_FILTERS: readonly ListingFilter[] = [
  { id: 'open', label: COPY.open, keeps: ({ isOpen }) => isOpen },
  ...HELP_KINDS.map(({ filter, label }) => ({
    id: filter,
    label,
    // Compares the label and not the category, so categories that share a kind, such as `medical`
    // and `shelter`, are kept together.
    keeps: ({ type }: SupportProvider) => type === label,
  })),
  {
    id: 'counselling',
    label: COPY.counselling,
    // The stem covers "counselling", "counseling" and "counsellor" alike.
    keeps: ({ services }) => services.some((service) => service.toLowerCase().includes('counsel')),
  },
];

/** Not offered: no listing tells how far away it is yet. */
const NEAR: ListingFilter = {
  id: 'near',
  label: '',
  // Listings with an unknown distance are dropped while this filter is active. The limit itself is
  // out: 1.9 passes, 2 does not.
  keeps: ({ distance }) => distance !== NO_DISTANCE && Number.parseFloat(distance) < NEAR_KM,
};

/**
 * Added to listings that serve the whole country, so that typing a county finds them too. Names of
 * two words need no special care, as each typed word is looked up by itself.
 */
const COUNTIES = `
  baringo bomet bungoma busia elgeyo marakwet embu garissa homa bay homabay isiolo kajiado kakamega kericho kiambu kilifi
  kirinyaga kisii kisumu kitui kwale laikipia lamu machakos makueni mandera marsabit meru migori mombasa murang'a muranga
  nairobi city nakuru nandi narok nyamira nyandarua nyeri samburu siaya taita taveta tana river tharaka nithi trans nzoia turkana
  uasin gishu vihiga wajir west pokot`;

/** What people type, by what a listing says in its own words. */
const PLAIN_WORDS: readonly [said: RegExp, typed: string][] = [
  [/violence/, 'rape raped defilement assault'],
  [/violence/, 'nimebakwa nilibakwa amebakwa amenibaka alinibaka ubakaji nimenajisiwa amenajisiwa'],
  [/medical/, 'doctor hiv pep pregnant daktari hospitali ukimwi mimba'],
  [/police/, 'polisi'],
  [/legal/, 'wakili haki'],
  [/help/, 'msaada'],
  [/anywhere in kenya/, COUNTIES],
  [/kenyan coast/, 'mombasa kilifi kwale lamu tana river taita taveta'],
  [/\ben\b/, 'english'],
  [/\bsw\b/, 'kiswahili swahili'],
];

/** Keeps providers that contain each word of the query and match every active filter. */
export function filterReferralProviders(
  providers: readonly SupportProvider[],
  query: string,
  chips: readonly ReferralFilterChip[],
): SupportProvider[] {
  // "Taita-Taveta County" becomes "taita", "taveta" and "county". An empty query gives one empty
  // word, which every text contains, so all providers pass.
  const typed = inPlainLetters(query).split(/[\s/-]+/);
  // The county names above are listed without this word, so requiring it would lose those
  // listings.
  const words = typed.filter((word) => word !== 'county');
  const active = [...LISTING_FILTERS, NEAR].filter(({ id }) => chips.some((chip) => chip.active && chip.id === id));
  return providers.filter((provider) => {
    const text = searchText(provider);
    // Filters add up: with the chips for hotlines and legal aid both active nothing is left, since
    // a provider has one type.
    return words.every((word) => text.includes(word)) && active.every(({ keeps }) => keeps(provider));
  });
}

/**
 * Phone keyboards often type a curly apostrophe; without this "Murang’a" would not match the
 * spelling in the list.
 */
const inPlainLetters = (text: string) => text.toLowerCase().replaceAll('’', "'");

function searchText(provider: SupportProvider): string {
  const { name, type, address, eligibility, safetyPhrase, metadata, services, languages } = provider;
  const { reviewStatus, notes } = metadata;
  const all = [name, type, address, eligibility, safetyPhrase, reviewStatus, notes, ...services, ...languages];
  const said = inPlainLetters(all.filter(Boolean).join(' '));
  // The patterns are tested against the listing's own words and not the added ones, so one
  // addition can't set off another. A listing in "SW" is thus found by "swahili".
  return [said, ...PLAIN_WORDS.flatMap(([words, typed]) => (words.test(said) ? typed : []))].join(' ');
}
