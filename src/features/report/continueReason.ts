// Why a report step can't continue yet. Its button can still be pressed and then explains the reason.
import { CONTINUE_REASON_COPY } from '~/i18n/reportCopy';

export type ContinueReason = { title: string; message: string };

export const WHERE_WHEN_PLACE_REASON: ContinueReason = CONTINUE_REASON_COPY.place;
export const WHERE_WHEN_TIME_REASON: ContinueReason = CONTINUE_REASON_COPY.time;

export function whatHappenedContinueReason({ patternCount }: { patternCount: number }): ContinueReason | null {
  return patternCount > 0 ? null : CONTINUE_REASON_COPY.pattern;
}

export type WhereWhenContinueInput = {
  /** True on the page about the time, false on the page about the place. */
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
