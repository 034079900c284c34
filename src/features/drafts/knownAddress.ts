import { STEALTH_RECORDING_COPY } from '../../i18n/safetyCopy';
import type { IncidentLocation } from './draftRecord';

/** A hidden recording stores these in place of an address. They tell nobody where it was. */
const PLACEHOLDERS: readonly string[] = [
  STEALTH_RECORDING_COPY.locationMissing,
  STEALTH_RECORDING_COPY.locationCaptured,
];

export function knownAddress(location: IncidentLocation | undefined): string {
  const address = location?.address ?? '';
  return PLACEHOLDERS.includes(address) ? '' : address;
}
