// Loads what the review tells of: the draft and the chosen next step. If several loads overlap, the latest
// counts.
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { lookUntilRead } from '~/core/storage/readAgain';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { isFinalReportDraftState } from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { getProvidersLocalOnly } from '~/features/support/directory/supportCatalog';
import type { SupportProvider } from '~/features/support/directory/supportProvider';
import { getMobileRsiSignalDecision } from '~/features/support/packet/signalDecision';
import type { AnonymousSignalSharing } from './consentSubject';
import { resolveReviewPathway } from './reviewPathway';

type Review = {
  draft: ReportDraft;
  pathway: ReportPathway;
  /** There is nothing to agree to. */
  isFinal: boolean;
  catalogProvider: SupportProvider | null;
  anonymousSignalSharing: AnonymousSignalSharing;
};

const PATHWAYS: readonly unknown[] = ['save-private', 'anonymous-map', 'referral', 'escalate'];

function normalizeStoredPathway(value: unknown): ReportPathway | null {
  return PATHWAYS.includes(value) ? (value as ReportPathway) : null;
}

type Options = {
  /** Known only once `isResolving` is false. */
  draftId: string | null;
  isResolving: boolean;
  initialPathway: string | undefined;
  editCompleted: boolean;
  onFinal: (draft: ReportDraft) => void;
  /** The draft that was asked for is no longer there. */
  recoverMissingDraft: () => Promise<void>;
};

export function useConsentReview({
  draftId,
  isResolving,
  initialPathway,
  editCompleted,
  onFinal,
  recoverMissingDraft,
}: Options) {
  const [chosen, setChosen] = useState(() => normalizeStoredPathway(initialPathway));
  const [review, setReview] = useState<Review | null>(null);
  const [isLoading, setLoading] = useState(true);
  /** Increases each time the person opens the screen or has to read it again. */
  const [visit, setVisit] = useState(0);
  /** The phone can't read the report now. That is not a report that is gone. */
  const [hasFailed, setFailed] = useState(false);
  const look = useRef(0);

  const loadConsentReview = useCallback(async () => {
    look.current += 1;
    const mine = look.current;
    const isLatest = () => mine === look.current;
    setLoading(true);
    if (isResolving) return;
    let next: Review | null = null;
    let isUnread = false;
    try {
      const draft = draftId ? await draftStorage.getDraft(draftId) : null;
      if (!isLatest()) return;
      if (draft) {
        const isFinal = !editCompleted && isFinalReportDraftState(draft);
        const pathway = resolveReviewPathway(chosen, normalizeStoredPathway(draft.selectedPathway));
        const catalogProvider = pathway === 'referral' && !isFinal ? await findProvider(draft) : null;
        if (!isLatest()) return;
        const { enabled, config } = getMobileRsiSignalDecision();
        const anonymousSignalSharing = { enabled, consentVersion: enabled ? config.consentVersion : null };
        next = { draft, pathway, isFinal, catalogProvider, anonymousSignalSharing };
        if (isFinal) onFinal(draft);
      } else if (draftId) await recoverMissingDraft();
    } catch (error) {
      noteFailure('consent summary load failed', error);
      isUnread = draftId !== null;
    }
    if (!isLatest()) return;
    setFailed(isUnread);
    setReview(next);
    setLoading(false);
  }, [draftId, isResolving, editCompleted, chosen, onFinal, recoverMissingDraft]);

  useEffect(() => {
    if (!hasFailed || !draftId) return;
    return lookUntilRead(
      () => draftStorage.getDraft(draftId),
      () => void loadConsentReview(),
    );
  }, [hasFailed, draftId, loadConsentReview]);

  useFocusEffect(useCallback(() => setVisit((before) => before + 1), []));
  useFocusEffect(
    useCallback(() => {
      captureMeasurementEvent({
        name: 'consent_review',
        screenId: 'consent-gate',
        taskId: 'consent-review',
        outcome: 'started',
      });
      void loadConsentReview();
      return () => {
        look.current += 1;
      };
    }, [loadConsentReview]),
  );

  return {
    review,
    isLoading,
    isMissing: !isLoading && !review && !hasFailed,
    hasFailed: !review && hasFailed,
    visit,
    choose: setChosen,
    /** Shows a newer copy of the draft. */
    hold: (draft: ReportDraft) => setReview((before) => before && { ...before, draft }),
    /** Unticks the checkbox. */
    readAnew: () => {
      setVisit((before) => before + 1);
      return loadConsentReview();
    },
  };
}

/** If the listing can't be read, the summary leaves it out. */
async function findProvider({ referralSelection, selectedProvider }: ReportDraft): Promise<SupportProvider | null> {
  const id = referralSelection?.providerId ?? selectedProvider;
  if (!id) return null;
  try {
    return (await getProvidersLocalOnly()).find((provider) => provider.id === id) ?? null;
  } catch (error) {
    warnOfFailure('consent provider lookup failed', error);
    return null;
  }
}
