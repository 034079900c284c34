// Files of what the microphone heard and the camera saw, until they are in a report.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { STEALTH_RECORDING_COPY as COPY } from '~/i18n/safetyCopy';
import { files } from '~/phone/files';
import { formatDraftLocalDate, formatDraftLocalTime } from '../record/draftLocalTime';
import type { EvidenceMediaFile, ReportDraft } from '../record/draftRecord';
import { resolveEvidencePrivacySettingsForDraft, withEvidencePrivacyStatus } from '../record/evidencePrivacy';
import { isEditableReportDraft } from '../record/wizardSteps';
import { draftStorage } from '../store/draftStorage';
import { addressOf, type Capture, isHidden, KINDS, ownReportId } from './captureNames';
import { managedEvidenceFolder } from './managedEvidence';

export * from './captureNames';

/** Errors are ignored: a later try finds the evidence in its report and only deletes the file. */
export const removeCapture = (capture: Capture) =>
  files.remove(addressOf(capture)).catch((error) => noteFailure('a recording or photo could not be deleted', error));

/**
 * Puts it into a report, and tells which; "empty" when there is nothing in it. Rejects, and leaves the file, when it could
 * not be kept now. A finished report takes only what was made while the person had it open.
 */
export async function putIntoReport(
  capture: Capture,
  isCurrent: () => boolean,
  openDraftId?: string,
): Promise<{ draftId: string } | 'empty'> {
  const uri = addressOf(capture);
  const drafts = await draftStorage.getAllDrafts();
  const { size, modifiedAt = Date.now() } = await files.info(uri);
  if (!size) {
    await removeCapture(capture);
    return 'empty';
  }
  const holder = drafts.find(({ mediaFiles }) => mediaFiles?.some(({ id }) => id === capture.id));
  const report = holder?.id ?? findReport(capture, drafts, openDraftId);
  const isMissing = !report && !drafts.some(({ id }) => id === capture.draftId);
  if (isMissing && Date.now() - modifiedAt < LONGEST_WAIT_MS) await assertIsGone(capture.draftId);
  const draftId = report ?? ownReportId(capture);
  const evidence = toEvidence(capture, { size, timestamp: new Date(modifiedAt), checksum: await files.sha256(uri) });
  if (!holder) {
    const saved = await draftStorage.updateDraft(draftId, (stored) => {
      if (!isCurrent() || (report && !stored)) return null;
      const settings = resolveEvidencePrivacySettingsForDraft(stored?.privacySettings);
      const mediaFiles = [...(stored?.mediaFiles ?? []), withEvidencePrivacyStatus(evidence, settings)];
      return { ...(!stored && ownReport(capture, evidence.timestamp)), mediaFiles };
    });
    if (!saved) throw new Error('The report of the recording or photo is gone');
  }
  // Last: as long as the file is here, the work isn't finished.
  await files.makeFolder(managedEvidenceFolder() ?? '');
  await files.move(uri, evidence.uri);
  if (!isCurrent()) await files.remove(evidence.uri);
  return { draftId };
}

/** A report that can't be read now may already hold the evidence. After a day it has probably gone for good. */
const LONGEST_WAIT_MS = 24 * 3_600_000;

async function assertIsGone(draftId?: string): Promise<void> {
  if (draftId && (await draftStorage.getDraft(draftId))) throw new Error('The report could not be read a moment ago');
}

function findReport({ draftId }: Capture, drafts: readonly ReportDraft[], openDraftId?: string): string | undefined {
  if (draftId === openDraftId) return draftId;
  return drafts.find((draft) => draft.id === draftId && isEditableReportDraft(draft))?.id;
}

function ownReport(capture: Capture, endedAt: Date): Partial<ReportDraft> {
  const currentStep = 'EvidenceDetail';
  if (!isHidden(capture)) return { currentStep };
  const datetime = { date: formatDraftLocalDate(endedAt), time: formatDraftLocalTime(endedAt) };
  return {
    currentStep,
    textEvidence: COPY.note,
    location: { address: COPY.locationMissing },
    datetime: { ...datetime, accuracy: 'estimated' },
  };
}

const HIDDEN = { captureSource: 'stealth_auto', isFromStealth: true, description: COPY.note } as const;

function toEvidence(
  capture: Capture,
  file: Pick<EvidenceMediaFile, 'size' | 'checksum' | 'timestamp'>,
): EvidenceMediaFile {
  const fileName = `evidence-${capture.id}${capture.ending}`;
  return {
    ...KINDS[capture.ending],
    ...(isHidden(capture) && HIDDEN),
    ...file,
    id: capture.id,
    uri: managedEvidenceFolder() + fileName,
    fileName,
    uploadStatus: 'pending',
  };
}
