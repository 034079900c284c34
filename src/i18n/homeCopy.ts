/*
 * Holds the English wording of the home screen, of the explanations that open from its cards and
 * of the immediate-help dialog. Most entries are ready strings that a screen shows as they are;
 * those that depend on a count, a date or a contact are functions that the screen calls with
 * finished values. Nothing is looked up by language here. The helpline's number and label come
 * from the shared contact when the module loads, and the texts of the card explanations are built
 * with them at that moment. The compiler treats the objects as read-only, but they are not frozen
 * at run time.
 */
import { PRIMARY_KENYA_GBV_CONTACT } from './helpLines';

/**
 * Must stand above the objects, because their template strings are filled in as soon as the module
 * loads. Only HOME_MODAL_COPY uses these two values. Other texts spell out 1195, 999 and 112 by
 * hand, so a changed contact does not reach them by itself.
 */
const { displayPhone, shortLabel } = PRIMARY_KENYA_GBV_CONTACT;

/**
 * Some entries depend on each other. The search hints run from longest to shortest, so the first
 * that fits is also the fullest. The provider separator and the closing "more" text bring their
 * own spaces: names A and B join to "A / B / more in provider picker". The privacy openLabel
 * repeats the sentence in line, so both change together. "Four short steps" and "every two
 * seconds" are plain words that nothing here checks against the behaviour they describe.
 */
export const HOME_COPY = {
  greeting: { morning: 'Good morning', afternoon: 'Good afternoon', evening: 'Good evening' },
  tagline: 'Record, find support, or learn at your pace.',
  search: {
    placeholder: 'Find reports, cases, tips, or support',
    /** Where there is no room for it. */
    shorterHints: ['Find reports, tips, support', 'Find reports, tips', 'Find reports', 'Search'],
    submitLabel: 'Search KoraLune',
    emptyTitle: 'Search KoraLune',
    emptyMessage: 'Try report, case, support, tips, or learn.',
    noMatchTitle: 'No quick match',
    noMatchMessage: 'Use the cards below to open the main journeys.',
  },
  immediateHelp: {
    title: 'Immediate Help',
    line: 'Kenya: 1195, 999, 112, or Quick Exit',
    openLabel: 'Open immediate help options',
    more: 'More',
    moreLabel: 'More about immediate help',
  },
  report: {
    continueTitle: 'Continue your report',
    startTitle: 'Record what happened',
    startText: 'Four short steps, saved on this phone. Nothing is shared unless you choose.',
    outOfReachText: 'Your reports are on this phone, but they did not open. KoraLune looks again every two seconds.',
    moreLabel: 'More about reports',
    // Takes the finished steps first and the total second: 2 and 4 give "2 of 4 report steps
    // done". Both are numbers, so the compiler does not notice when they are swapped, and neither
    // is checked against the other.
    progressLabel: (done: number, total: number) => `${done} of ${total} report steps done`,
    continue: 'Continue',
    continueLabel: 'Continue latest draft',
    start: 'Start report',
    startLabel: 'Start a report',
    addEvidence: 'Add evidence',
    saved: 'See your saved reports',
    /** As long as the other, so that nothing below moves. */
    unsent: 'See your unsent reports',
    /** KoraLune has the reports, and only files of them are missing. */
    unsentFiles: 'See your unsent files',
  },
  draftStatus: {
    none: 'Saved on this device',
    // The last argument is a finished phrase, so the texts of this group can be nested: 2, 4 and
    // savedLocally give "2/4 steps - Saved locally", and the result of updated fits in the same
    // place.
    steps: (done: number, total: number, saved: string) => `${done}/${total} steps - ${saved}`,
    savedLocally: 'Saved locally',
    // The date arrives as text that is already formatted for reading; "today" gives "Updated
    // today". An empty string would leave the word standing alone.
    updated: (date: string) => `Updated ${date}`,
  },
  shortcuts: {
    support: {
      title: 'Quick support',
      description: 'Chat and provider options',
      openLabel: 'Open support',
      moreLabel: 'More about support',
    },
    cases: {
      title: 'Case Tracker',
      // The only shortcut description that is a function, so code that walks over the shortcuts
      // has to call this one. With 1 it gives "1 draft and your submissions", with 3 "3 drafts and
      // your submissions". Zero takes the general wording, so the card does not read "0 drafts".
      description: (drafts: number) =>
        drafts > 0 ? `${drafts} ${drafts === 1 ? 'draft' : 'drafts'} and your submissions` : 'Drafts and submissions',
      openLabel: 'Open case tracker',
      moreLabel: 'More about case tracking',
    },
    tips: {
      title: 'Tips and rights',
      description: 'PEP/EC, P3, evidence, 1195 and your rights',
      openLabel: 'Open tips and rights',
      moreLabel: 'More about tips and rights',
    },
    learn: {
      title: 'Learn',
      description: 'Videos and saved guidance',
      openLabel: 'Open learning videos',
      moreLabel: 'More about learning resources',
    },
  },
  privacy: {
    line: 'Nothing leaves this phone until you choose.',
    link: 'How privacy works',
    openLabel: 'Privacy and consent. Nothing leaves this phone until you choose.',
  },
  providers: {
    label: 'Providers',
    loading: 'Loading provider details.',
    none: 'No provider listings loaded. Immediate contacts still use the Kenya support catalog.',
    separator: ' / ',
    more: ' / more in provider picker',
    updateFailed: 'Provider update failed. Saved or bundled listings are shown.',
    loadFailed: 'Provider catalog could not be loaded. Immediate contacts remain available.',
  },
  toast: {
    draftStatusUnavailable: 'Draft status unavailable',
    startFirstTitle: 'Start with what happened',
    startFirstMessage: 'KoraLune saves the local draft after the first report step.',
    draftSaveUnavailableTitle: 'Draft save unavailable',
    draftSaveUnavailableMessage: 'KoraLune could not start a local referral draft on this device.',
  },
} as const;

