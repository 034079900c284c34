// What "Report status" says: of the report if it is on this phone, otherwise of the case at the server.
import { useEffect, useState } from 'react';
import { isValidUuid } from '~/core/uuid';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { hasCase } from '~/features/drafts/record/reportCases';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { NotSignedInError } from '~/features/session/ownedApiToken';
import { getRequestedPartnerSharing } from '~/features/support/partners/requestedPartnerSharing';
import {
  buildSubmissionConfirmationCopy,
  type SubmissionConfirmationCopy,
} from '~/features/support/partners/submissionConfirmation';
import { CASE_DETAIL_LOAD_COPY, CASE_CONFIRMATION_COPY as COPY, STOP_SHARING_COPY } from '~/i18n/casesCopy';
import { withPartnerName } from '~/i18n/partnerCopy';
import { fetchCaseById } from '../caseApi';
import { resolveConfirmationState } from '../state/confirmationState';
import { describeReportState } from '../state/describeReportState';
import { describeMissingFiles } from '../state/presentReport';
import { getReportState, isBehindAnother, type Remedy, type ReportState } from '../state/reportState';
import { useWithSending } from '../useWithSending';
import { getSharingOfCase } from './getSharingOfCase';
import { useStopAsked } from './useStopAsked';

export type ReportStatus = {
  look: 'sent' | 'waiting' | 'trouble';
  texts: SubmissionConfirmationCopy;
  /** Missing where there is nothing to open. */
  caseId?: string;
  /** That id is the case's own: KoraLune has it. */
  hasCase?: boolean;
  draft: ReportDraft | null;
  remedy?: Remedy;
  /** The title of the button that helps. */
  action?: string | undefined;
  /** Looks for the case again. */
  retry?: () => void;
};
type Asked = { caseId: string; draftId: string | undefined; isOffline: boolean };

const only = (texts: Pick<SubmissionConfirmationCopy, 'statusLabel' | 'title' | 'subtitle'>) => ({
  ...texts,
  reference: null,
  referenceHint: null,
  callbackNote: null,
});

export function useReportStatus({ caseId, draftId, isOffline }: Asked): ReportStatus {
  const known = useWithSending(draftId ?? caseId, () => findReport(caseId, draftId));
  const draft = known?.reports ?? null;
  const became = draft && known?.sending && getReportState(draft, known.sending);
  // An earlier next step has a case of its own, which says nothing of this one.
  const isAnother = became?.kind !== 'arrived' && became?.arrived?.pathway !== draft?.pathwayConsent?.pathway;
  const arrived = isAnother ? undefined : became?.arrived;
  const sharing = getSharingOfCase(draft, arrived?.caseId ?? draft?.id);
  const { isAsked } = useStopAsked(sharing);
  const search = useCaseSearch(draft === null && draftId === undefined ? caseId : null);
  if (draft === null && draftId === undefined && search.found !== 'case') return { draft, ...describeSearch(search) };
  if (known && !draft && draftId !== undefined) return { draft, ...describeSearch({ ...search, found: 'nothing' }) };

  const told = resolveConfirmationState({
    draft,
    // A report that was just queued is shown as waiting until its draft says that it has arrived.
    routeIsOffline: isOffline || draftId !== undefined,
    routeCaseId: caseId,
  });
  if (became && draft && ['not_sent', 'held_back', 'on_phone'].includes(became.kind) && !arrived) {
    return { look: 'trouble', draft, caseId: draft.id, ...describeTrouble(became) };
  }
  if (became && (became.kind === 'on_its_way' || isBehindAnother(became)) && draft && !arrived) {
    const { label, sentence } = describeReportState(became);
    const texts = only({ statusLabel: label, title: label, subtitle: sentence });
    return { look: 'waiting', draft, caseId: draft.id, texts };
  }
  const missing = became?.onlyFiles && became.kind !== 'arrived' ? describeReportState(became) : null;
  const isQueued = arrived ? false : told.queued;
  const texts = buildSubmissionConfirmationCopy({
    isOffline: isQueued,
    // A partner that has an earlier next step gets nothing of this one.
    sharing: draft && (isQueued ? getRequestedPartnerSharing(draft, draft.pathwayConsent?.pathway) : sharing),
    // As long as the partner is being stopped, it neither has the report for good nor lost it. One that has only an earlier next
    // step isn't spoken of.
    sharingKnown: draft !== null && !isAsked && (isQueued || sharing === draft.partnerSharing),
  });
  const partner = getPartnerSharingCopyFor(draft?.partnerSharing?.partnerStableId).partnerShortName;
  const notes = [
    isAsked && withPartnerName(STOP_SHARING_COPY.asked, partner),
    missing?.sentence ?? (arrived && describeMissingFiles(arrived)),
  ].filter(Boolean);
  const openId = arrived?.caseId ?? told.caseId;
  return {
    look: isQueued ? 'waiting' : 'sent',
    draft,
    caseId: openId,
    hasCase: !isQueued && openId !== draft?.id,
    ...(missing?.action && became && { remedy: describeTrouble(became).remedy, action: missing.action }),
    texts: { ...texts, subtitle: [texts.subtitle, ...notes].join(' ') },
  };
}

async function findReport(caseId: string, draftId: string | undefined): Promise<ReportDraft | undefined> {
  if (draftId) return (await draftStorage.getDraft(draftId)) ?? undefined;
  return (await draftStorage.getAllDrafts()).find((each) => each.id === caseId || hasCase(each, caseId));
}

function describeTrouble(state: ReportState) {
  const { label, sentence, action } = describeReportState(state);
  const remedy = state.kind === 'not_sent' ? 'review' : state.kind === 'held_back' ? state.remedy : null;
  return { texts: only({ statusLabel: label, title: label, subtitle: sentence }), remedy, action };
}

type Search = { found: 'case' | 'nothing' | 'no_answer' | null; retry: () => void };

function describeSearch({ found, retry }: Search) {
  const { unreachableTitle, unreachableBody, notFoundTitle, retry: action } = CASE_DETAIL_LOAD_COPY;
  if (found === null) return { look: 'waiting', texts: only(COPY.looking) } as const;
  if (found === 'nothing') return { look: 'trouble', texts: only({ title: notFoundTitle, ...COPY.missing }) } as const;
  const texts = only({ statusLabel: COPY.unreachable, title: unreachableTitle, subtitle: unreachableBody });
  return { look: 'trouble', texts, action, retry } as const;
}

/** Asks the server whether it has the case; without an id there is nothing to ask. */
function useCaseSearch(caseId: string | null): Search {
  const [answer, setAnswer] = useState<{ about: string; found: Search['found'] } | null>(null);
  const [tries, setTries] = useState(0);
  const found = answer?.about === caseId ? answer.found : null;
  useEffect(() => {
    // "Try again" searches once more.
    void tries;
    if (caseId === null) return;
    let isCurrent = true;
    const tell = (found: Search['found']) => isCurrent && setAnswer({ about: caseId, found });
    const search = isValidUuid(caseId) ? fetchCaseById(caseId) : Promise.resolve(null);
    search.then(
      (record) => tell(record ? 'case' : 'nothing'),
      (error) => tell(error instanceof NotSignedInError ? 'nothing' : 'no_answer'),
    );
    return () => {
      isCurrent = false;
    };
  }, [caseId, tries]);
  function retry() {
    setAnswer(null);
    setTries(tries + 1);
  }
  return { found, retry };
}
