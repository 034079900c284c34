// Every colour, measure and type style the app draws with. Plain tables, fixed when the module loads.
// Sizes are points, durations milliseconds. Which of the colour sets is in force, useTheme tells.

export const palette = {
  neutral: {
    0: '#FFFFFF',
    25: '#FFF9F2',
    50: '#FFF0E3',
    100: '#DECABD',
    200: '#BAA08E',
    300: '#927768',
    400: '#876D5D',
    500: '#715A4D',
    600: '#665246',
    700: '#513F35',
    800: '#3C2C24',
    900: '#2D211B',
    950: '#211711',
  },
  trust: {
    50: '#FFE7D2',
    100: '#EDC3A3',
    300: '#F2BA91',
    500: '#B66447',
    600: '#B34E30',
    700: '#803E2B',
    900: '#3D2118',
  },
  safety: { 50: '#EAF6E7', 100: '#CBD9BE', 500: '#356747', 600: '#285239', 900: '#172D1D' },
  evidence: { 50: '#E9F4FA', 100: '#CADCD6', 500: '#385F6D', 600: '#2B4C58', 900: '#1B3035' },
  support: { 50: '#EAF6E7', 100: '#D4DDBD', 500: '#3F684C', 600: '#31533B', 900: '#152C1D' },
  case: { 50: '#E9EEF0', 100: '#D4DFE2', 500: '#47606A', 600: '#364F59', 900: '#172A31' },
  consent: { 50: '#FFF0CD', 100: '#F2CFB0', 500: '#8B4F22', 600: '#713D16', 900: '#351A08' },
  privacy: { 50: '#F3ECF8', 100: '#DDCDE9', 500: '#6B4D83', 600: '#553B6A', 900: '#2A1C35' },
  feedback: { success: '#2B7549', warning: '#9A5F1B', destructive: '#A93442', info: '#2F648C', offline: '#6A6260' },
} as const;

