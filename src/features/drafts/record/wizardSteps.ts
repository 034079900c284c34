// The progress of a report and its next step, derived only from the draft. All screens that show progress, resume a
// draft or ask whether it is finished use this.
import { REPORT_WIZARD_COPY } from '~/i18n/draftsCopy';
import type { NavigationHandle } from '~/navigation/reportNavigation';
import { resetReportStackToRoute } from '~/navigation/reportNavigation';
import type { IncidentStep, ReportDraft, ReportPathway } from './draftRecord';
import { knownAddress } from './knownAddress';

export type ReportWizardRoute = IncidentStep | 'DraftOverview';
export type ReportRouteTarget = { route: ReportWizardRoute; params: { draftId: string; editCompleted?: boolean } };

/**
 * The ids come from the keys of the texts. A new key there stops `ROUTES` from compiling until it
 * has a route.
 */
type VisibleStepId = keyof typeof REPORT_WIZARD_COPY.steps;
type DetailStepId = keyof typeof REPORT_WIZARD_COPY.details;
export type ReportWizardStep<Id extends string = DetailStepId> = {
  id: Id;
  /**
   * Missing for `completion`, which is why the search for the next step passes it over.
   */
  route?: IncidentStep;
  /** Marks the step as done in the draft's `completedSteps`. */
  stepName?: IncidentStep;
  label: string;
  description: string;
  optional?: boolean;
};
export type ReportStepStatus = 'current' | 'complete' | 'skipped' | 'upcoming';

/**
 * The order of these keys is the order of the wizard, because `VISIBLE_IDS` is read from them.
 * Moving a line moves the step in progress, in resuming and in skipping.
 */
const ROUTES: Record<VisibleStepId, IncidentStep> = {
  'what-happened': 'WhatHappened',
  'where-when': 'WhereWhen',
  evidence: 'EvidenceDetail',
  'review-next-step': 'ConsentGate',
};

/**
 * Route and `stepName` are the same for a step with a screen, so what is stored in
 * `completedSteps` are route names and not ids. Only evidence is optional.
 */
function step<Id extends DetailStepId>(id: Id, copy: { label: string; description: string }): ReportWizardStep<Id> {
  const route = id === 'completion' ? undefined : ROUTES[id as VisibleStepId];
  return { id, ...(route && { route, stepName: route }), ...copy, ...(id === 'evidence' && { optional: true }) };
}

const VISIBLE_IDS = Object.keys(ROUTES) as VisibleStepId[];
export const REPORT_WIZARD_STEP_MODEL = VISIBLE_IDS.map((id) => step(id, REPORT_WIZARD_COPY.steps[id]));
/**
 * The visible steps and `completion` after them, with the longer texts. Almost all the rules below
 * run on this list; the visible steps only gather its results.
 */
export const REPORT_WIZARD_DETAIL_STEPS: ReportWizardStep[] = [...VISIBLE_IDS, 'completion' as const].map((id) =>
  step(id, REPORT_WIZARD_COPY.details[id]),
);

/**
 * Leads from a screen to its step. Three screens share `review-next-step`. A name that isn't here,
 * such as the stored step "completed", gives `undefined` and so no current step.
 */
const DETAIL_STEP_OF: Partial<Record<string, DetailStepId>> = {
  WhatHappened: 'what-happened',
  WhereWhen: 'where-when',
  EvidenceDetail: 'evidence',
  ReferralPicker: 'review-next-step',
  EscalationForm: 'review-next-step',
  ConsentGate: 'review-next-step',
  DraftOverview: 'completion',
};
/**
 * `completion` has no place of its own among the visible steps and is counted with the last one.
 */
const visibleStepOf = (id: DetailStepId | undefined): VisibleStepId | undefined =>
  id === 'completion' ? 'review-next-step' : id;

export const REPORT_STEPS_BEFORE_CONSENT: readonly IncidentStep[] = ['WhatHappened', 'WhereWhen', 'EvidenceDetail'];

type PathwayFlow = { route: IncidentStep; currentStep: IncidentStep; requiresNetwork: boolean; queuesOffline: boolean };
const flow = (route: IncidentStep): PathwayFlow => ({
  route,
  currentStep: route,
  requiresNetwork: false,
  queuesOffline: false,
});
/**
 * None of these needs the network, so `canUseReportPathway` answers true for each of them, also
 * offline.
 */
export const REPORT_PATHWAY_FLOW: Record<ReportPathway, PathwayFlow> = {
  'save-private': flow('ConsentGate'),
  'anonymous-map': flow('ConsentGate'),
  referral: flow('ReferralPicker'),
  escalate: flow('EscalationForm'),
};

