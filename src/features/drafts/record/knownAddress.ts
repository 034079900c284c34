import { WHERE_WHEN_COPY } from '~/i18n/reportCopy';
import { STEALTH_RECORDING_COPY } from '~/i18n/safetyCopy';
import type { IncidentLocation } from './draftRecord';

/** Stored instead of an address by hidden recordings, and where the phone found only a position. They name no place. */
const PLACEHOLDERS: readonly string[] = [
  STEALTH_RECORDING_COPY.locationMissing,
  STEALTH_RECORDING_COPY.locationCaptured,
  WHERE_WHEN_COPY.currentLocation,
];

export function knownAddress(location: IncidentLocation | undefined): string {
  const address = location?.address ?? '';
  return PLACEHOLDERS.includes(address) ? '' : address;
}
