// The English texts of the newer flows. They exist in English only, so a language code changes nothing here.
import { PRIVACY_PAGE } from './buildFacts';
import { formatCopy } from './formatCopy';
import resource from './resources/en.product.v1.json';

export const PRODUCT_COPY_RESOURCE_VERSION = resource.resourceVersion;

export const REPORT_OFFLINE_COPY = resource.report.offline;
export const CASE_SUBMISSION_COPY = resource.caseSubmission;
export const SETUP_COPY = {
  phone: resource.setup.phone,
  privacy: {
    ...resource.setup.privacy,
    policyOpenFailed: formatCopy(resource.setup.privacy.policyOpenFailed, { privacyPage: PRIVACY_PAGE }),
  },
};
export const ACCOUNT_COPY = resource.account;
export const LANGUAGE_ACCESSIBILITY_COPY = { en: resource.accessibility };

export type ReportOfflineCopy = typeof REPORT_OFFLINE_COPY;
export type AccountCopy = typeof ACCOUNT_COPY;

export function getReportOfflineCopy(_languageCode?: string) {
  return REPORT_OFFLINE_COPY;
}

export function getSetupCopy(_languageCode?: string) {
  return SETUP_COPY;
}

export function getAccountCopy(_languageCode?: string) {
  return ACCOUNT_COPY;
}

export function getLanguageAccessibilityCopy(_languageCode?: string) {
  return LANGUAGE_ACCESSIBILITY_COPY.en;
}

export function getModeratedTestCopy(_languageCode?: string) {
  return resource.measurement;
}

/** Says how many older drafts cannot be opened; null when there is nothing to say. */
export function formatUnreadableDraftsMessage(
  count: number,
  copy: Pick<ReportOfflineCopy, 'unreadableDraftsOne' | 'unreadableDraftsMany'> = REPORT_OFFLINE_COPY,
): string | null {
  if (!Number.isFinite(count) || count <= 0) return null;
  if (count === 1) return copy.unreadableDraftsOne;
  return formatCopy(copy.unreadableDraftsMany, { count: Math.floor(count) });
}

export { formatCopy as formatAccountCopy };
