// In which words is it told what became of a report?

import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { withPartnerName } from '~/i18n/partnerCopy';
import { REPORT_STATE_COPY as COPY } from '~/i18n/reportStateCopy';
import { type ArrivedCase, isBehindAnother, type ReportState } from './reportState';

export type ReportStateText = {
  label: string;
  sentence: string;
  /** The title of the button that carries out the remedy. */
  action?: string;
};

/** The words for a state, the same on every screen. */
export function describeReportState(state: ReportState): ReportStateText {
  // Looked up for `onlyFiles` states too, since their button and fallback sentence can still come
  // from here.
  const text = wordsFor(state);
  const files = state.arrived ? describeUnsentFiles(state.arrived) : [];
  if (state.onlyFiles && state.kind !== 'arrived') {
    const { label, notSent, waiting, onItsWay, heldBack } = COPY.onlyFiles;
    // `text` is left out on purpose: label and button come from the files' own copy, so the button
    // of a wholly unsent report does not show up here.
    if (state.kind === 'not_sent') return { label, ...notSent, sentence: [...files, notSent.sentence].join(' ') };
    // A report behind another one gets `undefined`, so that `text.sentence`, which tells of the
    // other report, is used below.
    const goesOn = state.kind === 'on_its_way' ? onItsWay : isBehindAnother(state) ? undefined : waiting;
    const missing = state.kind === 'held_back' ? heldBack[state.why] : goesOn;
    return { ...text, label, sentence: [...files, missing ?? text.sentence].join(' ') };
  }
  const notes = [
    ...files,
    // What is still on its way needs no doubts.
    ...(state.mayHaveArrived && !['waiting', 'on_its_way'].includes(state.kind)
      ? [state.mayHaveArrived === 'this' ? COPY.thisMayHaveArrived : COPY.mayHaveArrived]
      : []),
  ];
  // The main sentence would contradict the doubt in these cases, so the notes replace it. A
  // declined report gives way to either kind of doubt, an unsent one or one on the phone only to
  // `'this'`.
  const isDoubted =
    state.kind === 'held_back'
      ? state.why === 'declined' && state.mayHaveArrived
      : state.mayHaveArrived === 'this' && (state.kind === 'not_sent' || state.kind === 'on_phone');
  return { ...text, sentence: [...(isDoubted ? [] : [text.sentence]), ...notes].join(' ') };
}

/** None when all have arrived. */
export const describeUnsentFiles = ({ files: { arrived, all, missing } }: ArrivedCase): string[] => [
  ...(missing ? [COPY.missingFiles(missing)] : []),
  ...(arrived < all ? [COPY.files(arrived, all)] : []),
];

function wordsFor(state: ReportState): ReportStateText {
  switch (state.kind) {
    case 'on_phone':
      return COPY.onPhone;
    case 'not_sent':
      // With an earlier case at the server only the sentence changes; label and button stay the
      // same.
      return state.arrived ? { ...COPY.notSent, sentence: COPY.notSentLast } : COPY.notSent;
    case 'waiting':
      return state.isBehindAnother ? COPY.behindAnother : COPY.waiting;
    case 'on_its_way':
      return COPY.onItsWay;
    case 'arrived':
      return COPY.arrived;
    case 'held_back': {
      const text = COPY.heldBack[state.why];
      // The name is filled in here, so callers get a finished sentence.
      const partner = getPartnerSharingCopyFor(state.partnerId).partnerShortName;
      return { ...text, sentence: withPartnerName(text.sentence, partner) };
    }
  }
}
