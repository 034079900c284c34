import { STEALTH_RECORDING_COPY } from '~/i18n/safetyCopy';
import type { IncidentLocation } from './draftRecord';

/** Hidden recordings store these texts instead of an address. They name no place. */
const PLACEHOLDERS: readonly string[] = [
  STEALTH_RECORDING_COPY.locationMissing,
  STEALTH_RECORDING_COPY.locationCaptured,
];

export function knownAddress(location: IncidentLocation | undefined): string {
  const address = location?.address ?? '';
  return PLACEHOLDERS.includes(address) ? '' : address;
}
