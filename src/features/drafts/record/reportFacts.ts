// What a report says. Some forms begin with an answer, and store it although nobody gave it. Those values stay in the
// report, but no text made from it may repeat them: it could end up before a court.
import { STEALTH_RECORDING_COPY } from '~/i18n/safetyCopy';
import type { EvidenceMediaFile, IncidentDateTime, IncidentLocation, ReportDraft } from './draftRecord';
import { knownAddress } from './knownAddress';

/** The answers that a form begins with. */
export type PrefilledAnswer = 'impactLevel' | 'date' | 'time' | 'accuracy';

/** Stored if the person gives only a general area; neither is shown as an answer. */
export const GENERAL_AREA = { description: 'General area only', type: 'general_area' };

/** Older reports don't tell. There a "medium" is what the form began with, and a time may have been remembered. */
export function answeredIn({ answered, impactLevel, datetime }: Partial<ReportDraft>): readonly PrefilledAnswer[] {
  if (answered) return answered;
  return [
    ...(impactLevel && impactLevel !== 'medium' ? (['impactLevel'] as const) : []),
    ...(datetime ? (['accuracy', 'date', 'time'] as const) : []),
  ];
}

/** What a form has to store: its own answers as it names them, and those of other forms as they are. */
export function noteAnswered(
  draft: Partial<ReportDraft> | null | undefined,
  own: Partial<Record<PrefilledAnswer, boolean>>,
): PrefilledAnswer[] {
  const others = answeredIn(draft ?? {}).filter((answer) => own[answer] === undefined);
  const given = (Object.keys(own) as PrefilledAnswer[]).filter((answer) => own[answer]);
  return [...others, ...given].sort();
}

/** The report with only the answers that its person gave. An empty tick box says nothing, not "no". */
export function reportFacts<Draft extends Partial<ReportDraft>>(draft: Draft): Draft {
  const answered = answeredIn(draft);
  const { impactLevel, witnesses, witnessDetails, immediateHelp, isOngoing, datetime, escalationData } = draft;
  const followUps = Object.entries(draft.followUpAnswers ?? {}).filter(
    // A restored report may hold anything here.
    ([, text]: [string, unknown]) => typeof text === 'string' && text.trim() !== '',
  );
  return {
    ...draft,
    impactLevel: answered.includes('impactLevel') ? impactLevel : undefined,
    witnesses: witnesses || undefined,
    witnessDetails: witnesses ? witnessDetails : undefined,
    immediateHelp: immediateHelp || undefined,
    isOngoing: isOngoing || saysThatItIsOver(draft) ? isOngoing : undefined,
    datetime: momentIn(datetime, answered),
    location: placeIn(draft.location),
    textEvidence: ownText(draft.textEvidence),
    mediaFiles: draft.mediaFiles?.map((file) => ({ ...file, description: ownText(file.description) })),
    // An alias that was typed before the person chose not to be reached.
    escalationData: escalationData && {
      ...escalationData,
      alias: escalationData.contactPreference === 'alias' ? escalationData.alias : undefined,
    },
    // Empty ones come from questions that were only looked at.
    followUpAnswers: followUps.length > 0 ? Object.fromEntries(followUps) : undefined,
  };
}

/** Each report stores "not ongoing" at first. It is an answer once another duration was chosen, and no repetition. */
function saysThatItIsOver({ duration, followUpAnswers }: Partial<ReportDraft>): boolean {
  const isRepeated = String(followUpAnswers?.coreContext).includes('repeated_pattern');
  return Boolean(duration) && duration !== 'unsure' && !isRepeated;
}

function momentIn(
  datetime: IncidentDateTime | undefined,
  answered: readonly PrefilledAnswer[],
): IncidentDateTime | undefined {
  const date = answered.includes('date') ? datetime?.date : undefined;
  const time = answered.includes('time') ? datetime?.time : undefined;
  if (!datetime || !(date || time)) return undefined;
  const accuracy = answered.includes('accuracy') ? datetime.accuracy : undefined;
  return { date: date ?? '', time: time ?? '', accuracy };
}

/** Hidden recordings note by themselves what they are, and their person may write on below that. */
function ownText(text: string | undefined): string | undefined {
  const { note } = STEALTH_RECORDING_COPY;
  return text?.includes(note) ? text.replace(note, '').trim() || undefined : text;
}

/** When a file came to be. What was chosen from the phone only tells when it was added. */
export function timeMade({ captureSource, timestamp }: Pick<EvidenceMediaFile, 'captureSource' | 'timestamp'>) {
  const wasChosen = ['media_library', 'screenshot_import', 'document_picker'].includes(captureSource ?? '');
  return wasChosen ? undefined : timestamp;
}

function placeIn(location: IncidentLocation | undefined): IncidentLocation | undefined {
  if (!location) return undefined;
  const { description, type } = location;
  const told = {
    ...location,
    address: knownAddress(location) || undefined,
    description: description === GENERAL_AREA.description ? undefined : description,
    type: type === GENERAL_AREA.type ? undefined : type,
  };
  return Object.values(told).some(Boolean) ? told : undefined;
}
