/*
 * Builds the setup texts once, on load, filling the privacy page's address into one notice and
 * passing the others through unchanged.
 */
import { PRIVACY_PAGE } from './buildFacts';
import { formatCopy } from './formatCopy';
import resource from './resources/en.product.v1/setup.json';

export const SETUP_COPY = {
  phone: resource.phone,
  privacy: {
    ...resource.privacy,
    policyOpenFailed: formatCopy(resource.privacy.policyOpenFailed, { privacyPage: PRIVACY_PAGE }),
  },
};

/** They exist in English only. */
export const getSetupCopy = (_languageCode?: string) => SETUP_COPY;
