import {
  formatDraftLocalDate,
  formatDraftLocalTime,
  parseDraftLocalTime,
} from '~/features/drafts/record/draftLocalTime';
import type { IncidentLocation, ReportDraft } from '~/features/drafts/record/draftRecord';
import { knownAddress } from '~/features/drafts/record/knownAddress';
import { answeredIn, GENERAL_AREA, noteAnswered } from '~/features/drafts/record/reportFacts';
import { DURATION_COPY, LOCATION_TYPE_COPY, TIME_ACCURACY_COPY } from '~/i18n/reportCopy';

export type PlaceForm = {
  locationMode: 'general' | 'manual' | 'current';
  /** The exact place as the person typed it. */
  customLocation: string;
  /** Area, route, stage, vehicle or landmark. */
  locationName: string;
  /** Of the phone's position. */
  address: string;
  /**
   * The kind of place, or '' while it is only the preselected general area.
   */
  locationContext: string;
  coordinates?: IncidentLocation['coordinates'];
};

export type TimeForm = {
  useCurrentTime: boolean;
  /** As the draft keeps them: words on a wall, which another time zone doesn't change. */
  incidentDate: string;
  incidentTime: string;
  duration: Duration | '';
  timeAccuracy: TimeAccuracy;
  /** The form begins with the present moment; only what was chosen is an answer. */
  given: Record<'date' | 'time' | 'accuracy', boolean>;
};
type Duration = keyof typeof DURATION_COPY;
type TimeAccuracy = keyof typeof TIME_ACCURACY_COPY;

export const LOCATION_TYPES = Object.keys(LOCATION_TYPE_COPY) as (keyof typeof LOCATION_TYPE_COPY)[];
export const TIME_ACCURACIES = Object.keys(TIME_ACCURACY_COPY) as TimeAccuracy[];
export const DURATIONS = Object.keys(DURATION_COPY) as Duration[];

/**
 * Not stored as emptiness: `buildLocationPatch` turns it into the description and type of
 * `GENERAL_AREA`.
 */
export const EMPTY_PLACE: PlaceForm = {
  locationMode: 'general',
  customLocation: '',
  locationName: '',
  address: '',
  locationContext: '',
};

/**
 * Coordinates outweigh an address: 'Moi Avenue' with them opens as 'current', without them as
 * 'manual'. The draft has one address for both, so it fills the typed field and the phone's alike.
 */
export function readPlaceForm({ location }: ReportDraft): PlaceForm {
  const address = knownAddress(location);
  const { description = '', type = '', coordinates } = location ?? {};
  return {
    locationMode: coordinates ? 'current' : address ? 'manual' : 'general',
    customLocation: address,
    locationName: description === GENERAL_AREA.description ? '' : description,
    address,
    locationContext: type === GENERAL_AREA.type ? '' : type,
    coordinates,
  };
}

/**
 * Only what belongs to the mode is written, so leaving 'current' drops the coordinates even if the
 * form still has them. The general area fills gaps only in its own mode: there ' Route 111 '
 * becomes 'Route 111' with type 'general_area', while a manual place without a name gets no
 * description.
 */
export function buildLocationPatch(place: PlaceForm): { location: IncidentLocation } {
  const isGeneral = place.locationMode === 'general';
  const isCurrent = place.locationMode === 'current';
  const address = isGeneral ? '' : isCurrent ? place.address : place.customLocation;
  return {
    location: withoutEmpty({
      address: address.trim(),
      description: place.locationName.trim() || (isGeneral && GENERAL_AREA.description),
      type: place.locationContext || (isGeneral && GENERAL_AREA.type),
      coordinates: isCurrent && place.coordinates,
    }),
  };
}

/**
 * Drops '', `false` and `undefined`, so the draft has no key for what wasn't said. Coordinates are
 * an object and pass even when a latitude is 0.
 */
function withoutEmpty(fields: { [Key in keyof IncidentLocation]: IncidentLocation[Key] | false }): IncidentLocation {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value));
}

export const momentOf = (at: Date) => ({
  incidentDate: formatDraftLocalDate(at),
  incidentTime: formatDraftLocalTime(at),
});

/**
 * One object shared by fresh forms. Replace it with a copy, as `chooseNow` does, and don't change
 * it in place.
 */
export const NOTHING_GIVEN: TimeForm['given'] = { date: false, time: false, accuracy: false };

export const startingTime = (now: Date): TimeForm => ({
  useCurrentTime: false,
  ...momentOf(now),
  duration: '',
  timeAccuracy: 'approximate',
  given: NOTHING_GIVEN,
});

/** `null` when the draft holds no whole date and time. */
export function readTimeForm(draft: ReportDraft): TimeForm | null {
  const { datetime, duration, isOngoing } = draft;
  const answered = answeredIn(draft);
  // A date without a time, or one that can't be parsed, counts as no moment at all, so the form
  // never shows half of one.
  if (!datetime || !parseDraftLocalTime(datetime.date, datetime.time)) return null;
  const { accuracy } = datetime;
  // `isOngoing` alone is enough for 'ongoing' when no duration is stored. An accuracy other than
  // the two named ones, or none, becomes 'unsure', which `buildTimePatch` writes as 'estimated'.
  return {
    useCurrentTime: false,
    incidentDate: datetime.date,
    incidentTime: datetime.time,
    duration: duration ?? (isOngoing ? 'ongoing' : ''),
    timeAccuracy: accuracy === 'exact' || accuracy === 'approximate' ? accuracy : 'unsure',
    given: {
      date: answered.includes('date'),
      time: answered.includes('time'),
      accuracy: answered.includes('accuracy'),
    },
  };
}

/** Nobody is stopped for it: the phone's clock may be the wrong one. */
export function isStillToCome({ incidentDate, incidentTime, given }: TimeForm, now: Date): boolean {
  // A moment that can't be parsed gives false, and so does a date nobody chose. With a chosen date
  // of today and 21:07, it is true at 20:00 and false at 22:00.
  const at = parseDraftLocalTime(incidentDate, incidentTime);
  return given.date && at !== null && at > now;
}

/**
 * An empty duration is written as `undefined`, not left out, so that it replaces an older one when
 * spread over a draft. `isOngoing` is written along with it to keep the two in step.
 */
export function buildTimePatch(form: TimeForm, draft: ReportDraft | null) {
  const { incidentDate, incidentTime, duration, timeAccuracy, given } = form;
  return {
    datetime: {
      date: incidentDate,
      time: incidentTime,
      accuracy: timeAccuracy === 'unsure' ? 'estimated' : timeAccuracy,
    },
    duration: duration || undefined,
    isOngoing: duration === 'ongoing',
    answered: noteAnswered(draft, given),
  } satisfies Partial<ReportDraft>;
}