/** One display mode's colours. Each tone has its own colour, `…Foreground` for text on it, and `…Muted` for a pale fill. */
export type ThemeColorSet = {
  /** base colour behind every screen; also the system background colour and the brand bar */
  canvas: string;
  /** page background */
  background: string;
  /** raised surfaces: sheets, panels, unselected options */
  surface: string;
  /** second surface: wells, tracks, neutral muted fills */
  surfaceAlt: string;
  /** warm fill inside illustrations */
  parchment: string;
  /** default text and icon colour */
  foreground: string;
  /** primary text */
  textPrimary: string;
  /** secondary text, descriptions, unselected icons */
  textSecondary: string;
  /** hints and metadata */
  textTertiary: string;
  /** text on strong fills */
  textInverse: string;
  /** outline of cards and containers */
  border: string;
  /** separators and hairlines */
  divider: string;
  /** outline of inputs and unselected choice controls */
  input: string;
  /** ring colour (same value as `focusRing`) */
  ring: string;
  /** focus and selection ring */
  focusRing: string;
  /** card fill */
  card: string;
  /** text on cards */
  cardForeground: string;
  /** popover fill */
  popover: string;
  /** text on popovers */
  popoverForeground: string;
  /** chip outline */
  chipBorder: string;
  /** outline of a selected chip */
  chipSelectedBorder: string;
  /** outline of a disabled chip */
  chipDisabledBorder: string;
  /** fill of a disabled chip */
  chipDisabledBackground: string;
  /** overlay on a pressed chip */
  chipPressedOverlay: string;
  /** main action and selection colour */
  primary: string;
  /**
   * Text and icons on a `primary` fill. It turns with the mode: white on #B34E30 in light, but
   * dark brown #3D2118 in dark, where `primary` is the pale #F2BA91.
   */
  primaryForeground: string;
  /** tinted fill of selected elements */
  primaryMuted: string;
  /** primary fill when disabled */
  primaryDisabled: string;
  /** start of the primary gradient */
  primaryGradientStart: string;
  /** end of the primary gradient */
  primaryGradientEnd: string;
  /** secondary button fill */
  secondary: string;
  /** text on secondary */
  secondaryForeground: string;
  /** muted fill */
  muted: string;
  /** subdued text */
  mutedForeground: string;
  /** accent tint */
  accent: string;
  /** text on accent */
  accentForeground: string;
  /**
   * Deletion and errors. The Material theme takes it for its `error` role.
   */
  destructive: string;
  destructiveForeground: string;
  /**
   * Pale fill of the destructive tone. Its name breaks the `…Muted` pattern, so a key must be
   * looked up in `semanticStates` and not put together from the tone's name.
   */
  dangerMuted: string;
  /**
   * Urgent danger. Darker than `destructive` in light (#8F2534 against #A93442) and in high
   * contrast, but the same #FFB4AB in dark.
   */
  critical: string;
  criticalForeground: string;
  criticalMuted: string;
  /**
   * In high contrast all three success colours equal those of `support`, so there an icon or a
   * text has to tell the two apart.
   */
  success: string;
  successForeground: string;
  successMuted: string;
  warning: string;
  warningForeground: string;
  warningMuted: string;
  info: string;
  infoForeground: string;
  /**
   * The same fill as `evidenceMuted` in light and in high contrast; there the two tones differ
   * only in `color`.
   */
  infoMuted: string;
  safety: string;
  safetyForeground: string;
  /**
   * The same fill as `supportMuted` in light and dark; only high contrast gives the two different
   * fills.
   */
  safetyMuted: string;
  /**
   * In the light set `offline`, `queued` and `unavailable` share one grey and one pale fill, so
   * colour alone does not tell these states apart.
   */
  offline: string;
  offlineForeground: string;
  offlineMuted: string;
  /**
   * In high contrast this is pure black, while `offline` and `unavailable` stay dark grey.
   */
  queued: string;
  queuedForeground: string;
  queuedMuted: string;
  consent: string;
  consentForeground: string;
  consentMuted: string;
  /**
   * The Material theme also uses this tone as its secondary colour, so a change here reaches the
   * library's components too.
   */
  evidence: string;
  evidenceForeground: string;
  evidenceMuted: string;
  support: string;
  supportForeground: string;
  supportMuted: string;
  case: string;
  caseForeground: string;
  caseMuted: string;
  /**
   * Also the tertiary colour of the Material theme, with its foreground and pale fill.
   */
  privacy: string;
  privacyForeground: string;
  privacyMuted: string;
  /**
   * Shares #3F4752 with `offline` in high contrast as well; only the dark set gives the two
   * different colours.
   */
  unavailable: string;
  unavailableForeground: string;
  unavailableMuted: string;
  /** pressed and hover overlay */
  overlay: string;
  /** backdrop behind sheets and dialogs */
  scrim: string;
};

/**
 * The type makes the compiler ask for every entry, so a new colour has to be added to all three
 * sets. The values are written out and not read from `palette`: `safety` equals
 * `palette.safety[500]` today, but changing one leaves the other as it is. Both ends of the
 * primary gradient are the same colour, so it draws as a flat fill.
 */
