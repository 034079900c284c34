/*
 * Turns the check results of an attachment into a yes or no with a label, and a byte count into
 * readable text. Both are pure functions that take their wording from the same copy.
 */
import { CASE_EVIDENCE_COPY as COPY } from '~/i18n/casesCopy';
import type { CaseAttachment } from '../caseRecords';

export type AttachmentAvailability = { available: boolean; label: string };

/** Only files that arrived completely and passed every check can be opened. */
export function getAttachmentAvailability({
  status,
  antivirusStatus,
  quarantineStatus,
}: Pick<CaseAttachment, 'status' | 'antivirusStatus' | 'quarantineStatus'>): AttachmentAvailability {
  const { changed, notVerified, rejected, pending, available } = COPY.availability;
  const blocked = (label: string) => ({ available: false, label });
  if (status === 'hash_mismatch') return blocked(changed);
  // The changed file is tested before this line, as it would otherwise get the less precise "not
  // verified" label.
  if (status !== 'uploaded') return blocked(notVerified);
  if (antivirusStatus === 'rejected' || quarantineStatus === 'rejected') return blocked(rejected);
  // Any other scan value, a missing one included, counts as pending.
  if (antivirusStatus !== 'clean' || quarantineStatus !== 'released') return blocked(pending);
  return { available: true, label: available };
}

const UNITS = ['B', 'KB', 'MB', 'GB'];

export function formatEvidenceSize(bytes: number | null | undefined): string {
  if (!bytes || bytes < 0) return COPY.unknownSize;
  let value = bytes;
  let unit = 0;
  // Stops at the last unit: 5 * 1024 ** 4 bytes are divided three times and give "5120.0 GB".
  while (value >= 1024 && unit < UNITS.length - 1) {
    value /= 1024;
    unit += 1;
  }
  return `${value.toFixed(1)} ${UNITS[unit]}`;
}