type MaybeDraft = ReportDraft | null | undefined;
const FINAL_STEPS = ['completed', 'submitted', 'queued'];
const FINAL_STATUSES = ['queued', 'submitted', 'closed'];

/**
 * Either field alone is enough: a draft with the status "closed" is final whatever its step says.
 * No draft at all is not final.
 */
export function isFinalReportDraftState(draft: MaybeDraft): boolean {
  return FINAL_STEPS.includes(draft?.currentStep ?? '') || FINAL_STATUSES.includes(draft?.status ?? '');
}

/** An archived draft counts neither as final nor as editable. */
export function isEditableReportDraft(draft: ReportDraft): boolean {
  return !isFinalReportDraftState(draft) && draft.status !== 'archived';
}

/**
 * The check for an array keeps a draft with a missing or malformed list from throwing; it then
 * counts as nothing completed.
 */
const hasCompleted = (draft: MaybeDraft, name: IncidentStep | undefined) =>
  name !== undefined && Array.isArray(draft?.completedSteps) && draft.completedSteps.includes(name);
const hasWords = (text: string | undefined) => typeof text === 'string' && text.trim() !== '';

function hasEvidence(draft: MaybeDraft): boolean {
  return Boolean(draft?.mediaFiles?.length) || hasWords(draft?.textEvidence);
}

/**
 * Both are needed. A time with no known place is not enough, nor is an address without a time; for
 * the place, any one of address, description, type or coordinates will do.
 */
function hasPlaceAndTime(draft: MaybeDraft): boolean {
  const place = draft?.location;
  const hasPlace =
    hasWords(knownAddress(place)) ||
    hasWords(place?.description) ||
    hasWords(place?.type) ||
    Boolean(place?.coordinates);
  return Boolean(draft?.datetime) && hasPlace;
}

/**
 * The last two steps have no data of their own and are done only when the draft is final. For the
 * others a mark in `completedSteps` comes before the look at the data, so evidence that was
 * skipped counts as done here though there is none. `detailStatus` tells the two apart.
 */
function hasStepData(draft: MaybeDraft, { id, stepName }: ReportWizardStep): boolean {
  if (id === 'review-next-step' || id === 'completion') return isFinalReportDraftState(draft);
  if (hasCompleted(draft, stepName)) return true;
  if (id === 'what-happened') return Boolean(draft?.patterns?.length);
  return id === 'where-when' ? hasPlaceAndTime(draft) : hasEvidence(draft);
}

export function getActiveReportWizardSteps(_draft?: MaybeDraft, _route?: string): readonly ReportWizardStep[] {
  return REPORT_WIZARD_DETAIL_STEPS;
}

const target = (route: ReportWizardRoute, draftId: string): ReportRouteTarget => ({ route, params: { draftId } });

/**
 * Evidence is offered too, although it is optional, until there is some or it is marked as done. A
 * draft with the first two steps done gives `EvidenceDetail`. As the review is done only in a
 * final draft, a draft that isn't final gets at least `ConsentGate`.
 */
export function getNextIncompleteReportStep(draft: ReportDraft): ReportRouteTarget | undefined {
  if (isFinalReportDraftState(draft)) return undefined;
  const next = REPORT_WIZARD_DETAIL_STEPS.find((candidate) => candidate.route && !hasStepData(draft, candidate));
  return next?.route && target(next.route, draft.id);
}

/**
 * The overview is reached only by a final draft, since any other still has a next step.
 */
export function getReportWizardResumeTarget(draft: ReportDraft): ReportRouteTarget {
  return getNextIncompleteReportStep(draft) ?? target('DraftOverview', draft.id);
}

export type OptionalStepSkipTarget = { target: ReportRouteTarget; stepsToComplete: IncidentStep[] };

/** The next screen after skipping an optional step, and the steps that are marked as done. */
export function getOptionalReportStepSkipTarget(draft: MaybeDraft, route: string): OptionalStepSkipTarget | undefined {
  const steps = REPORT_WIZARD_DETAIL_STEPS.filter(({ id }) => id !== 'completion');
  // An unknown route, and the overview whose step was filtered out, give -1. `steps[-1]` is
  // `undefined`, so the check below turns them away.
  const from = steps.findIndex(({ id }) => id === DETAIL_STEP_OF[route]);
  // Skipping must not jump over a gap: each step before this one has to be done first.
  if (!draft || !steps[from]?.optional || !steps.slice(0, from).every((before) => hasStepData(draft, before))) {
    return undefined;
  }
  const next = steps.findIndex(({ optional }, index) => index > from && !optional);
  const nextRoute = steps[next]?.route;
  if (!nextRoute) return undefined;
  // Marks the step itself and any optional ones passed on the way to the next required step. From
  // evidence at 2 to the review at 3 that is just `EvidenceDetail`.
  const stepsToComplete = steps.slice(from, next).flatMap(({ stepName }) => stepName ?? []);
  return { target: target(nextRoute, draft.id), stepsToComplete };
}

