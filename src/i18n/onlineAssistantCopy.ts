// What the app says about replies that come from the maker's server, and about choosing where replies come from. Its sentences
// about who receives a message are promises.
import type { ChatLegalAidCopy } from './chatCopyEn';
import { KENYA_POLICE_EMERGENCY_CONTACT, PRIMARY_KENYA_GBV_CONTACT } from './helpLines';

/**
 * Only the number as it is shown to people; the consent text adds its own words about what each
 * number is for.
 */
const gbv = PRIMARY_KENYA_GBV_CONTACT.displayPhone;
const police = KENYA_POLICE_EMERGENCY_CONTACT.displayPhone;
/** Taken out of a text once something was sent. */
export const NOTHING_SENT = 'Nothing was sent.';
/**
 * Used in four places: the settings line for always online, the chat's source detail, the online
 * choice and its toast. `autoMeta` and the consent points spell out the recipients themselves, so
 * a change of recipient has to be made there as well.
 */
const WHO_RECEIVES = "Messages go to KoraLune's server and an AI provider.";

/**
 * Written without `as const`, so its texts have the type `string` and another language could fill
 * the same shape. `sourceLabel` is more than a label on the screen: `isOnlineReplyMessage`
 * compares it with stored sources. Rewording it would stop older replies, which carry only the old
 * label, from being recognised as online.
 */
