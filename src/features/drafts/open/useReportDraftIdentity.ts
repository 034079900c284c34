/*
 * Settles which draft id a report screen works on: the route's id comes first, then the remembered
 * active one, then a newly created draft. The hook starts with the route's or a cached id and
 * checks it against storage in an effect, so the id is settled only when `isResolving` is false.
 * The plain functions after it remember an id as active, test an id, and choose where a report
 * goes on.
 */
import { useEffect, useState } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import type { IncidentStep, ReportDraft } from '../record/draftRecord';
import { getReportWizardResumeTarget, type ReportRouteTarget } from '../record/wizardSteps';
import { draftStorage } from '../store/draftStorage';

export type ReportDraftIdentity = { draftId: string | null; isResolving: boolean; error: string | null };
type IdentityOptions = {
  createIfMissing?: boolean;
  initialStep?: IncidentStep;
  /** If the route names no draft, use the one that was last edited. */
  useActiveDraftFallback?: boolean;
};

/** Which draft a screen of the report works on. */
export function useReportDraftIdentity(
  routeDraftId: string | undefined,
  { createIfMissing = false, initialStep = 'WhatHappened', useActiveDraftFallback = true }: IdentityOptions = {},
): ReportDraftIdentity {
  const [identity, setIdentity] = useState<ReportDraftIdentity>(() => ({
    draftId: routeDraftId || (useActiveDraftFallback ? draftStorage.getCachedActiveDraftId() : null),
    isResolving: Boolean(routeDraftId) || useActiveDraftFallback || createIfMissing,
    error: null,
  }));

  useEffect(() => {
    let isCurrent = true;
    // Each call ends resolving and clears the error unless `change` says otherwise. After the
    // effect's cleanup, a late answer for former options is dropped.
    const apply = (change: Partial<ReportDraftIdentity>) =>
      isCurrent && setIdentity((before) => ({ ...before, isResolving: false, error: null, ...change }));
    const create = async (id: string) => {
      await draftStorage.saveDraft({ id, currentStep: initialStep, completedSteps: [] });
      return id;
    };

    async function resolve(): Promise<Partial<ReportDraftIdentity>> {
      if (routeDraftId) {
        const isStored = (await draftStorage.getDraft(routeDraftId)) !== null;
        if (!isStored && !createIfMissing) {
          return { draftId: null, error: DRAFT_COPY.gone };
        }
        if (!isStored) await create(routeDraftId);
        void rememberAsActive(routeDraftId);
        return { draftId: routeDraftId };
      }
      const active = useActiveDraftFallback ? await draftStorage.getActiveDraftId() : null;
      if (active) return { draftId: active };
      if (createIfMissing) return { draftId: await create(draftStorage.generateDraftId()) };
      return { draftId: null, error: useActiveDraftFallback ? DRAFT_COPY.noneActive : null };
    }

    const isWanted = Boolean(routeDraftId) || useActiveDraftFallback || createIfMissing;
    // The initial state counts for the first render only, so changed options must set this again.
    // The former `draftId` stays until the answer comes.
    apply({ isResolving: isWanted });
    if (!isWanted) return;
    resolve().then(apply, (error) => {
      noteFailure('report draft resolution failed', error);
      // Leaves `draftId` alone: after a failed read, the cached or former id stands beside the
      // error.
      apply({ error: DRAFT_COPY.notOpened });
    });
    return () => {
      isCurrent = false;
    };
  }, [routeDraftId, createIfMissing, initialStep, useActiveDraftFallback]);

  return identity;
}

/** Errors are ignored: without the remembered id the newest draft is found by searching. */
export async function rememberAsActive(draftId: string) {
  await draftStorage.setActiveDraftId(draftId).catch(() => {});
}

export function canOpenStatementReview(draftId: unknown): draftId is string {
  // Narrows an unchecked value: `undefined`, a list of ids and an empty string all give false.
  return typeof draftId === 'string' && draftId.length > 0;
}

export function getDraftOverviewContinueTarget(
  draftId: string | null,
  draft: ReportDraft | null,
): ReportRouteTarget | { route: 'Cases' } {
  if (!draftId || !draft) return { route: 'Cases' };
  const resume = getReportWizardResumeTarget(draft);
  // Where resuming would lead to DraftOverview, the report goes on to ConsentGate instead; other
  // targets are passed on unchanged.
  return resume.route === 'DraftOverview' ? { route: 'ConsentGate', params: { draftId } } : resume;
}