const light: ThemeColorSet = {
  canvas: '#FCF6EE',
  background: '#FCF6EE',
  surface: '#FFFDFA',
  surfaceAlt: '#F6EDE3',
  parchment: '#FFE4C2',
  foreground: '#2D211B',
  textPrimary: '#2D211B',
  textSecondary: '#665246',
  textTertiary: '#715A4D',
  textInverse: '#FFFFFF',
  border: '#E3D3C5',
  divider: '#EDE1D5',
  input: '#927768',
  ring: '#B34E30',
  focusRing: '#B34E30',
  card: '#FFFDFA',
  cardForeground: '#2D211B',
  popover: '#FFFDFA',
  popoverForeground: '#2D211B',
  chipBorder: '#927768',
  chipSelectedBorder: '#B34E30',
  chipDisabledBorder: '#BAA08E',
  chipDisabledBackground: '#F6EDE3',
  chipPressedOverlay: 'rgba(33,21,19,0.08)',
  primary: '#B34E30',
  primaryForeground: '#FFFFFF',
  primaryMuted: '#FEEDE0',
  primaryDisabled: '#C2937F',
  primaryGradientStart: '#B34E30',
  primaryGradientEnd: '#B34E30',
  secondary: '#F6EDE3',
  secondaryForeground: '#3C2C24',
  muted: '#F6EDE3',
  mutedForeground: '#715A4D',
  accent: '#FEEDE0',
  accentForeground: '#B34E30',
  destructive: '#A93442',
  destructiveForeground: '#FFFFFF',
  dangerMuted: '#F8DFE3',
  critical: '#8F2534',
  criticalForeground: '#FFFFFF',
  criticalMuted: '#F8DDE1',
  success: '#2B7549',
  successForeground: '#FFFFFF',
  successMuted: '#E2F2E7',
  warning: '#9A5F1B',
  warningForeground: '#FFFFFF',
  warningMuted: '#FCECD8',
  info: '#2F648C',
  infoForeground: '#FFFFFF',
  infoMuted: '#E9F4FA',
  safety: '#356747',
  safetyForeground: '#FFFFFF',
  safetyMuted: '#EAF6E7',
  offline: '#6A6260',
  offlineForeground: '#FFFFFF',
  offlineMuted: '#F3ECE6',
  queued: '#6A6260',
  queuedForeground: '#FFFFFF',
  queuedMuted: '#F3ECE6',
  consent: '#8B4F22',
  consentForeground: '#FFFFFF',
  consentMuted: '#FFF0CD',
  evidence: '#385F6D',
  evidenceForeground: '#FFFFFF',
  evidenceMuted: '#E9F4FA',
  support: '#3F684C',
  supportForeground: '#FFFFFF',
  supportMuted: '#EAF6E7',
  case: '#47606A',
  caseForeground: '#FFFFFF',
  caseMuted: '#E9EEF0',
  privacy: '#6B4D83',
  privacyForeground: '#FFFFFF',
  privacyMuted: '#F3ECF8',
  unavailable: '#6A6260',
  unavailableForeground: '#FFFFFF',
  unavailableMuted: '#F3ECE6',
  overlay: 'rgba(33,21,19,0.08)',
  scrim: 'rgba(33,21,19,0.46)',
};

/**
 * Lightness is turned round here: tones are pale and the text on them is dark, as with `success`
 * #7BDDA7 under #052B17. `textInverse` is dark for the same reason. Surfaces grow lighter as they
 * rise, from #261C18 through #352823 to #44332C, and the pressed overlays are nearly white, since
 * a dark one would hardly show on these grounds.
 */
const dark: ThemeColorSet = {
  canvas: '#261C18',
  background: '#261C18',
  surface: '#352823',
  surfaceAlt: '#44332C',
  parchment: '#503929',
  foreground: '#FFF3E6',
  textPrimary: '#FFF3E6',
  textSecondary: '#E1C8B6',
  textTertiary: '#C4A58E',
  textInverse: '#211711',
  border: '#745A4E',
  divider: '#584238',
  input: '#997D6B',
  ring: '#F2BA91',
  focusRing: '#F2BA91',
  card: '#352823',
  cardForeground: '#FFF3E6',
  popover: '#352823',
  popoverForeground: '#FFF3E6',
  chipBorder: '#997D6B',
  chipSelectedBorder: '#F2BA91',
  chipDisabledBorder: '#584238',
  chipDisabledBackground: '#44332C',
  chipPressedOverlay: 'rgba(244,247,245,0.10)',
  primary: '#F2BA91',
  primaryForeground: '#3D2118',
  primaryMuted: '#50362A',
  primaryDisabled: '#88614A',
  primaryGradientStart: '#F2BA91',
  primaryGradientEnd: '#F2BA91',
  secondary: '#44332C',
  secondaryForeground: '#FFF3E6',
  muted: '#44332C',
  mutedForeground: '#E1C8B6',
  accent: '#50362A',
  accentForeground: '#F2BA91',
  destructive: '#FFB4AB',
  destructiveForeground: '#3B0904',
  dangerMuted: '#4D1713',
  critical: '#FFB4AB',
  criticalForeground: '#3B0904',
  criticalMuted: '#4D1713',
  success: '#7BDDA7',
  successForeground: '#052B17',
  successMuted: '#103620',
  warning: '#F3B75F',
  warningForeground: '#2C1A00',
  warningMuted: '#3F2A0A',
  info: '#9CCAFF',
  infoForeground: '#09213B',
  infoMuted: '#102A43',
  safety: '#B7CCA0',
  safetyForeground: '#172D1D',
  safetyMuted: '#303D2A',
  offline: '#B7C0CA',
  offlineForeground: '#2D211B',
  offlineMuted: '#3C332D',
  queued: '#C3CBD5',
  queuedForeground: '#1B2430',
  queuedMuted: '#3C332D',
  consent: '#FFD080',
  consentForeground: '#351A08',
  consentMuted: '#46320E',
  evidence: '#B8D2CE',
  evidenceForeground: '#1B3035',
  evidenceMuted: '#2B3C3A',
  support: '#BCD2A5',
  supportForeground: '#152C1D',
  supportMuted: '#303D2A',
  case: '#A9CBD0',
  caseForeground: '#172A31',
  caseMuted: '#1A3338',
  privacy: '#D9C2EC',
  privacyForeground: '#2A1C35',
  privacyMuted: '#3A2D44',
  unavailable: '#BBC3CC',
  unavailableForeground: '#161D24',
  unavailableMuted: '#2B3139',
  overlay: 'rgba(244,247,245,0.12)',
  scrim: 'rgba(0,0,0,0.72)',
};

