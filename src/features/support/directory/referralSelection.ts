// The provider that a person chose, copied into the draft, and whether the report's details are sent along.
import type {
  ReferralChannel,
  ReferralSelection,
  ReportDraft,
  ReportPathway,
} from '~/features/drafts/record/draftRecord';
import { getCompletedStepsBeforeConsent } from '~/features/drafts/record/wizardSteps';
import { getProviderAvailabilityLabel, getProviderCoverageLabel } from './listingLabels';
import type { CatalogSource, SupportProvider } from './supportProvider';

/**
 * What was picked in the directory, before it is copied. Without a channel the provider is chosen
 * but no way to contact it.
 */
export type ReferralChoice = {
  provider: SupportProvider;
  channel?: ReferralChannel;
  includeBrief: boolean;
  catalogSource: CatalogSource;
  catalogLastUpdated?: string | null;
};

/**
 * Copies the provider's details as they are at this moment, so the referral can still be described
 * after the listing has changed or gone. The phone is that of the chosen channel; the provider's
 * general number is used only when no channel is chosen.
 */
export function buildReferralSelectionData(choice: ReferralChoice, selectedAt: string): ReferralSelection {
  const { provider, channel, catalogLastUpdated } = choice;
  return withoutEmpty({
    providerId: provider.id,
    providerName: provider.name,
    providerType: provider.type,
    selectedChannel: channel,
    contactStatus: provider.contactStatus,
    includeBrief: choice.includeBrief,
    phone: channel ? provider.channels[channel] : provider.phone,
    address: provider.address,
    serviceScope: provider.services,
    coverage: getProviderCoverageLabel(provider),
    availability: getProviderAvailabilityLabel(provider),
    safetyPhrase: provider.safetyPhrase,
    reviewStatus: provider.metadata.reviewStatus,
    catalogSource: choice.catalogSource,
    catalogLastUpdated: catalogLastUpdated ?? undefined,
    catalogPackVersion: provider.packVersion,
    listingExpiresAt: provider.expiresAt,
    selectedAt,
  });
}

/**
 * Only undefined is dropped. False, null and empty strings stay, so a refused brief is still
 * recorded as false. The cast keeps the full type, although an optional key may now be absent.
 */
const withoutEmpty = <Fields extends object>(fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields;

/** The fields to save. An earlier contact channel is removed if none is chosen now. */
export function buildReferralDraftUpdate(draftId: string, choice: ReferralChoice, at = new Date()) {
  // The channel stays here as a key even when it is undefined, unlike in the selection, where such
  // keys are removed. One moment, "at", serves both as the time of the choice and as the time of
  // the update.
  return {
    id: draftId,
    selectedPathway: 'referral',
    selectedProvider: choice.provider.id,
    selectedChannel: choice.channel,
    includeBrief: choice.includeBrief,
    referralSelection: buildReferralSelectionData(choice, at.toISOString()),
    completedSteps: getCompletedStepsBeforeConsent('referral'),
    currentStep: 'ConsentGate',
    updatedAt: at,
  } satisfies Partial<ReportDraft>;
}

type BriefChoice = Pick<ReportDraft, 'referralSelection' | 'includeBrief'>;

/**
 * The answer frozen with the referral wins over the one on the draft: false there and true on the
 * draft gives false. If neither holds an answer, the brief is included.
 */
export function shouldIncludeReferralBrief({ referralSelection, includeBrief }: BriefChoice): boolean {
  const chosen = referralSelection?.includeBrief;
  return typeof chosen === 'boolean' ? chosen : includeBrief !== false;
}

/**
 * A report for the anonymous map never takes the details along. Other pathways, and a draft with
 * none yet, do so whatever was answered; only a referral asks for the choice.
 */
export function shouldIncludeDraftBriefDetails(pathway: ReportPathway | undefined, draft: BriefChoice): boolean {
  if (pathway === 'anonymous-map') return false;
  return pathway !== 'referral' || shouldIncludeReferralBrief(draft);
}
