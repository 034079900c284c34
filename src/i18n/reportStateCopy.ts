// What every screen and notice says of a report's way to KoraLune. English only, like the reports themselves.
import { DRAFT_COPY } from './draftsCopy';
import { REPORT_OFFLINE_COPY } from './reportOfflineCopy';

/** For each state: a short label, one sentence, and the button that helps. */
export const REPORT_STATE_COPY = {
  onPhone: { label: 'On this phone', sentence: 'Only on this phone.' },
  notSent: {
    label: 'Not sent',
    sentence: 'Only on this phone. KoraLune has not received it.',
    action: 'Review and send',
  },
  /** Instead of that sentence, if another next step of the report was sent. */
  notSentLast: 'KoraLune has an earlier step of this report, but not what you agreed to last.',
  waiting: { label: 'Waiting to be sent', sentence: 'It goes by itself when there is a connection.' },
  behindAnother: { label: 'Waiting to be sent', sentence: 'Another report is being sent. This one follows.' },
  onItsWay: { label: 'Sending', sentence: 'It is on its way. Keep KoraLune open.' },
  arrived: { label: 'Sent', sentence: 'Sent to KoraLune.' },
  heldBack: {
    signed_out: { label: 'Not sent yet', sentence: 'Sign in with the same account to send it.', action: 'Sign in' },
    disconnected: {
      label: 'Not sent yet',
      sentence: 'Connect without an account to send it.',
      action: REPORT_OFFLINE_COPY.connectWithoutAccount,
    },
    sending_off: {
      label: 'Not sent yet',
      sentence: 'KoraLune takes no reports at the moment. It goes by itself when that changes.',
    },
    partner: {
      label: 'Not sent yet',
      sentence: 'Confirm sharing with DORVA, or turn it off.',
      action: 'Review',
    },
    partner_closed: {
      label: 'Not sent yet',
      sentence: 'DORVA takes no reports now. Try again later, or send it without DORVA.',
      action: 'Review',
    },
    referral_closed: {
      label: 'Not sent yet',
      sentence: 'DORVA takes no reports now. Try again later. To talk to somebody now, call 1195.',
      action: 'Review',
    },
    changed: {
      label: 'Not sent yet',
      sentence: 'It was changed or restored after you agreed to send it. Review and confirm it again.',
      action: 'Review',
    },
    taken_back: { label: 'Not sent', sentence: 'You took back your agreement. Nothing more is sent.' },
    declined: {
      label: 'Not sent',
      sentence: 'It goes to nobody, as you chose. You can choose another next step.',
      action: 'Review',
    },
    replaced: {
      label: 'Files not sent',
      sentence: 'To send the others, choose “Escalate for action” again.',
      action: 'Review',
    },
    server_busy: {
      label: 'Not sent yet',
      sentence: 'KoraLune could not take it just now. It is tried again by itself.',
      action: 'Try again',
    },
    too_large: {
      label: 'Not sent yet',
      sentence: 'The report is too large to be sent. Take out some of it, then confirm it again.',
      action: 'Review',
    },
    phone_full: { label: 'Not sent yet', sentence: DRAFT_COPY.phoneFull, action: 'Try again' },
    failed: { label: 'Not sent yet', sentence: 'Sending did not work. Try again.', action: 'Try again' },
  },
  // Both numbers are known only when the text is shown, so this is a function, not a fixed
  // sentence. They are plain numbers placed in the order given: files(2, 5) reads "2 of 5 files
  // have arrived.", while swapped arguments would still compile and read "5 of 2". Nothing is
  // rounded or compared here, so pass whole counts with arrived no greater than all. As with the
  // other functions in this object, JSON.stringify would silently drop it.
  files: (arrived: number, all: number) => `${arrived} of ${all} files have arrived.`,
  /** Once KoraLune has the case, only what is missing of its files is spoken of. */
  onlyFiles: {
    label: 'Files not sent',
    notSent: { sentence: 'To send the others, review the report and confirm it again.', action: 'Review' },
    waiting: 'Sending goes on when there is a connection.',
    onItsWay: 'Sending goes on. Keep KoraLune open.',
    heldBack: {
      signed_out: 'Sign in with the same account to go on.',
      disconnected: 'Connect without an account to go on.',
      sending_off: 'KoraLune takes no reports at the moment. Sending goes on when that changes.',
      changed: 'The report was changed or restored after you agreed to send it. Review and confirm it again.',
      server_busy: 'Sending is tried again by itself.',
      too_large: 'What is missing is too large to be sent. Take out some of it, then confirm the report again.',
    } as Partial<Record<string, string>>,
  },
  // Says only where the files are, nothing about sending. The names are joined in the order given,
  // and duplicates stay: ['a.jpg', 'b.m4a'] gives "Not on this phone: a.jpg, b.m4a." Call it with
  // at least one name, because an empty list leaves nothing between the colon and the full stop.
  // The readonly parameter also takes frozen lists, and join builds a new string without touching
  // the caller's array.
  notHere: (names: readonly string[]) => `Not on this phone: ${names.join(', ')}.`,
  // Differs from notHere in that it also states a consequence: the named files were left out of
  // what was sent because the phone no longer has them. Use it only where that is true, since a
  // reader will take it as an answer about the report and not just about storage. ['photo.jpg']
  // gives "Not on this phone, so not sent: photo.jpg." The same precondition holds: at least one
  // name.
  missingFiles: (names: readonly string[]) => `Not on this phone, so not sent: ${names.join(', ')}.`,
  thisMayHaveArrived: 'It may already be with KoraLune.',
  mayHaveArrived: 'An earlier version may already be with KoraLune.',
  mayHaveArrivedAtBoth: 'An earlier version may already be with KoraLune and DORVA.',
};
