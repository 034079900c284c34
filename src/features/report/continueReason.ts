// Why a step of the report cannot go on yet. Its button stays pressable all the same and says so.
import { CONTINUE_REASON_COPY } from '../../i18n/reportCopy';

export type ContinueReason = { title: string; message: string };

export const WHERE_WHEN_PLACE_REASON: ContinueReason = CONTINUE_REASON_COPY.place;
export const WHERE_WHEN_TIME_REASON: ContinueReason = CONTINUE_REASON_COPY.time;

export function whatHappenedContinueReason({ patternCount }: { patternCount: number }): ContinueReason | null {
  return patternCount > 0 ? null : CONTINUE_REASON_COPY.pattern;
}

export type WhereWhenContinueInput = {
  /** The page about the time is on screen, not the one about the place. */
  showTimeDetails: boolean;
  locationMode: string;
  locationContext?: string | null;
  customLocation: string;
  locationName: string;
  hasCoordinates: boolean;
  timeAccuracy?: string | null;
};

export function hasWhereWhenPlaceClue(input: WhereWhenContinueInput): boolean {
  const { locationMode, locationContext, customLocation, locationName, hasCoordinates } = input;
  return (
    locationMode === 'general' ||
    Boolean(locationContext || customLocation.trim() || locationName.trim()) ||
    hasCoordinates
  );
}

export function whereWhenContinueReason(input: WhereWhenContinueInput): ContinueReason | null {
  if (input.showTimeDetails) return input.timeAccuracy ? null : WHERE_WHEN_TIME_REASON;
  return hasWhereWhenPlaceClue(input) ? null : WHERE_WHEN_PLACE_REASON;
}
