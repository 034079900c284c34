// How the chat stands, in words: its mode, and four lines with a value and a detail each.
import { ONLINE_ASSISTANT_COPY } from './onlineAssistantCopy';

/**
 * Read once while the module loads, and from the `en` entry, so the online mode and the online
 * assistant line below stay English and follow any change of wording made there.
 */
const { modeTitle, modeDescription, sourceTitle, sourceDetail, badge } = ONLINE_ASSISTANT_COPY.en.chat;
/**
 * `as const` does not reach into function bodies. Without this return type, `verifying` and
 * `queued` would give `string[]` instead of the fixed value and detail pair that the plain entries
 * have.
 */
type Line = readonly [value: string, detail: string];

/**
 * The keys of `modes` and `assistant` are two separate sets, so a key of one must not be used to
 * index the other: `preparing` stands beside `downloading`, `saved` beside `downloaded`, `off`
 * beside `disabled`. Even a shared key can differ in meaning, as `unavailable` is about the chat
 * session in `modes` and about the model in `assistant`. Badges repeat as well ("Preparing",
 * "Guidance only"), so a badge does not identify its mode.
 */
export const CHAT_MODE_COPY = {
  modes: {
    unavailable: {
      title: 'Chat history unavailable',
      badge: 'Unavailable',
      description: 'KoraLune could not load or create a chat session.',
    },
    queued: {
      title: 'Offline saved chat',
      badge: 'Queued locally',
      description: 'Queued messages are saved on this device. No provider has received them from chat.',
    },
    online: { title: modeTitle, badge, description: modeDescription },
    ready: {
      title: 'Local AI assistant mode',
      badge: 'Local',
      description: 'On-device support suggestions are ready. It is not a lawyer, clinician, counsellor, or provider.',
    },
    preparing: {
      title: 'Local model preparing',
      badge: 'Preparing',
      description: 'Local model setup is in progress.',
    },
    configuring: {
      title: 'Local model configuring',
      badge: 'Configuring',
      description: 'KoraLune is checking the model.',
    },
    resuming: {
      title: 'Resuming local model',
      badge: 'Preparing',
      description: 'Saved download progress is available and resumes while KoraLune is open.',
    },
    saved: {
      title: 'Model saved',
      badge: 'Loading',
      description: 'KoraLune is loading the saved model for local replies.',
    },
    history: {
      title: 'Stored conversation history',
      badge: 'History',
      description: 'Chat history is available; the phone-local assistant is not ready.',
    },
    starting: {
      title: 'Initializing local AI',
      badge: 'Initializing',
      description: 'KoraLune is preparing local replies while this chat is open.',
    },
    attention: { title: 'Local AI needs attention', badge: 'Guidance only', description: 'Try setup again.' },
    off: {
      title: 'Local assistant off',
      badge: 'Guidance only',
      description: 'On-phone assistant replies are disabled in this build.',
    },
  },
  labels: { assistant: 'Assistant', history: 'History', delivery: 'Delivery', provider: 'Provider' },
  assistant: {
    online: [sourceTitle, sourceDetail],
    ready: ['Local AI ready', 'Replies stay on this phone.'],
    downloading: ['Downloading model', 'Keep KoraLune open. Progress saves.'],
    checking: ['Checking saved model', 'KoraLune is checking local app storage.'],
    // Compares with undefined rather than testing for truth, so that 0 still shows: 0 gives
    // "Checking file integrity - 0%." and a missing percentage gives "Checking file integrity."
    verifying: (percent?: number): Line => [
      'Verifying model',
      `Checking file integrity${percent === undefined ? '' : ` - ${percent}%`}.`,
    ],
    configuring: ['Starting model', 'KoraLune is checking the model.'],
    downloaded: ['Model saved', 'KoraLune is loading it automatically.'],
    resuming: ['Resuming local model', 'Saved progress resumes while KoraLune is open.'],
    unavailable: ['Local model unavailable', 'Try setup again.'],
    starting: ['Initializing local AI', 'KoraLune downloads once while this chat is open.'],
    disabled: ['Local model disabled', 'Chat can still save history and show basic support information.'],
  },
  history: {
    phone: ['Local phone session', 'This conversation is saved on this phone.'],
    stored: ['Stored conversation history', 'Previous messages are shown where available.'],
    new: ['New conversation', 'Messages appear here after saving.'],
    unavailable: ['Unavailable', 'Chat history could not be loaded or created.'],
  },
  delivery: {
    phoneAndOnline: [
      'Local phone save',
      "Saved on this phone. Messages sent for an online reply also went to KoraLune's server.",
    ],
    phone: ['Local phone save', 'Messages stay on this device.'],
    // Just 1 takes the singular: 1 gives "1 message queued", 3 gives "3 messages queued", and 0
    // would give "0 messages queued".
    queued: (count: number): Line => [
      `${count} ${count === 1 ? 'message' : 'messages'} queued`,
      'They may sync to chat history after reconnection.',
    ],
    online: ['Online history save', 'Messages save to chat history.'],
    offline: ['Offline local save', 'New messages stay on this device.'],
    unavailable: ['Not available', 'Messages cannot be sent until chat history is available.'],
  },
  provider: {
    available: ['Referral available', 'Consent is required before a referral brief leaves.'],
    inactive: ['Not active in chat', 'Use referral flow for provider options.'],
  },
} as const;

/**
 * These entries do no arithmetic. The caller chooses the unit, rounds, and splits the time into
 * hours and minutes beforehand.
 */
export const DOWNLOAD_TIME_COPY = {
  underOneMinute: 'less than 1 min left',
  // Nothing carries over into hours here: 75 gives "75 min left".
  minutes: (minutes: number) => `${minutes} min left`,
  // Minutes of 0 are left out together with their space: (2, 0) gives "2 hr left" and (2, 5) gives
  // "2 hr 5 min left".
  hours: (hours: number, minutes: number) => `${hours} hr ${minutes > 0 ? `${minutes} min ` : ''}left`,
};