/**
 * Background, surface, card and popover are all white, so the black `border` is what shows where a
 * card ends. The focus ring is black too and cannot be told from a border by its colour, only by
 * its width or offset. Unlike the warm light set, the main colour is the teal #004B50.
 */
const highContrast: ThemeColorSet = {
  canvas: '#FFFFFF',
  background: '#FFFFFF',
  surface: '#FFFFFF',
  surfaceAlt: '#F2F4F7',
  parchment: '#F4E1C1',
  foreground: '#000000',
  textPrimary: '#000000',
  textSecondary: '#2D211B',
  textTertiary: '#374151',
  textInverse: '#FFFFFF',
  border: '#000000',
  divider: '#2D211B',
  input: '#000000',
  ring: '#000000',
  focusRing: '#000000',
  card: '#FFFFFF',
  cardForeground: '#000000',
  popover: '#FFFFFF',
  popoverForeground: '#000000',
  chipBorder: '#000000',
  chipSelectedBorder: '#004B50',
  chipDisabledBorder: '#555555',
  chipDisabledBackground: '#EEEEEE',
  chipPressedOverlay: 'rgba(0,0,0,0.14)',
  primary: '#004B50',
  primaryForeground: '#FFFFFF',
  primaryMuted: '#D8FFFF',
  primaryDisabled: '#71717A',
  primaryGradientStart: '#004B50',
  primaryGradientEnd: '#004B50',
  secondary: '#E5E7EB',
  secondaryForeground: '#000000',
  muted: '#F3F4F6',
  mutedForeground: '#111827',
  accent: '#E0ECFF',
  accentForeground: '#003D75',
  destructive: '#8A0E07',
  destructiveForeground: '#FFFFFF',
  dangerMuted: '#FFE3DE',
  critical: '#7A0000',
  criticalForeground: '#FFFFFF',
  criticalMuted: '#FFE3DE',
  success: '#005F2F',
  successForeground: '#FFFFFF',
  successMuted: '#D6F5E4',
  warning: '#7A4200',
  warningForeground: '#FFFFFF',
  warningMuted: '#FFE8B8',
  info: '#003D75',
  infoForeground: '#FFFFFF',
  infoMuted: '#DCEBFF',
  safety: '#005840',
  safetyForeground: '#FFFFFF',
  safetyMuted: '#D8F6E9',
  offline: '#3F4752',
  offlineForeground: '#FFFFFF',
  offlineMuted: '#E5E7EB',
  queued: '#000000',
  queuedForeground: '#FFFFFF',
  queuedMuted: '#E5E7EB',
  consent: '#6B3B00',
  consentForeground: '#FFFFFF',
  consentMuted: '#FFE5B4',
  evidence: '#004F91',
  evidenceForeground: '#FFFFFF',
  evidenceMuted: '#DCEBFF',
  support: '#005F2F',
  supportForeground: '#FFFFFF',
  supportMuted: '#D6F5E4',
  case: '#003D4A',
  caseForeground: '#FFFFFF',
  caseMuted: '#D8F6FF',
  privacy: '#3F2E78',
  privacyForeground: '#FFFFFF',
  privacyMuted: '#E7E0FF',
  unavailable: '#3F4752',
  unavailableForeground: '#FFFFFF',
  unavailableMuted: '#E5E7EB',
  overlay: 'rgba(0,0,0,0.18)',
  scrim: 'rgba(0,0,0,0.78)',
};