type DetailProgress = ReportWizardStep & { status: ReportStepStatus };
export type ReportStepProgress = ReportWizardStep<VisibleStepId> & {
  details: DetailProgress[];
  status: ReportStepStatus;
};
export type ReportProgressSnapshot = {
  steps: ReportStepProgress[];
  /** How many visible steps are done or skipped. */
  completedSteps: number;
  totalSteps: number;
  percentage: number;
  currentStepId?: VisibleStepId;
  nextStep?: ReportRouteTarget;
  /**
   * Follows the final state of the draft and not the count of steps.
   */
  isComplete: boolean;
};

/**
 * The open route comes before the step stored in the draft, which is used when the route is
 * missing or belongs to no step. Each detail step gets its status first, and the visible steps are
 * then summed up from them. Works without a draft as well: nothing is done then, and there is no
 * next step.
 */
export function getReportWizardProgress(draft?: MaybeDraft, route?: string): ReportProgressSnapshot {
  const current = DETAIL_STEP_OF[route ?? ''] ?? DETAIL_STEP_OF[draft?.currentStep ?? ''];
  const currentStepId = visibleStepOf(current);
  const isFinal = isFinalReportDraftState(draft);
  const details = REPORT_WIZARD_DETAIL_STEPS.map((detail) => ({
    ...detail,
    status: detailStatus(detail, draft, current),
  }));
  const steps = REPORT_WIZARD_STEP_MODEL.map((visible) => {
    // The review gathers two details, its own and `completion`; the other steps have one each.
    const own = details.filter(({ id }) => visibleStepOf(id) === visible.id);
    return { ...visible, details: own, status: visibleStatus(visible, own, currentStepId, isFinal) };
  });
  const completedSteps = steps.filter(({ status }) => status === 'complete' || status === 'skipped').length;
  return {
    steps,
    completedSteps,
    totalSteps: steps.length,
    percentage: Math.round((completedSteps / steps.length) * 100),
    currentStepId,
    nextStep: draft ? getNextIncompleteReportStep(draft) : undefined,
    isComplete: isFinal,
  };
}

function detailStatus(
  detail: ReportWizardStep,
  draft: MaybeDraft,
  current: DetailStepId | undefined,
): ReportStepStatus {
  // A step that is open shows as current even when its data is there, unless the draft is final.
  if (detail.id === current && !isFinalReportDraftState(draft)) return 'current';
  if (detail.optional) {
    // Must come before the general check at the end, where the mark in `completedSteps` would make
    // this step complete.
    if (!hasEvidence(draft) && hasCompleted(draft, detail.stepName)) return 'skipped';
    const later = REPORT_WIZARD_DETAIL_STEPS.slice(
      REPORT_WIZARD_DETAIL_STEPS.findIndex(({ id }) => id === detail.id) + 1,
    );
    // Also skipped without a mark, once a later step is done. The later ones are done only in a
    // final draft, so this shows in the details of a report that was sent without evidence.
    if (!hasStepData(draft, detail) && later.some((after) => hasStepData(draft, after))) return 'skipped';
  }
  return hasStepData(draft, detail) ? 'complete' : 'upcoming';
}

function visibleStatus(
  { id, optional }: ReportWizardStep<VisibleStepId>,
  details: DetailProgress[],
  currentStepId: VisibleStepId | undefined,
  isFinal: boolean,
): ReportStepStatus {
  // Comes first, so a sent report shows four complete steps even if its evidence detail says
  // skipped.
  if (isFinal) return 'complete';
  if (id === currentStepId || details.some(({ status }) => status === 'current')) return 'current';
  // Skipped and current details count here as well; only upcoming ones are left out.
  const done = details.filter(({ status }) => status !== 'upcoming');
  if (done.length === 0) return 'upcoming';
  if (done.length < details.length) return 'current';
  return optional && details.some(({ status }) => status === 'skipped') ? 'skipped' : 'complete';
}

/**
 * Only these two pathways have a screen of their own before consent.
 */
const PATHWAY_STEP: Partial<Record<ReportPathway, IncidentStep>> = {
  referral: 'ReferralPicker',
  escalate: 'EscalationForm',
};

