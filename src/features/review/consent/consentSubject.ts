/*
 * Gathers in one object what the review needs to know about a report and the chosen next step, so
 * that the rows do not work it out each for themselves. The draft first goes through reportFacts,
 * and the channel, the packet, the brief and the evidence are then read from that result. What
 * will be sent is settled before the evidence, because it decides which files are described.
 */
import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { reportFacts } from '~/features/drafts/record/reportFacts';
import { shouldIncludeReferralBrief } from '~/features/support/directory/referralSelection';
import type { SupportProvider } from '~/features/support/directory/supportProvider';
import { buildEscalationPacket, type EscalationPacket } from '~/features/support/packet/escalationPacket';
import { CHANNEL_LABELS } from '~/i18n/referralCopy';
import { type ConsentFact, evidenceFact } from './consentFacts';
import { type ConsentSending, evidenceToSend, resolveConsentSending } from './consentSending';

export type AnonymousSignalSharing = { enabled: boolean; consentVersion: string | null };

export type ConsentSummaryInput = {
  draft: ReportDraft | null;
  pathway: ReportPathway;
  isOnline: boolean;
  catalogProvider?: SupportProvider | null;
  anonymousSignalSharing?: AnonymousSignalSharing;
  /** Whether confirmed reports are sent to KoraLune now. */
  isSendingOn?: boolean;
  /** The partner that gets the report, too. */
  sharesWith?: string | null;
};

/** The input, and what several of the texts need of it. */
export type ConsentSubject = Omit<ConsentSummaryInput, 'draft'> & {
  draft: ReportDraft;
  sharesSignals: boolean;
  sends: ConsentSending;
  /**
   * Built for 'escalate' and null for the other pathways.
   */
  packet: EscalationPacket | null;
  provider: string | undefined;
  channel: string | undefined;
  hasBrief: boolean;
  /** The files that the chosen way concerns. */
  evidence: ConsentFact;
};

/**
 * The caller must have a draft at hand and must have decided already whether signals are shared.
 */
export function readConsentSubject(
  input: Omit<ConsentSummaryInput, 'draft'> & { draft: ReportDraft; sharesSignals: boolean },
): ConsentSubject {
  const { pathway, catalogProvider } = input;
  const draft = reportFacts(input.draft);
  const selection = draft.referralSelection;
  const channel = chosenChannel(draft);
  // Shared signals take precedence over the pathway. A missing isSendingOn counts as off.
  const sends = input.sharesSignals ? 'signals' : resolveConsentSending(draft, pathway, input.isSendingOn === true);
  // Of the pathways, only 'escalate' sends files, so a referral that sends its report still
  // describes the files that are here.
  const areFilesSent = pathway === 'escalate' && sends !== 'nothing';
  const filesHere = (draft.mediaFiles ?? []).filter(({ isMissing }) => !isMissing);
  // The input is spread first so that the prepared draft replaces the raw one. In the other order
  // the rows would read the raw draft while the packet came from the prepared one.
  return {
    ...input,
    draft,
    sends,
    packet: pathway === 'escalate' ? buildEscalationPacket(draft) : null,
    provider: selection?.providerName ?? catalogProvider?.name,
    channel: channel && CHANNEL_LABELS[channel],
    hasBrief: pathway !== 'referral' || shouldIncludeReferralBrief(draft),
    evidence: evidenceFact(draft, areFilesSent ? evidenceToSend(draft) : filesHere, {
      staysLocal: pathway === 'save-private',
      isSent: areFilesSent,
    }),
  };
}
