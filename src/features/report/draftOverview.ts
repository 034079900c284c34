// What the overview of a draft says about its four steps and about how it is kept.

import type { OpenReport } from '~/features/drafts/open/useReport';
import type { IncidentStep } from '~/features/drafts/record/draftRecord';
import type { ReportProgressSnapshot, ReportStepProgress } from '~/features/drafts/record/wizardSteps';
import { DRAFT_OVERVIEW_COPY as COPY, REPORT_STEP_COPY } from '~/i18n/reportCopy';
import type { IconName } from '~/ui/text/Icon';
import type { SemanticTone } from '~/ui/theme/tonePalette';
import { formatClock } from './formatClock';

export type OverviewCard = {
  /**
   * Typing the id by the keys of the copy makes the compiler reject a card that has no words of
   * its own.
   */
  id: keyof typeof COPY.cards;
  route: IncidentStep;
  step: ReportStepProgress['id'];
  tone: SemanticTone;
  icon: IconName;
};

/**
 * The route is where a card leads, while the step is the id under which progress is looked up. The
 * two are spelled differently, as in 'WhereWhen' and 'where-when', so a new card needs both.
 */
export const OVERVIEW_CARDS: readonly OverviewCard[] = [
  { id: 'story', route: 'WhatHappened', step: 'what-happened', tone: 'primary', icon: 'pencil-outline' },
  { id: 'place', route: 'WhereWhen', step: 'where-when', tone: 'support', icon: 'location-outline' },
  { id: 'evidence', route: 'EvidenceDetail', step: 'evidence', tone: 'evidence', icon: 'images-outline' },
  { id: 'review', route: 'ConsentGate', step: 'review-next-step', tone: 'privacy', icon: 'shield-checkmark-outline' },
];

/**
 * Gives undefined when the snapshot has no such step, so both callers bring their own fallback.
 */
const stepOf = (card: OverviewCard, { steps }: ReportProgressSnapshot) => steps.find(({ id }) => id === card.step);

export type OverviewCardStatus = 'complete' | 'current' | 'upcoming';

/** A step that was skipped is as settled as one that was answered. */
export function cardStatus(card: OverviewCard, progress: ReportProgressSnapshot): OverviewCardStatus {
  // A step that the snapshot lacks counts as upcoming, and its card then has no detail lines
  // either.
  const status = stepOf(card, progress)?.status ?? 'upcoming';
  return status === 'skipped' ? 'complete' : status;
}

export function cardDetails(card: OverviewCard, progress: ReportProgressSnapshot): string[] {
  const details = stepOf(card, progress)?.details ?? [];
  return details.map(
    ({ label, description, status, optional }) =>
      COPY.stepLine(label, description, COPY.states[status]) + (optional ? COPY.optional : ''),
  );
}

/**
 * The order of the checks is the order of importance: an error hides everything else, and unsaved
 * changes hide the time of the last save. Without a lastSaved the draft's own updatedAt is used,
 * and when neither gives a clock the line says saved without a time.
 */
export function saveLine(report: OpenReport): string {
  if (report.error) {
    return report.presence === 'unreadable' ? `${report.error}. ${REPORT_STEP_COPY.unreadableMessage}` : report.error;
  }
  if (report.presence === 'opening') return COPY.opening;
  if (report.isSaving || report.hasUnsavedChanges) return COPY.saving;
  const clock = formatClock(report.lastSaved ?? report.draftData?.updatedAt);
  return clock ? COPY.lastSaved(clock) : COPY.saved;
}