/**
 * The keys are the names of the display modes, so a set can be picked with `themeColors[mode]`.
 * Renaming a key changes what callers have to ask for.
 */
export const themeColors = { light, dark, highContrast };

/** The light set, for what is drawn before a theme is known. */
export const colors = light;

/**
 * Holds the names of entries in a colour set, not colours. One table of names then serves every
 * set, and a misspelt name does not compile.
 */
type StateColors = Record<'color' | 'foreground' | 'muted', keyof ThemeColorSet>;

/**
 * getTonePalette resolves these names against the set it is given: 'destructive' in the dark set
 * leads from `dangerMuted` to #4D1713. A new row joins `SemanticState` and the readability test by
 * itself. It must not be called 'primary' or 'neutral', because getTonePalette answers those two
 * before it looks here.
 */
export const semanticStates = {
  /** emergencies and urgent danger */
  critical: { color: 'critical', foreground: 'criticalForeground', muted: 'criticalMuted' },
  /** safety measures and safe states */
  safety: { color: 'safety', foreground: 'safetyForeground', muted: 'safetyMuted' },
  /** cautions */
  warning: { color: 'warning', foreground: 'warningForeground', muted: 'warningMuted' },
  /** no connection */
  offline: { color: 'offline', foreground: 'offlineForeground', muted: 'offlineMuted' },
  /** work waiting to be sent */
  queued: { color: 'queued', foreground: 'queuedForeground', muted: 'queuedMuted' },
  /** consent and agreements */
  consent: { color: 'consent', foreground: 'consentForeground', muted: 'consentMuted' },
  /** evidence items */
  evidence: { color: 'evidence', foreground: 'evidenceForeground', muted: 'evidenceMuted' },
  /** support services */
  support: { color: 'support', foreground: 'supportForeground', muted: 'supportMuted' },
  /** cases on the server */
  case: { color: 'case', foreground: 'caseForeground', muted: 'caseMuted' },
  /** completed actions */
  success: { color: 'success', foreground: 'successForeground', muted: 'successMuted' },
  /** deletion and errors */
  destructive: { color: 'destructive', foreground: 'destructiveForeground', muted: 'dangerMuted' },
  /** privacy controls */
  privacy: { color: 'privacy', foreground: 'privacyForeground', muted: 'privacyMuted' },
  /** neutral information */
  info: { color: 'info', foreground: 'infoForeground', muted: 'infoMuted' },
  /** features that are not available */
  unavailable: { color: 'unavailable', foreground: 'unavailableForeground', muted: 'unavailableMuted' },
} as const satisfies Record<string, StateColors>;

/**
 * Taken from the keys above, so the type and the table cannot drift apart.
 */
export type SemanticState = keyof typeof semanticStates;

/**
 * `text` is also the key under which the regular font file is loaded, and the name that
 * withAppFont compares with. `display` has the same name, so headings get the bold file too. Give
 * `display` another name and withAppFont would pass its styles through with their weight
 * unchanged, and the new typeface would need loading. That is already the path for `mono`.
 */
export const fontFamilies = { text: 'Inter', display: 'Inter', mono: 'Menlo' } as const;

/**
 * One weight for each of the two font files in fonts.ts. A further weight needs a file there and a
 * change to `isBold`, which sends everything from 600 up to the bold file.
 */
type FontWeight = '400' | '700';

/**
 * Takes the weight first and gives back a function for size and line height: `type('700')(20, 26)`
 * is a bold style of 20 on 26 in Inter. The weight stays in the style because withAppFont reads it
 * to choose the file and only then drops it. These calls run while the module loads, so
 * `fontFamilies` has to stand above them.
 */
