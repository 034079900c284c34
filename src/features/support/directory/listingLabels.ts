/*
 * Makes the short texts on a listing from a provider's fields, giving `undefined` or a general
 * wording where a field is blank, so that no empty line is shown.
 */
import { LISTING_COPY } from '~/i18n/referralCopy';
import type { SupportProvider } from './supportProvider';

/** Shown when the distance is unknown. */
export const NO_DISTANCE = '—';

export function getProviderCoverageLabel({ address, distance }: SupportProvider): string | undefined {
  // Without a known distance the address stands alone, with no dash trailing after it.
  const parts = [address, distance === NO_DISTANCE ? '' : distance];
  return parts.filter(Boolean).join(' - ') || undefined;
}

export function getProviderAvailabilityLabel({ hours }: SupportProvider): string | undefined {
  return hours.trim() || undefined;
}

export function getProviderReviewLabel({ metadata }: SupportProvider): string {
  return metadata.reviewStatus.trim() || LISTING_COPY.unreviewed;
}

export function isSourceLinkedProvider({ metadata }: SupportProvider): boolean {
  return metadata.sources.length > 0;
}
