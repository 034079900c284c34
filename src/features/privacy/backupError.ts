export type LocalBackupErrorCode =
  | 'passphrase_required'
  | 'corrupt_file'
  | 'unsupported_version'
  | 'wrong_passphrase'
  | 'restore_conflict'
  | 'restore_failed'
  | 'file_cancelled'
  | 'empty_backup'
  | 'backup_too_large'
  | 'file_unavailable'
  /** The person cancelled before anything was written. */
  | 'cancelled';

/** The data on this phone that a restore would replace. */
export type RestoreConflict = {
  key: string;
  reason: 'would_remove' | 'would_replace';
  /** How many reports there are behind this one key. */
  count?: number;
  /** How many of their files would be deleted. */
  files?: number;
};

/** Its message can be shown. */
export class LocalBackupError extends Error {
  override name = 'LocalBackupError';
  readonly code: LocalBackupErrorCode;
  readonly conflicts: readonly RestoreConflict[];

  constructor(code: LocalBackupErrorCode, message: string, conflicts: readonly RestoreConflict[] = []) {
    super(message);
    this.code = code;
    this.conflicts = conflicts;
  }
}
