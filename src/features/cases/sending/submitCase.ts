// Sends one report as the person agreed, and notes the progress in the draft, so that another attempt continues there.

import { getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { ApiError } from '~/core/server/request';
import { assertActivePathwayConsent, PATHWAY_CONSENT_VERSION } from '~/features/consents/consentLedger';
import { noteMissingFiles } from '~/features/drafts/files/missingFiles';
import type { EvidenceMediaFile, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { hasFileArrived } from '~/features/drafts/record/hasFileArrived';
import { getCaseIdFor, withCase } from '~/features/drafts/record/reportCases';
import { connectAsChosen } from '~/features/session/laterConnection';
import { leaveUnfinishedCase } from '~/features/session/leaveUnfinishedCases';
import { NotSignedInError, requireOwnedApiToken } from '~/features/session/ownedApiToken';
import { getRequestedPartnerSharing } from '~/features/support/partners/requestedPartnerSharing';
import { fetchCaseById, fetchCases } from '../caseApi';
import type { CaseAttachment, CaseRecord } from '../caseRecords';
import { CaseEvidenceUploadError, isTakenBack, UnreachableError } from '../submissionErrors';
import { buildCaseSummary } from './caseWorkflow';
import { type CreatedCase, createCaseOnApi, type PartnerSharingOutcome, releaseLeftoverConsents } from './createCase';
import { DraftOnTheWay, onThisPhone, type SendingWatch } from './draftOnTheWay';
import { guessMimeType } from './evidenceMimeTypes';
import { findUploadedAttachment, uploadAttachmentToApi } from './uploadAttachment';

/**
 * caseRecord is null only for 'save-private', where no case is made. attachments leaves out files
 * that arrived in an earlier attempt, so an empty list does not mean a case without files.
 */
export type SubmitCaseResult = {
  caseRecord: CaseRecord | null;
  /** The files that this call uploaded. */
  attachments: CaseAttachment[];
  partnerSharing: PartnerSharingOutcome;
};

/**
 * For callers that follow nothing: its check never throws, and the report counts as wanted to the
 * end.
 */
const UNWATCHED: SendingWatch = { check: () => {}, isWanted: () => true };

/**
 * Status 'submitted' is written last, so an error in any earlier step leaves the draft without it.
 * What was noted on the way, such as the case id and each uploaded file, lets the next call skip
 * those steps.
 */
export async function submitCase({
  draft: given,
  pathway,
  watch = UNWATCHED,
}: {
  draft: ReportDraft;
  pathway: ReportPathway;
  watch?: SendingWatch;
}): Promise<SubmitCaseResult> {
  const report = new DraftOnTheWay(given, watch);
  // Ends before the consent and account checks, because only the draft is written here.
  if (pathway === 'save-private') {
    await report.write({ status: 'submitted' });
    return { caseRecord: null, attachments: [], partnerSharing: { status: 'not_requested' } };
  }
  if (pathway === 'anonymous-map') {
    throw new Error(
      'Anonymous map submission is unavailable until coarse-location and privacy-threshold approval is configured.',
    );
  }
  await report.check();
  await assertConsent(given, pathway);
  await requireAccount(given, report);

  // Only escalated reports upload files, so a referral skips this look at the phone. From here on
  // draft is used instead of given, since it may carry new missing marks.
  const draft = pathway === 'escalate' ? await withoutMissingFiles(given, report) : given;
  const caseId = getCaseIdFor(draft, pathway);
  const { caseRecord, partnerSharing } = caseId
    ? await reuseCase(draft, pathway, caseId, report)
    : await createCaseOnApi(draft, pathway, report);
  const attachments = pathway === 'escalate' ? await uploadEvidence(draft, caseRecord.id, report) : [];
  // Builds on the stored draft and not on the copy the sending began with, which may be older by
  // now.
  await report.write((stored) => ({
    ...withCase(stored, caseRecord.id, pathway),
    status: 'submitted',
    caseSubmissionError: undefined,
  }));
  return { caseRecord, attachments, partnerSharing };
}

async function requireAccount({ pathwayConsent }: ReportDraft, report: DraftOnTheWay): Promise<void> {
  try {
    await requireOwnedApiToken();
  } catch (error) {
    // A busy keystore says nothing about who is signed in.
    if (!(error instanceof NotSignedInError)) throw new UnreachableError(error);
    if (!pathwayConsent?.isToConnect) throw error;
    // Once the connection stands, sending goes on in the same call. Otherwise isToConnect is
    // switched off below, so that the next attempt fails at once with NotSignedInError instead of
    // connecting again.
    if (await onThisPhone(connectAsChosen())) return;
    await report.write(({ pathwayConsent: now }) => ({ pathwayConsent: now && { ...now, isToConnect: false } }));
    throw error;
  }
}

async function assertConsent({ pathwayConsent }: ReportDraft, pathway: ReportPathway): Promise<void> {
  // All three must match before the ledger is asked: a consent given for 'referral' does not cover
  // 'escalate', and one with another version has to be given anew.
  const isCurrent =
    pathwayConsent?.purpose === 'pathway_submission' &&
    pathwayConsent.version === PATHWAY_CONSENT_VERSION &&
    pathwayConsent.pathway === pathway;
  if (!isCurrent) throw new Error('A current pathway-specific consent checkpoint is required before submission.');
  await assertActivePathwayConsent(pathwayConsent);
}

async function reuseCase(
  draft: ReportDraft,
  pathway: 'referral' | 'escalate',
  id: string,
  report: DraftOnTheWay,
): Promise<CreatedCase> {
  await releaseLeftoverConsents(draft, report);
  // The record is put together from the draft, without fetching the case. If the server no longer
  // knows it, that shows as a 404 during the uploads, which uploadEvidence deals with.
  return {
    caseRecord: {
      id,
      draftId: draft.id,
      pathway,
      status: 'submitted',
      summary: buildCaseSummary(draft, pathway),
      createdAt: draft.createdAt,
      updatedAt: new Date(),
    },
    partnerSharing: partnerSharingResultFromDraft(draft, pathway),
  };
}

function partnerSharingResultFromDraft(draft: ReportDraft, pathway: ReportPathway): PartnerSharingOutcome {
  const { partnerSharing } = draft;
  // A withdrawal outranks any stored outcome: even a sharing that was already routed is reported
  // as 'withdrawn'.
  if (partnerSharing?.withdrawnAt) return { status: partnerSharing.requested ? 'withdrawn' : 'not_requested' };
  const outcome = getRequestedPartnerSharing(draft, pathway)?.outcome;
  if (outcome?.status === 'routed') {
    const { at: _, ...routed } = outcome;
    return routed;
  }
  return { status: outcome?.status === 'unavailable' ? 'unavailable' : 'not_requested' };
}

/** What lies on another phone can't go along, and keeps nothing else here. */
async function withoutMissingFiles(draft: ReportDraft, report: DraftOnTheWay): Promise<ReportDraft> {
  const before = draft.mediaFiles ?? [];
  const noted = await onThisPhone(noteMissingFiles(before));
  // Compares by index, so noteMissingFiles has to keep order and length. With no mark changed,
  // nothing is written and the same draft goes on.
  if (noted.every(({ isMissing }, index) => isMissing === before[index]?.isMissing)) return draft;
  const missing = noted.filter(({ isMissing }) => isMissing).map(({ id }) => id);
  // Each old mark is dropped first and set again only for ids missing now, so a file that has
  // turned up again loses its mark.
  return report.write(({ mediaFiles = [] }) => ({
    mediaFiles: mediaFiles.map(({ isMissing: _, ...file }) =>
      missing.includes(file.id) ? { ...file, isMissing: true } : file,
    ),
  }));
}

/** The smallest file first, since a long video may be cut off for days. If one fails, the others are still uploaded. */
async function uploadEvidence(draft: ReportDraft, caseId: string, report: DraftOnTheWay): Promise<CaseAttachment[]> {
  // The position is taken before sorting, so it stays the file's place in the draft. Sizes 900, 40
  // and 300 are sent as 40, 300, 900 with positions 1, 2, 0.
  const waiting = (draft.mediaFiles ?? [])
    .map((media, position) => ({ media, position }))
    .filter(({ media }) => !hasFileArrived(media) && !media.isMissing)
    .sort((one, other) => one.media.size - other.media.size);
  if (waiting.length === 0) return [];
  const uploaded: CaseAttachment[] = [];
  const failures: unknown[] = [];
  for (const { media, position } of waiting) {
    // Stands outside the try, so that an error from it ends the whole upload instead of counting
    // as one failed file.
    await report.check();
    // Finds the file by id in the stored draft. If it has been removed there meanwhile, the list
    // stays as it is.
    const note = (change: Partial<EvidenceMediaFile>) =>
      report.write(({ mediaFiles = [] }) => ({
        mediaFiles: mediaFiles.map((item) => (item.id === media.id ? { ...item, ...change } : item)),
      }));
    try {
      // An id without a noted arrival means an earlier attempt was cut off. If the server has that
      // attachment, only the note is made up for and nothing is sent twice.
      const earlier = media.attachmentId ? await findUploadedAttachment(caseId, media.attachmentId) : null;
      const { attachment, mimeType } = earlier
        ? { attachment: earlier, mimeType: guessMimeType(media) }
        : await uploadAttachmentToApi({
            caseId,
            media,
            pathway: 'escalate',
            position,
            privacySettings: draft.privacySettings,
            redactionLevel: draft.escalationData?.redactionLevel,
            onAnnounced: (attachmentId) => note({ attachmentId }),
            check: () => report.check(),
          });
      uploaded.push(attachment);
      await note({
        attachmentId: attachment.id,
        mimeType,
        uploadedAt: new Date(),
        uploadStatus: 'uploaded',
        uploadError: undefined,
      });
    } catch (error) {
      // A report taken back must stop at once, whereas other errors are collected so that the
      // remaining files get their turn.
      if (isTakenBack(error)) throw error;
      failures.push(error);
      await note({ uploadStatus: 'failed', uploadError: getPrivacySafeErrorReason(error) });
    }
  }
  if (failures.length === 0) return uploaded;
  const error = new CaseEvidenceUploadError(caseId, failures);
  // Of three files with one failure, two are already noted as uploaded, and the queued draft has
  // only the third left to send.
  await report.write({ status: 'queued', caseSubmissionError: error.message });
  // Its person has another account now, or another phone: the next try makes a case of their own.
  if (failures.some(isNotFound) && !(await isOwnCase(caseId))) await onThisPhone(leaveUnfinishedCase(draft.id));
  throw error;
}

const isNotFound = (error: unknown) => error instanceof ApiError && error.status === 404;

/** False only if the server tells this account its cases, and knows no such one. */
async function isOwnCase(caseId: string): Promise<boolean> {
  try {
    // The single lookup runs only if the list lacks the case.
    return (await fetchCases()).some(({ id }) => id === caseId) || (await fetchCaseById(caseId)) !== null;
  } catch {
    // A failed request proves nothing, so the case is kept. Answering false here would give it up
    // over a bad line.
    return true;
  }
}
