import type { IncidentPattern, ReportDraft } from '~/features/drafts/record/draftRecord';
import { answeredIn, noteAnswered } from '~/features/drafts/record/reportFacts';
import { CONTEXT_TAG_COPY, IMPACT_LEVEL_COPY, INCIDENT_PATTERN_COPY } from '~/i18n/reportCopy';

/** Lists hold ids in the order they were chosen, also ones that this version doesn't know. */
export type WhatHappenedForm = {
  patterns: readonly string[];
  description: string;
  impact: string;
  contextTags: readonly string[];
  witnesses: boolean;
  /** Kept while `witnesses` is off, because it may have been switched off by mistake. */
  witnessDetails: string;
  severity: ImpactLevel;
  /** Every form begins with a severity; only one that was pressed is an answer. */
  isSeverityGiven: boolean;
  immediateHelp: boolean;
};
export type ImpactLevel = keyof typeof IMPACT_LEVEL_COPY;

export const INCIDENT_PATTERNS = Object.keys(INCIDENT_PATTERN_COPY) as IncidentPattern[];
export const CONTEXT_TAGS = Object.keys(CONTEXT_TAG_COPY) as (keyof typeof CONTEXT_TAG_COPY)[];
export const IMPACT_LEVELS = Object.keys(IMPACT_LEVEL_COPY) as ImpactLevel[];
const MOST_PROMPTS = 4;

export function readWhatHappenedForm(draft?: ReportDraft | null): WhatHappenedForm {
  return {
    patterns: draft?.patterns ?? [],
    description: draft?.incidentDescription ?? '',
    impact: draft?.impactSummary ?? '',
    contextTags: splitIds(draft?.followUpAnswers?.coreContext),
    witnesses: draft?.witnesses ?? false,
    witnessDetails: draft?.witnessDetails ?? '',
    severity: draft?.impactLevel ?? 'medium',
    isSeverityGiven: answeredIn(draft ?? {}).includes('impactLevel'),
    immediateHelp: draft?.immediateHelp ?? false,
  };
}

function splitIds(text = ''): string[] {
  return text
    .split(',')
    .map((id) => id.trim())
    .filter(Boolean);
}

/** What the step writes into its draft. Other answers under `followUpAnswers` stay. */
export function buildWhatHappenedFields(form: WhatHappenedForm, draft?: ReportDraft | null) {
  return {
    patterns: [...form.patterns],
    incidentDescription: form.description,
    impactSummary: form.impact,
    witnesses: form.witnesses,
    witnessDetails: form.witnessDetails,
    impactLevel: form.severity,
    answered: noteAnswered(draft, { impactLevel: form.isSeverityGiven }),
    immediateHelp: form.immediateHelp,
    followUpAnswers: { ...draft?.followUpAnswers, coreContext: form.contextTags.join(',') },
  } satisfies Partial<ReportDraft>;
}

/** The same, with the step marked as done. */
export function buildWhatHappenedPatch(form: WhatHappenedForm, draft?: ReportDraft | null) {
  return {
    ...buildWhatHappenedFields(form, draft),
    completedSteps: [...new Set([...(draft?.completedSteps ?? []), 'WhatHappened' as const])],
    currentStep: 'WhereWhen',
  } satisfies Partial<ReportDraft>;
}

/** The second page holds something that the person wrote or chose. */
export function hasDetails({ description, impact, contextTags, witnesses, witnessDetails }: WhatHappenedForm): boolean {
  return (
    witnesses || contextTags.length > 0 || [description, impact, witnessDetails].some((text) => text.trim() !== '')
  );
}

export function toggleId(ids: readonly string[], id: string): string[] {
  return ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];
}

/** Questions that may help to remember, from the chosen patterns in the order they are offered. */
export function followUpPrompts(patterns: readonly string[]): string[] {
  return INCIDENT_PATTERNS.filter((id) => patterns.includes(id))
    .flatMap((id): readonly string[] => INCIDENT_PATTERN_COPY[id].prompts)
    .slice(0, MOST_PROMPTS);
}
