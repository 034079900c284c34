// What the app says about the model on the phone: what it can't do now and why, and what its pilot notes down.
import { KENYA_POLICE_EMERGENCY_CONTACT, PRIMARY_KENYA_GBV_CONTACT } from './helpLines';

/** Each kind of failure in words. */
const FAILURES = {
  memory: {
    label: 'Not enough memory',
    detail: 'This phone may not have enough memory (RAM) to run the AI model. Close other apps and try again.',
  },
  storage: {
    label: 'Not enough storage',
    detail: 'There is not enough free storage for the AI model. Free up space, then resume.',
  },
  'download-incomplete': {
    label: 'Download incomplete',
    detail: 'The AI model download did not finish or failed its integrity check. Resume or download it again.',
  },
  'model-start': {
    label: 'Model failed to start',
    detail: 'The AI model could not start on this phone. Try again.',
  },
  'reply-failed': {
    label: 'Reply failed',
    detail: 'The AI could not finish this reply. Try again or send a shorter message.',
  },
  'not-ready': {
    label: 'AI not set up',
    detail: 'The AI model is not downloaded or loaded on this phone yet.',
  },
  unavailable: {
    label: 'AI unavailable',
    detail: 'AI is turned off for this build or model right now.',
  },
  unknown: {
    label: 'Unexpected problem',
    detail: 'The AI hit an unexpected problem. Try again.',
  },
} as const;

/**
 * Derived from the keys of FAILURES, so a kind added there joins this type and the list below
 * without further edits.
 */
export type LocalAiFailureCategory = keyof typeof FAILURES;
/**
 * The cast is needed because Object.keys is typed as plain strings. The order is the one written
 * above, from memory to unknown.
 */
export const LOCAL_AI_FAILURE_CATEGORIES = Object.keys(FAILURES) as readonly LocalAiFailureCategory[];

/** What the pilot's export holds: the person agrees to exactly this list. */
export const AI_PILOT_EXPORT_INCLUDED_FIELDS = [
  'phone manufacturer and model name, Android version, and API level',
  'memory (RAM) and free-storage size ranges',
  'app version, environment, build profile, and AI model ID and checksum',
  'download network type (Wi-Fi or mobile data)',
  'download, verification, model start, and reply durations and outcomes, estimated reply length and speed, and the processor used (GPU or CPU)',
  'download pause and resume counts',
  'whether you continued or declined after the low-memory (RAM) warning',
  'failure reason codes',
  'markers showing the app closed or crashed during an AI step',
  'total counts of refusal-style and emergency-guidance-style replies, not which replies they were',
  'your helpful or not-helpful taps',
  'the date (day only, no time of day) of each recorded step, of this export, and of your consent',
] as const;

/**
 * The consent message recites this list after "It never includes", so each entry has to read on
 * from those words. A field that starts to be exported has to leave this list and enter the one
 * above, or the person agrees to something untrue.
 */
export const AI_PILOT_EXPORT_EXCLUDED_FIELDS = [
  'what you typed or what the AI replied',
  'chat history',
  'reports or evidence',
  'error messages',
  'file paths',
  'your location',
  'device name',
  'names, phone numbers, account details',
  'the time of day',
] as const;

/**
 * Built at load, so both field lists have to be defined above it. The consent message joins the
 * included fields with semicolons because some of them contain commas. It can call asAlternatives,
 * which stands at the end, only because function declarations are hoisted; an arrow function in a
 * const there would throw at load.
 */
