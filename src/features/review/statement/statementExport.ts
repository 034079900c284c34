// Saves a statement as a file that the person can keep. The app holds at most one such file.
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { saveFileToChosenFolder } from '~/core/storage/saveFileToChosenFolder';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { STATEMENT_EXPORT_COPY as COPY } from '~/i18n/statementCopy';
import { files } from '~/phone/files';
import { sharing } from '~/phone/sharing';
import type { ToastRequest } from '~/ui/states/toastStack';
import { StatementExportError, type StatementExportErrorCode } from './StatementExportError';
import { buildStatementExportHtml } from './statementPage';
import {
  buildStatementExportPayload,
  type StatementExportOptions,
  type StatementExportPayload,
} from './statementPayload';

/** "structured" is a data file. */
export type StatementFileFormat = 'pdf' | 'structured';
type MaybeDraft = ReportDraft | null | undefined;

/**
 * Callers check `success` first: a path and a payload exist only in the good case, a code and a
 * text to show only in the failed one. `size` is absent when the phone could not measure the file.
 */
export type StatementExportResult =
  | {
      success: true;
      format: StatementFileFormat;
      fileName: string;
      filePath: string;
      size?: number;
      payload: StatementExportPayload;
    }
  | { success: false; format: StatementFileFormat; code: StatementExportErrorCode; error: string };

/** The delete functions find the files by this prefix. */
const FILE_PREFIX = 'KoraLune_Statement_';
/**
 * Keeps the whole name short. With a full ISO time the longest JSON name is 19 + 64 + 1 + 24 + 5 =
 * 113 characters.
 */
const LONGEST_ID = 64;

export function buildStatementFileName(draftId: string, extension: 'json' | 'pdf', generatedAt: string): string {
  // Replacing comes before cutting, and the fallback comes last. An empty id gives "draft", but an
  // id of odd signs does not: "..." becomes "___".
  const id = draftId.replace(/[^A-Za-z0-9_-]/g, '_').slice(0, LONGEST_ID) || 'draft';
  // An ISO time holds colons and a dot. Colons are not allowed in names on some file systems, and
  // the dot would look like an extension.
  return `${FILE_PREFIX}${id}_${generatedAt.replace(/[:.]/g, '-')}.${extension}`;
}

export function createStatementStructuredExport(
  draft: MaybeDraft,
  options?: StatementExportOptions,
): Promise<StatementExportResult> {
  return createFile('structured', draft, options, (payload, path) =>
    files.write(path, JSON.stringify(payload, null, 2)),
  );
}

export function createStatementPdfExport(
  draft: MaybeDraft,
  options?: StatementExportOptions,
): Promise<StatementExportResult> {
  return createFile('pdf', draft, options, async (payload, path) => {
    // The print lands at a path that the printer chooses, so it is copied to the statement's own
    // name afterwards.
    const printed = await sharing.toPdf(buildStatementExportHtml(payload));
    try {
      await files.copy(printed, path);
    } finally {
      // Runs after a failed copy as well, so no readable print stays behind. Without the
      // comparison, a print that already lies at the target would be deleted as its own leftover.
      if (printed !== path) await removeQuietly(printed, 'statement print cache cleanup failed');
    }
  });
}

/**
 * The common course of both formats; `write` supplies the one step that differs. What throws along
 * the way comes back as a failed result, so callers need no catch of their own.
 */
async function createFile(
  format: StatementFileFormat,
  draft: MaybeDraft,
  options: StatementExportOptions | undefined,
  write: (payload: StatementExportPayload, path: string) => Promise<void>,
): Promise<StatementExportResult> {
  // Stays undefined until the target is known, so the catch block removes a file only once writing
  // may have begun.
  let filePath: string | undefined;
  try {
    // Must come before the older files are removed: a draft with nothing to export then fails
    // while the last export is still there.
    const payload = buildStatementExportPayload(draft, options);
    const extension = format === 'pdf' ? 'pdf' : 'json';
    // The time is read from the payload, not from the options, because the payload fills in a
    // missing one. Name and content thus show the same moment.
    const fileName = buildStatementFileName(payload.draft.id, extension, payload.exportMetadata.generatedAt);
    if (!files.documents) throw new StatementExportError('file_system_unavailable');
    // Has to finish before the new file is written, since that one carries the same prefix and
    // would be deleted too.
    await removeOlderStatements(files.documents);
    filePath = files.documents + fileName;
    await write(payload, filePath);
    const { exists, isDirectory, size } = await files.info(filePath);
    // Compares with undefined, so a size of 0 still counts as measured.
    const measured = exists && !isDirectory && size !== undefined;
    return { success: true, format, fileName, filePath, ...(measured && { size }), payload };
  } catch (error) {
    // Also removes a complete file if only the measuring failed, because the caller gets no path
    // to it.
    if (filePath) await removeQuietly(filePath, 'unfinished statement could not be removed');
    return { success: false, format, ...handleExportError(error, format) };
  }
}