const type =
  (fontWeight: FontWeight) =>
  (fontSize: number, lineHeight: number, fontFamily: string = fontFamilies.text) => ({
    fontSize,
    lineHeight,
    fontWeight,
    letterSpacing: 0,
    fontFamily,
  });
/**
 * For body text and captions; the other styles below are bold.
 */
const regular = type('400');
const bold = type('700');

/**
 * The arguments are font size, then line height, before any scaling. typeStyle multiplies both by
 * the same factor, so `bodyMedium` at scale 1.5 becomes 24 on 36. The short names are not aliases
 * of the long ones: `titleL` is 22 on 28, `titleLarge` 20 on 26. Even where two entries agree, as
 * `titleM` and `titleLarge` do in size, each is an object of its own and has to be changed by
 * itself.
 */
export const typography = {
  displayLarge: bold(40, 46, fontFamilies.display),
  displayMedium: bold(34, 40, fontFamilies.display),
  displaySmall: bold(30, 36, fontFamilies.display),
  headlineLarge: bold(26, 32, fontFamilies.display),
  headlineMedium: bold(22, 28, fontFamilies.display),
  headlineSmall: bold(20, 26, fontFamilies.display),
  titleLarge: bold(20, 26),
  titleMedium: bold(18, 24),
  titleSmall: bold(16, 22),
  bodyLarge: regular(17, 25),
  bodyMedium: regular(16, 24),
  bodySmall: regular(14, 21),
  labelLarge: bold(15, 20),
  labelMedium: bold(13, 18),
  labelSmall: bold(12, 16),
  titleXL: bold(28, 34, fontFamilies.display),
  titleL: bold(22, 28, fontFamilies.display),
  titleM: bold(20, 26),
  titleS: bold(16, 22),
  bodyL: regular(17, 25),
  bodyM: regular(16, 24),
  bodyS: regular(14, 21),
  caption: regular(12, 16),
  overline: bold(12, 16),
  button: bold(15, 22),
  label: bold(15, 20),
};

/**
 * Every step is a multiple of 4. `xxxs` and `xxs` are equal, so swapping one for the other changes
 * nothing on screen. `gutter` and `section` repeat the numbers of `md` and `xl` but are not tied
 * to them.
 */
export const spacing = {
  none: 0,
  xxxs: 4,
  xxs: 4,
  xs: 8,
  sm: 12,
  md: 16,
  lg: 20,
  xl: 24,
  xxl: 32,
  xxxl: 40,
  huge: 48,
  massive: 64,
  gutter: 16,
  section: 24,
} as const;

/** 999 is a fully rounded end. */
export const radii = {
  none: 0,
  xs: 6,
  sm: 10,
  md: 14,
  lg: 20,
  card: 16,
  input: 12,
  button: 14,
  chip: 999,
  sheet: 24,
  map: 16,
  badge: 999,
  round: 999,
} as const;

/**
 * `focus` also sets the width of the focus ring further down.
 */
export const borders = { hairline: 1, standard: 1, emphasized: 2, focus: 2 } as const;

/**
 * Least heights in points. `row` feeds the form fields and list rows in `layout`, `action` the
 * main button, and `minimum` and `comfortable` go on to `accessibility`.
 */
export const touchTargets = { minimum: 48, comfortable: 48, action: 48, row: 52 } as const;

/**
 * Reads `spacing` and `touchTargets` at load time, so it must stay below both. The two gutters are
 * 16 each today but come from different entries: a new `spacing.gutter` moves `screenGutter` and
 * leaves `compactGutter` alone.
 */
export const layout = {
  screenGutter: spacing.gutter,
  compactGutter: spacing.md,
  maxReadableWidth: 340,
  formFieldHeight: touchTargets.row,
  listRowHeight: touchTargets.row,
  ctaHeight: touchTargets.action,
  sheetHandleWidth: 36,
  sheetHandleHeight: 5,
  bottomDockInset: spacing.md,
} as const;

/**
 * The strength of a shadow lies in the alpha of its colour; `shadowOpacity` stays at 1 so that it
 * does not weaken it a second time. The helper `shadow` reads just offset, radius and colour, so
 * changes to `shadowOpacity` or the number `elevation` do not show in its result. The sheet's
 * offset is negative and throws its shadow upwards, over the content above it.
 */
