/*
 * Gives a failed statement export a code beside its message, so that callers can tell the causes
 * apart.
 */
import { STATEMENT_EXPORT_COPY as COPY } from '~/i18n/statementCopy';

export type StatementExportErrorCode =
  'missing_draft_data' | 'file_system_unavailable' | 'pdf_generation_failed' | 'write_failed';

export class StatementExportError extends Error {
  override name = 'StatementExportError';
  readonly code: StatementExportErrorCode;

  /**
   * The message may be left out for this code, whose own text is the default.
   */
  constructor(code: 'file_system_unavailable');
  constructor(code: 'missing_draft_data', message: string);
  constructor(code: StatementExportErrorCode, message: string = COPY.errors.file_system_unavailable) {
    super(message);
    this.code = code;
  }
}