/** The explanations that open from Home's cards. Screens may add a line of their own, such as a status or an error. */
export const HOME_MODAL_COPY = {
  immediate: {
    title: 'Immediate help options',
    description: 'Call a helpline, the police or emergency services, or hide KoraLune behind a calculator.',
    tapTitle: 'What happens when you tap the card',
    tapLines: [
      'Your phone dialer opens as soon as you choose a number. KoraLune does not ask again.',
      `Options include ${displayPhone}, 999, and 112. 112 reaches the police too.`,
      'Quick Exit shows a calculator. It is offered once you have a Decoy PIN that brings you back.',
    ],
    action: `Call ${shortLabel}`,
  },
  report: {
    title: 'Report and draft journey',
    description:
      'Write down what happened, at your own pace. Your words stay on this phone until you agree to send them.',
    statusTitle: 'Current draft status',
    statusLines: [
      'What you write is saved on this phone as you go. You can stop at any time and go on later.',
      'Before anything is sent, you see exactly what would leave this phone, and you can say no.',
    ],
    pathsTitle: 'Extra paths',
    pathsLines: [
      'You can add evidence directly when you already have files, audio or notes.',
      '“Continue” opens the next step that is not done. Nothing you wrote is lost.',
    ],
    action: 'Add evidence to a draft',
  },
  support: {
    title: 'Support resources',
    previewTitle: 'Provider preview',
    consentLine:
      'Referral details wait for your consent. Nothing is sent from these listings until you have reviewed it.',
    fallbackTitle: 'Immediate fallback',
    fallbackLines: [
      `${shortLabel} is available as a centralized Kenya support contact.`,
      'Chat stays available from the Support tab.',
    ],
    action: 'Open provider listings',
  },
  cases: {
    title: 'Cases and submissions',
    description: 'Find every report you have written, and see what has happened to those you sent.',
    reviewTitle: 'What you can review',
    reviewLines: [
      'Reports that you are still writing, reports kept on this phone, and reports you have sent.',
      'Each one says whether it is only on this phone, waiting to be sent, or has arrived.',
      'After sending a report, you can often still add to it.',
    ],
  },
  learn: {
    title: 'Learning and guidance',
    description: 'Watch short videos and read guidance about safety, your rights and getting help.',
    insideTitle: 'What is inside',
    insideLines: [
      'Videos, and guides that you can keep on this phone.',
      'For urgent steps, such as care within 72 hours, open “Tips and rights” on Home.',
      'This is guidance, not legal, medical or emergency-response advice.',
    ],
  },
  tips: {
    title: 'Tips and rights',
    description: 'Read what to do first, and what you have a right to. You can read it without a connection.',
    insideTitle: 'What is inside',
    insideLines: [
      '"Start here" shows care timing, 1195, P3, handling evidence and your rights before the full list of guides.',
      'Each guide shows when it was last updated, with links to its sources where there are any.',
      'This is general information, not legal, medical, counselling or emergency-response advice.',
    ],
    action: 'Open tips and rights',
  },
  privacy: {
    title: 'Privacy and consent',
    description: 'You decide what leaves this phone. Here is how that works.',
    consentTitle: 'Sharing needs consent',
    consentLines: [
      'Your reports stay on this phone until you choose a consent step.',
      'The referral, escalation and anonymous map paths show what will leave this phone before anything is sent.',
      'When something waits to be sent or you are offline, you see its status.',
    ],
    caveatsTitle: 'Resource caveats',
    caveatsLines: [
      'Help listings are looked up online. Without a connection you see those that were saved on this phone before.',
      `Services and their numbers can change. If one does not answer, call ${displayPhone}.`,
      'The Learn tab loads its pictures from YouTube, which sees that this phone asks for them.',
    ],
  },
} as const;

/**
 * The texts come in two variants, with and without Quick Exit. The first message mentions the
 * calculator decoy, while messageWithoutQuickExit leaves it out and quickExitOff explains that a
 * Decoy PIN turns it on. HOME_MODAL_COPY states the same condition, so a change to it has to be
 * made in both places.
 */
export const EMERGENCY_HELP_COPY = {
  title: 'Immediate help - Kenya',
  message: 'Choose a support contact or open the calculator decoy.',
  messageWithoutQuickExit: 'Choose a support contact.',
  quickExitOff: 'Quick Exit is off. To turn it on, open Settings, then Safety Settings, and set a Decoy PIN.',
  calls: { gbv: 'GBV helpline', police: 'Police', emergency: 'Emergency' },
  // Number first, then the name, as in "Call 999, Police". The number is text, so spaces and
  // leading zeros stay as the contact writes them.
  callLabel: (number: string, name: string) => `Call ${number}, ${name}`,
  quickExit: 'Quick Exit',
  quickExitLine: 'Switch to the calculator screen',
  quickExitHint: 'Switches KoraLune to the calculator screen',
  footnote: 'Your phone dialer opens next. Calls may appear in phone records.',
  closeLabel: 'Close immediate help',
  cancel: 'Cancel',
} as const;