export const elevation = {
  none: {
    shadowColor: 'rgba(33,21,19,0)',
    shadowOffset: { width: 0, height: 0 },
    shadowOpacity: 0,
    shadowRadius: 0,
    elevation: 0,
  },
  card: {
    shadowColor: 'rgba(34,37,31,0.04)',
    shadowOffset: { width: 0, height: 2 },
    shadowOpacity: 1,
    shadowRadius: 8,
    elevation: 1,
  },
  raised: {
    shadowColor: 'rgba(29,21,19,0.10)',
    shadowOffset: { width: 0, height: 5 },
    shadowOpacity: 1,
    shadowRadius: 14,
    elevation: 3,
  },
  floating: {
    shadowColor: 'rgba(29,21,19,0.14)',
    shadowOffset: { width: 0, height: 8 },
    shadowOpacity: 1,
    shadowRadius: 22,
    elevation: 6,
  },
  sheet: {
    shadowColor: 'rgba(33,21,19,0.18)',
    shadowOffset: { width: 0, height: -4 },
    shadowOpacity: 1,
    shadowRadius: 24,
    elevation: 10,
  },
} as const;

/**
 * The same objects as in `elevation`, not copies, so a changed preset shows in both.
 */
export const shadows = { card: elevation.card, floating: elevation.floating } as const;

/**
 * The easings are CSS curves written as strings. `standard` and `emphasized` are the same curve at
 * present.
 */
export const motion = {
  duration: { instant: 0, quick: 120, base: 180, deliberate: 240, sheet: 320 },
  easing: {
    standard: 'cubic-bezier(0.2, 0, 0, 1)',
    emphasized: 'cubic-bezier(0.2, 0, 0, 1)',
    exit: 'cubic-bezier(0.4, 0, 1, 1)',
  },
} as const;

/** Stacking order: the way out stands above everything. */
export const layers = {
  base: 0,
  raised: 10,
  header: 20,
  footer: 30,
  sheet: 40,
  dialog: 50,
  toast: 60,
  quickExit: 70,
} as const;

/**
 * These overlays are fixed and do not follow the display mode; `pressed` equals the light set's
 * `overlay`. For a colour that fits the mode, take `overlay` from the set in force.
 */
export const feedback = {
  opacity: { pressed: 0.86, disabled: 0.42, subtleDisabled: 0.58 },
  overlay: { pressed: 'rgba(33,21,19,0.08)', selected: 'rgba(113,59,93,0.12)', danger: 'rgba(169,49,58,0.10)' },
} as const;

/** `color` names the entry of the colour set in force. */
export const focus = { ringWidth: borders.focus, ringOffset: 2, color: 'focusRing' } as const satisfies {
  ringWidth: number;
  ringOffset: number;
  /**
   * Must be a key of the colour set, so that `colors[focus.color]` works in each mode. A hex code
   * here does not compile.
   */
  color: keyof ThemeColorSet;
};

/**
 * The contrast figures are ratios, from 1 for equal colours to 21 for black on white. The tone
 * test has its own 4.5 written in, so a new `bodyText` value does not change what it checks.
 */
export const accessibility = {
  minTouchTarget: touchTargets.minimum,
  preferredTouchTarget: touchTargets.comfortable,
  contrast: { bodyText: 4.5, largeText: 3, nonText: 3 },
  dynamicType: { minimumScale: 1, expectedContentSize: 'extraLarge', allowFontScaling: true },
  focusOrder: 'top-to-bottom-left-to-right',
} as const;

/**
 * Gathers the tables above by reference. `colors` means something else here than the export of
 * that name: it holds all three sets, so a colour is `koraLuneTokens.colors.dark.primary`, while
 * the export is the light set alone.
 */
export const koraLuneTokens = {
  palette,
  colors: themeColors,
  semanticStates,
  fontFamilies,
  typography,
  spacing,
  radii,
  borders,
  touchTargets,
  layout,
  elevation,
  shadows,
  motion,
  layers,
  feedback,
  focus,
  accessibility,
};