const EN = {
  sourceLabel: 'Online reply',
  consent: {
    title: 'Use online replies?',
    intro: 'Online replies are being tested. If you agree, KoraLune answers online.',
    points: [
      "Your message and the last few messages of this chat, also those from before you agreed, go to KoraLune's server, then to an AI provider (Cloudflare), to write a reply.",
      "Cloudflare processes them to produce the reply; see KoraLune's privacy notice. KoraLune does not save them on its server. The chat is kept on this phone as usual.",
      'Do not include names, phone numbers or exact locations.',
      `This is not an emergency service. If you are in danger, call ${police}. For GBV support, call ${gbv}.`,
      'You can stop online replies at any time in Settings.',
    ],
    agree: 'Use online replies',
    decline: 'Not now',
  },
  settings: {
    sectionLabel: 'Assistant',
    replyModeTitle: 'Assistant replies',
    phone: 'On this phone',
    phoneMeta: 'On this phone. Replies never go online.',
    auto: "Online when the phone can't answer",
    autoMeta: `Online when the phone can't answer. Then messages go to KoraLune's server and an AI provider.`,
    online: 'Always online',
    onlineMeta: `Always online. ${WHO_RECEIVES}`,
    chooseTitle: 'Assistant replies',
    chooseMessage: 'Choose where replies come from.',
    cancel: 'Cancel',
    withdrawTitle: 'Stop online replies',
    withdrawMeta: 'Withdraw your consent. Online replies stop at once.',
    withdrawConfirmTitle: 'Stop online replies?',
    withdrawConfirmMessage:
      'Replies will come from this phone, or basic guidance. Messages already sent cannot be recalled.',
    withdrawConfirm: 'Stop',
    withdrawnToastTitle: 'Online replies stopped',
    withdrawnToastMessage: 'Replies now come from this phone, or basic guidance.',
    /** Shown when online replies have stopped, but the phone could not store that. */
    withdrawNotSavedMessage:
      'No more messages go online. This phone could not save that you stopped them: open this again later and stop them once more.',
    notSaved: 'This phone could not save your choice. Try again.',
    guestUnavailable: "Online replies need a KoraLune account and aren't available in guest mode yet.",
  },
  chat: {
    badge: 'Online',
    modeTitle: 'Online assistant',
    modeDescription:
      "Replies come from an online AI service through KoraLune's server. It is not a lawyer, clinician, counsellor, provider, or emergency service.",
    sourceTitle: 'Online replies',
    sourceDetail: `${WHO_RECEIVES} KoraLune does not save them there.`,
    replyToastTitle: 'Online reply',
    replyToastMessage: "Answered online through KoraLune's server. The chat is saved on this phone.",
    fallbackToastTitle: 'Online reply unavailable',
    sentOnlineStatus: "Saved on this phone. Sent to KoraLune's server for an online reply; not saved there.",
    model: {
      title: 'How should the assistant answer?',
      sheetTitle: 'Assistant replies',
      setupIntro: 'Choose how the assistant answers before you start a chat. You can change this later.',
      localTitle: 'Download to this phone',
      // Both sizes arrive as finished text with their unit, while `ram` is a bare number of
      // gigabytes. With '2 GB', '3 GB' and 6 it reads "2 GB download. Needs 3 GB free. 6 GB RAM
      // recommended. Works offline."
      localFacts: (size: string, free: string, ram: number) =>
        `${size} download. Needs ${free} free. ${ram} GB RAM recommended. Works offline.`,
      localReady: 'Ready on this phone. Works offline.',
      // The number is printed as it comes, without rounding: 42 gives "Downloading 42%", but 42.7
      // would give "Downloading 42.7%". The caller passes a percentage from 0 to 100, not a
      // fraction. The same holds for the paused text and the badge.
      localDownloading: (percent: number) => `Downloading ${percent}%. Keep KoraLune open.`,
      localPaused: (percent: number) => `Paused at ${percent}%.`,
      localPreparing: 'Getting the model ready on this phone.',
      localError: 'The download stopped. You can try again.',
      // No full stop is added after the reason, so the reason has to bring its own. `localError`
      // is the wording that needs no reason.
      localErrorDetail: (reason: string) => `The download stopped: ${reason}`,
      localUnavailable: 'The AI on this phone is not available in this build.',
      download: 'Download',
      resume: 'Resume',
      pause: 'Pause',
      retry: 'Try again',
      useThisPhone: 'Use this phone',
      inUse: 'In use',
      onlineTitle: 'Use online now',
      onlineDetail: WHO_RECEIVES,
      useOnlineNow: 'Use online now',
      useOnlineWhileDownloading: 'Use online while it downloads',
      onlineActive: 'Online replies are on.',
      onlineStandby: "Online answers when this phone can't.",
      alwaysOnline: 'Always online',
      stopOnline: 'Stop online replies',
      needsAccount: 'Online replies need a KoraLune account.',
      needsConnection: 'Online replies need this phone to be connected to KoraLune first.',
      unavailable: 'Online replies are not available right now.',
      offline: 'You are offline. Online replies need internet.',
      hide: 'Hide',
      close: 'Close',
      badgeHint: 'Change how the assistant answers',
      onlineOnToastTitle: 'Online replies on',
      onlineOnToastMessage: WHO_RECEIVES,
      onlineNotOnToastTitle: 'Online replies not on',
      phoneOnToastTitle: 'Replies from this phone',
      waitingNote: 'The chat opens when the model is ready.',
      useOnlineMeanwhileNote: 'You can use online meanwhile.',
      readSaved: 'Read saved conversations',
      readOnlyNotice: 'Saved conversations can be read. To send a message, set up the assistant first.',
      openSetup: 'Set up assistant',
      newChatNeedsSetup: 'Set up the assistant first to start a new chat.',
      helpTitle: 'Help now',
      // The help texts take the number from the caller instead of the constants at the top, so
      // whoever shows them must pass the same number that will be dialled.
      helpEmergency: (number: string) => `Emergency ${number}`,
      helpGbv: (number: string) => `GBV support ${number}`,
      callConfirmTitle: (number: string) => `Call ${number}`,
      callConfirmMessage: 'KoraLune will open your phone dialer.',
      // Gives the same words as `callConfirmTitle`, but under its own key, so either can be
      // reworded without touching the other.
      callNumber: (number: string) => `Call ${number}`,
      callCancel: 'Cancel',
      callFailed: 'Unable to open the phone dialer.',
      basicTitle: 'Basic answers for now (no AI)',
      basicDetail:
        'No AI. Replies are basic guidance and help numbers. You can set up AI later from the badge at the top of the chat.',
      basicLocalNote: 'In basic mode, nothing from this chat leaves this phone.',
      useBasic: 'Use basic answers',
      continueBasic: 'Continue with basic answers',
      nothingElseNote: 'AI answers are not available on this phone right now.',
      badge: {
        phone: 'On this phone',
        online: 'Online',
        // Shorter than `localDownloading`: it leaves out the request to keep the app open, so that
        // request has to be shown somewhere other than the badge.
        downloading: (percent: number) => `Downloading ${percent}%`,
        paused: (percent: number) => `Paused ${percent}%`,
        preparing: 'Loading…',
        localError: 'Phone AI not loaded',
        choose: 'Choose AI',
        basic: 'Basic answers',
      },
    },
  },
  /** By the code of the failure; basic guidance follows each. */
  errors: {
    unavailable: 'Online replies are not available right now. Here is basic guidance instead.',
    consent_required: 'Online replies need your consent again. Here is basic guidance instead.',
    rate_limited: 'Many messages were sent in a short time. Wait a little, then try again. Here is basic guidance.',
    timeout: 'The online reply took too long. Here is basic guidance instead.',
    provider_error: 'The online reply did not work this time. Here is basic guidance instead.',
    payload_too_large: 'That message is too long for an online reply. Try a shorter message. Here is basic guidance.',
    unauthorized: `Online replies need a KoraLune connection on this phone. ${NOTHING_SENT} Here is basic guidance instead.`,
  },
};