/**
 * Gives a new array each time, so a caller can change it without touching the shared list.
 * "referral" gives the three common steps and `ReferralPicker`; no pathway gives just the three.
 */
export function getCompletedStepsBeforeConsent(pathway: ReportPathway | undefined): IncidentStep[] {
  const own = pathway && PATHWAY_STEP[pathway];
  return own ? [...REPORT_STEPS_BEFORE_CONSENT, own] : [...REPORT_STEPS_BEFORE_CONSENT];
}

export function getSubmittedReportSteps(pathway: ReportPathway | undefined): IncidentStep[] {
  return [...getCompletedStepsBeforeConsent(pathway), 'ConsentGate'];
}

export function getReportPathwayDestination(pathway: ReportPathway, draftId: string): ReportRouteTarget {
  return target(REPORT_PATHWAY_FLOW[pathway].route, draftId);
}

export function isReportPathwayOfflineAvailable(pathway: ReportPathway): boolean {
  return !REPORT_PATHWAY_FLOW[pathway].requiresNetwork;
}

export function canUseReportPathway(pathway: ReportPathway, isOnline: boolean): boolean {
  return isOnline || isReportPathwayOfflineAvailable(pathway) || REPORT_PATHWAY_FLOW[pathway].queuesOffline;
}

export type DraftResumeDecision = { kind: 'cases' } | { kind: 'report'; target: ReportRouteTarget };

/**
 * Final drafts are sorted out first, so the fallback to the overview in
 * `getReportWizardResumeTarget` is not used from here.
 */
export function getDraftResumeDecision(draft: ReportDraft): DraftResumeDecision {
  if (isFinalReportDraftState(draft)) return { kind: 'cases' };
  return { kind: 'report', target: getReportWizardResumeTarget(draft) };
}

export function openDraftResume(navigation: NavigationHandle, draft: ReportDraft): void {
  const decision = getDraftResumeDecision(draft);
  if (decision.kind === 'cases') navigation.navigate('Cases');
  else resetReportStackToRoute(navigation, decision.target.route, decision.target.params);
}

/** Of a draft that is not open: the step it goes on with is the current one. */
export function getResumeProgress(draft: MaybeDraft): ReportProgressSnapshot {
  // The next step is passed as if it were the open route, so it wins over the stored
  // `currentStep`. A draft last saved on `WhatHappened` with a pattern chosen shows `WhereWhen` as
  // current.
  return getReportWizardProgress(draft, draft ? getNextIncompleteReportStep(draft)?.route : undefined);
}

/** What a draft holds before anybody has told something in it. */
const BOOKKEEPING = new Set<string>([
  'id',
  'createdAt',
  'updatedAt',
  'lastAutoSave',
  'status',
  'autoSaveEnabled',
  'currentStep',
  'selectedPathway',
] satisfies (keyof ReportDraft)[]);

/** Begun to look at the help listings, and nothing was chosen there: no report that anybody would look for. */
export function isUntouchedReferral(draft: ReportDraft): boolean {
  // Any field outside `BOOKKEEPING` that holds something makes this a report. A new field that is
  // filled in without the person's doing has to be added to that list, or the drafts that were
  // only looked at would appear among the reports.
  return (
    draft.selectedPathway === 'referral' &&
    draft.currentStep === 'ReferralPicker' &&
    Object.entries(draft).every(([key, value]) => BOOKKEEPING.has(key) || isEmpty(value))
  );
}
/**
 * Narrow on purpose of keeping drafts visible: `null`, `false`, 0, an empty object and a text of
 * spaces all count as something.
 */
const isEmpty = (value: unknown) => value === undefined || value === '' || (Array.isArray(value) && value.length === 0);

/**
 * A missing or invalid date becomes 0, so the comparison never yields `NaN` and such drafts go to
 * the end.
 */
const timeOf = (draft: ReportDraft) => new Date(draft.updatedAt ?? 0).getTime() || 0;

export function compareDraftsByUpdatedAtDesc(a: ReportDraft, b: ReportDraft): number {
  return timeOf(b) - timeOf(a);
}

export function getEditableReportDrafts(drafts: readonly ReportDraft[]): ReportDraft[] {
  // `filter` makes a new array, so the sort leaves the caller's list in its order.
  return drafts
    .filter((draft) => isEditableReportDraft(draft) && !isUntouchedReferral(draft))
    .sort(compareDraftsByUpdatedAtDesc);
}

export function getLatestEditableReportDraft(drafts: readonly ReportDraft[]): ReportDraft | null {
  return getEditableReportDrafts(drafts)[0] ?? null;
}
