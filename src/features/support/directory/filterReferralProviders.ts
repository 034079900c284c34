import { NO_DISTANCE } from './listingLabels';
import type { SupportProvider } from './supportProvider';

export type ReferralFilterChip = { id: string; active: boolean };

const NEAR_KM = 2;

const CHIPS: Readonly<Record<string, (provider: SupportProvider) => boolean>> = {
  open: ({ isOpen }) => isOpen,
  hotline: ({ type }) => type === 'Hotline',
  gbv: ({ type }) => type === 'GBV center',
  legal: ({ type }) => type === 'Legal aid',
  counselling: ({ services }) => services.some((service) => service.toLowerCase().includes('counsel')),
  near: ({ distance }) => distance !== NO_DISTANCE && Number.parseFloat(distance) < NEAR_KM,
};

/** Keeps providers that contain the query and match every active filter. */
export function filterReferralProviders(
  providers: readonly SupportProvider[],
  query: string,
  chips: readonly ReferralFilterChip[],
): SupportProvider[] {
  const wanted = query.trim().toLowerCase();
  const tests = chips.flatMap(({ id, active }) => (active && Object.hasOwn(CHIPS, id) ? (CHIPS[id] ?? []) : []));
  return providers.filter(
    (provider) => searchText(provider).includes(wanted) && tests.every((passes) => passes(provider)),
  );
}

function searchText(provider: SupportProvider): string {
  const { name, type, address, eligibility, safetyPhrase, metadata, services, languages } = provider;
  const { reviewStatus, notes } = metadata;
  return [name, type, address, eligibility, safetyPhrase, reviewStatus, notes, ...services, ...languages]
    .filter(Boolean)
    .join(' ')
    .toLowerCase();
}