/**
 * Taken from the English texts, so a key added there becomes required in any further language, and
 * functions keep their parameters.
 */
export type OnlineAssistantCopy = typeof EN;

/** English alone: a consent in Kiswahili waits for its reviewed translation. */
export const ONLINE_ASSISTANT_COPY: Readonly<Record<'en', OnlineAssistantCopy>> = { en: EN };
/**
 * Keyed by language like the copy itself. English is the source text, and `pending` names the
 * sign-offs that its wording still waits for.
 */
export const ONLINE_ASSISTANT_COPY_REVIEW = {
  en: { status: 'source', pending: 'legal, privacy and safeguarding sign-off (C2)' },
} as const;

/**
 * The language code is accepted but has no effect: 'sw' and a missing code both return the English
 * texts. The result is the shared object, not a copy.
 */
export function getOnlineAssistantCopy(_languageCode?: string): OnlineAssistantCopy {
  return ONLINE_ASSISTANT_COPY.en;
}

/**
 * Describes a partial set of replacements at any depth. A text may be replaced by any string, even
 * where the original type allows one exact wording, and a group may list just the keys that
 * change. Misspelled keys in the constants below are caught by the type check.
 */
type Changes<Copy> = { [Key in keyof Copy]?: Copy[Key] extends string ? string : Changes<Copy[Key]> };

/**
 * Stands in both sets of changes below, so the sentence stays the same whether online replies are
 * on now or were used earlier in the chat. It keeps the statement that no support provider is
 * contacted and adds who writes the replies.
 */
const NO_HUMAN_READS =
  'Chat does not contact a support provider, lawyer, or emergency service. Online replies are written by an AI provider.';

/** Once a message of the conversation was sent for an online reply. */
const WENT_ONLINE: Changes<ChatLegalAidCopy> = {
  initializing: { tips: { localPrivacy: 'This chat is saved on this phone while setup continues.' } },
  modal: { noProviderContact: NO_HUMAN_READS },
  toast: {
    localSuggestionQueued: 'General support suggestion generated on this phone.',
    basicAnswer: 'This is a basic answer.',
    localPhoneChatOffline: 'This conversation is saved on this phone; some messages were sent for online replies.',
  },
};