const PILOT_COPY = {
  failure: {
    category: FAILURES,
    // Label, colon, detail: "reply-failed" gives "Reply failed: The AI could not finish this
    // reply." and so on. The sentence about the saved file brings its own leading space and is
    // added only when the caller says that the file is there.
    statusMessage(category: LocalAiFailureCategory, isModelSaved: boolean): string {
      const { label, detail } = FAILURES[category];
      return `${label}: ${detail}${isModelSaved ? ' The model file is still saved on this phone.' : ''}`;
    },
    // Stands in for a reply in the chat, so it adds both phone numbers, which statusMessage does
    // not. It states that the person's message is saved, so the message has to be stored before
    // this text is shown.
    chatFallback(category: LocalAiFailureCategory): string {
      const { label, detail } = FAILURES[category];
      return (
        `AI could not reply (${label}). ${detail} Your message is saved on this phone. ` +
        `For help now, call ${PRIMARY_KENYA_GBV_CONTACT.displayPhone}. ` +
        `In an emergency, call ${KENYA_POLICE_EMERGENCY_CONTACT.displayPhone}.`
      );
    },
  },
  ramWarning: {
    title: 'This phone may be too small for local AI',
    cancelAction: 'Not now',
    continueAction: 'Continue anyway',
    // The phone's memory is the first argument although the text names the minimum first: 3 and 4
    // give "needs about 4 GB" and "has about 3 GB". Numbers are printed as passed, so any rounding
    // is up to the caller. The last sentence may appear only when the size range is in fact
    // recorded.
    message: (ramGb: number, minimumGb: number, isNotedDown: boolean) =>
      `KoraLune's local AI needs about ${minimumGb} GB of memory (RAM). This phone has about ${ramGb} GB. ` +
      'You can still download it for this pilot, but it may fail to start, reply slowly, or close the app.' +
      (isNotedDown ? ' The memory size range is recorded in AI pilot diagnostics on this phone.' : ''),
  },
  feedback: {
    helpful: 'Mark reply helpful',
    notHelpful: 'Mark reply not helpful',
    saved: 'Feedback saved on this phone',
  },
  export: {
    settingsTitle: 'Export AI pilot diagnostics',
    settingsMeta: 'Content-free JSON summary that you choose to share',
    deleteTitle: 'Delete AI pilot diagnostics',
    deleteMeta: 'Removes AI pilot records stored on this phone',
    consentTitle: 'Share AI pilot diagnostics?',
    consentMessage:
      'This creates a JSON summary and opens the share sheet. ' +
      `It includes only: ${AI_PILOT_EXPORT_INCLUDED_FIELDS.join('; ')}. ` +
      `It never includes ${asAlternatives(AI_PILOT_EXPORT_EXCLUDED_FIELDS)}. Nothing is uploaded automatically.`,
    consentConfirm: 'Create and share',
    consentCancel: 'Not now',
    shareTitle: 'KoraLune AI pilot diagnostics',
    shared: 'AI pilot diagnostics ready to share',
    failed: 'Could not create AI pilot diagnostics',
    deleteConfirmTitle: 'Delete AI pilot diagnostics?',
    deleteConfirmMessage:
      'This removes AI performance records stored on this phone. Chats and reports are not affected.',
    deleteConfirm: 'Delete',
    deleted: 'AI pilot diagnostics deleted',
    deleteFailed: 'Could not delete AI pilot diagnostics. They are still on this phone; try again.',
  },
} as const;

export type LocalAiPilotCopy = typeof PILOT_COPY;

/** Other languages get the English texts. */
export function getLocalAiPilotCopy(_languageCode?: string): LocalAiPilotCopy {
  // Each call hands out the same object, so its identity stays stable between calls.
  return PILOT_COPY;
}

/** Shown as the assistant's state for each kind of failure. */
export const LOCAL_ASSISTANT_STATUS_COPY = {
  replyStopped: 'Reply stopped. Try again or send a shorter message.',
  replyFailed: 'The model is saved, but the reply failed. Try again.',
  setupFailed: 'Model setup failed. Check connection and storage, then try again.',
  startFailed: 'The model is saved, but KoraLune could not start it. Try again.',
  invalidFile: 'The saved model file is invalid. Download it again.',
  // The reason lands in brackets in mid-sentence, so it should be a short phrase without a full
  // stop.
  tunedUnavailable: (reason: string) =>
    `Tuned local AI is unavailable (${reason}). KoraLune remains available without local AI.`,
} as const;

export const LOCAL_QUICK_REPLY_LABEL = 'KoraLune local quick reply';

function asAlternatives(items: readonly string[]): string {
  // Three items give "a, b, or c" and two give "a, or b". Fewer than two are handled apart: a
  // single item is returned as it is and an empty list gives an empty string, where the general
  // form would yield ", or a" and ", or undefined".
  return items.length < 2 ? items.join('') : `${items.slice(0, -1).join(', ')}, or ${items.at(-1)}`;
}