async function removeOlderStatements(folder: string): Promise<void> {
  const names = await files.list(folder);
  // Names are decoded for the comparison only. The removal uses the name as it was listed.
  const older = names.filter((name) => decodeURIComponent(name).startsWith(FILE_PREFIX));
  await Promise.all(older.map((name) => removeQuietly(folder + name, 'older statement could not be removed')));
}

/** For somebody who has left before they were asked for a folder. */
export const discardStatementExportFile = (path: string) =>
  removeQuietly(path, 'statement that nobody waits for could not be removed');

/**
 * Turns a failed removal into a warning. If it threw, it would replace the error that led to the
 * clean-up, or spoil an export that had worked.
 */
async function removeQuietly(path: string, message: string): Promise<void> {
  try {
    await files.remove(path);
  } catch (error) {
    warnOfFailure(message, error);
  }
}

function handleExportError(
  error: unknown,
  format: StatementFileFormat,
): { code: StatementExportErrorCode; error: string } {
  // Expected refusals, such as an empty draft, bring their own code and text and are not noted as
  // failures. Other errors are noted and get the general text for the format.
  if (error instanceof StatementExportError) return { code: error.code, error: error.message };
  noteFailure('statement export failed', error);
  const code = format === 'pdf' ? 'pdf_generation_failed' : 'write_failed';
  return { code, error: COPY.errors[code] };
}

/**
 * `success` is false only if saving failed. Cancelling the picker or having none counts as a
 * success with `shared` false, and the optional flags tell those cases apart.
 */
export type StatementShareResult = {
  success: boolean;
  shared: boolean;
  savedToFolder?: true;
  dismissed?: true;
  /** The phone has no folder picker, so the file stays in the app. */
  unavailable?: true;
  unavailableReason?: string;
  error?: string;
};

export async function shareStatementExportFile(path: string): Promise<StatementShareResult> {
  // The extension alone decides the type, which is enough because the file names built here end in
  // .pdf or .json.
  const mimeType = /\.pdf$/i.test(path) ? 'application/pdf' : 'application/json';
  const { status } = await saveFileToChosenFolder(path, mimeType, 'statement');
  if (status === 'saved') return { success: true, shared: true, savedToFolder: true };
  if (status === 'cancelled') return { success: true, shared: false, dismissed: true };
  if (status === 'failed') return { success: false, shared: false, error: COPY.folderFailed };
  return { success: true, shared: false, unavailable: true, unavailableReason: COPY.folderUnavailable };
}

const LONG_NOTICE_MS = 5500;
const NOTICE_MS = 4500;

export function getStatementExportShareNotice(
  kind: string,
  fileName: string,
  result: StatementShareResult,
): ToastRequest {
  const { notice } = COPY;
  // Failure is tested first. What is left after the saved and unavailable cases is a cancelled
  // picker, handled by the last return.
  if (!result.success) {
    return { title: notice.localTitle, message: notice.failed(fileName), variant: 'warning', duration: LONG_NOTICE_MS };
  }
  if (result.savedToFolder) {
    return { title: notice.savedTitle, message: notice.saved(kind), variant: 'success', duration: NOTICE_MS };
  }
  if (result.unavailable) {
    const message = notice.unavailable(fileName, result.unavailableReason ?? notice.notEnabled);
    return { title: notice.localTitle, message, variant: 'info', duration: LONG_NOTICE_MS };
  }
  return { title: notice.localTitle, message: notice.canceled(fileName), variant: 'info', duration: NOTICE_MS };
}