/** While the next reply comes from online. */
const ONLINE_MODE: Changes<ChatLegalAidCopy> = {
  chatMode: {
    description: { 'local-assistant': 'The AI on this phone is ready, but replies are online by your choice.' },
  },
  assistantSource: { readyDetailSuffix: 'Replies are online by your choice.' },
  localStatus: { ready: 'The AI on this phone is ready. Replies are online by your choice.' },
  initializing: {
    tips: { localPrivacy: "Until the AI on this phone is ready, replies come online through KoraLune's server." },
  },
  setup: { chatOfflineDetail: "Replies come online through KoraLune's server." },
  modal: { noProviderContact: NO_HUMAN_READS },
  toast: {
    localSuggestionLocalOnly: 'General support suggestion generated.',
    localSuggestionQueued: 'General support suggestion generated.',
    basicAnswer: 'This is a basic answer.',
    localPhoneChatOffline:
      "This conversation is saved on this phone; online replies send messages to KoraLune's server.",
    localPhoneChatTesting: "Online replies send messages to KoraLune's server.",
  },
};

/** The chat's texts, without a promise that no longer holds. */
export function selectChatCopyForMode(
  copy: ChatLegalAidCopy,
  { onlineActive, chatWentOnline }: { onlineActive: boolean; chatWentOnline: boolean },
): ChatLegalAidCopy {
  // The order decides: where both sets change a text, ONLINE_MODE wins. `localSuggestionQueued`
  // first becomes "General support suggestion generated on this phone." and then loses "on this
  // phone", which would not hold for the next reply. A text changed in WENT_ONLINE alone would
  // still apply here, so `chatWentOnline` need not be asked.
  if (onlineActive) return mergeCopy(mergeCopy(copy, WENT_ONLINE), ONLINE_MODE);
  // Switching online replies off does not take back what was sent, so a chat that went online
  // keeps the weaker promises. A chat that never did gets the very object that was passed in.
  return chatWentOnline ? mergeCopy(copy, WENT_ONLINE) : copy;
}

/**
 * Builds a new object and leaves both arguments as they were. Groups that `changes` does not
 * mention are still shared with the original, so the result should be treated as read-only.
 */
function mergeCopy<Copy extends object>(copy: Copy, changes: Changes<Copy>): Copy {
  // The copy is needed because the texts are shared. Writing into the original would keep the
  // online wording in place after online replies were turned off, and in other chats too.
  const merged = { ...copy };
  // Visits just the keys that change; the rest came over with the spread. The cast is needed
  // because `Object.keys` is typed as plain strings.
  for (const key of Object.keys(changes) as (keyof Copy)[]) {
    const [old, change] = [copy[key], changes[key]];
    // `typeof null` is 'object' as well, hence the extra checks. Both sides must be objects before
    // going deeper; a string on either side means the change replaces the old value outright.
    const isGroup = typeof old === 'object' && old !== null && typeof change === 'object' && change !== null;
    // Going deeper keeps the neighbours. With `{ toast: { basicAnswer: 'This is a basic answer.' }
    // }`, assigning the group directly would leave a `toast` with that one text; merging replaces
    // this text and keeps the other toasts. A key that is present but undefined would overwrite
    // its text, so unchanged keys are left out.
    merged[key] = (isGroup ? mergeCopy(old, change) : change) as Copy[typeof key];
  }
  return merged;
}

/** A reply that says where it came from is believed; an older one is known by its label. */
export function isOnlineReplyMessage({
  replySource,
  sources = [],
}: {
  /**
   * Missing or empty means that the reply does not say where it came from, and the labels decide
   * instead.
   */
  replySource?: string;
  sources?: readonly string[];
}): boolean {
  // Returns at once, so the labels cannot overrule a stated source: any value other than 'online'
  // gives false, even if the sources contain "Online reply".
  if (replySource) return replySource === 'online';
  // Compares with the label of every language in the table, not just the current one, so a reply
  // stays recognised after the app's language changes. The match is exact: ['Online reply'] gives
  // true, an empty list false.
  return Object.values(ONLINE_ASSISTANT_COPY).some(({ sourceLabel }) => sources.includes(sourceLabel));
}
