// Look and display mode. A choice takes effect at once, as soon as it is saved on the phone.
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ThemePreference, VisualStyle } from '~/core/storage/appearancePreferences';
import { useAppearanceCopy } from '~/i18n/appearanceCopy';
import { appearance } from '~/phone/appearance';
import { Button } from '../actions/Button';
import { IconButton } from '../actions/IconButton';
import { Touchable } from '../actions/Touchable';
import { BroughtIntoView, ScrollPage } from '../screens/BroughtIntoView';
import { useInsets } from '../screens/useInsets';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '../theme/tokens';
import { getVisualStyleColors } from '../theme/visualStyles';
import { ModalLayer } from './ModalLayer';

/**
 * The order here is the order on the screen. Each value is also the key of its text in the
 * appearance copy.
 */
const MODES: [ThemePreference, IconName][] = [
  ['system', 'phone-portrait-outline'],
  ['light', 'sunny-outline'],
  ['dark', 'moon-outline'],
  ['highContrast', 'contrast-outline'],
];

/**
 * Holds only the progress of saving. What is selected comes from the theme provider, so a radio
 * button moves when the provider's value does, not when it is tapped. The close and done buttons
 * stay usable during a save, and closing doesn't cancel it.
 */
export function AppearanceSheet({ onClose }: { onClose: () => void }) {
  const copy = useAppearanceCopy();
  const { colors, theme, visualStyle, isHighContrast, setTheme, setVisualStyle } = useTheme();
  // Covers looks and modes together: while either is being saved all options are disabled, and
  // there is one error text for both.
  const [state, setState] = useState<'idle' | 'saving' | 'failed'>('idle');
  // A second tap may come before the screen has been drawn again.
  const isBusy = useRef(false);
  const { bottom } = useInsets();
  const isSaving = state === 'saving';

  // Runs one save at a time. Tapping Dark while Follow phone is selected sets the flag, shows the
  // saving text and calls `setTheme('dark')`. On success the state returns to idle. On failure it
  // becomes `failed`, which shows the alert until the next attempt sets `saving`.
  const change = async (save: () => Promise<void>) => {
    if (isBusy.current) return;
    // Set before the first `await`, so a second tap handled in the same moment already sees it.
    // The state alone would come too late, since it disables the options only with the next
    // drawing.
    isBusy.current = true;
    setState('saving');
    // Both outcomes become a boolean, so a rejected save doesn't throw here. Otherwise the flag
    // below would stay set and the sheet would ignore every later choice.
    const failed = await save().then(
      () => false,
      () => true,
    );
    isBusy.current = false;
    setState(failed ? 'failed' : 'idle');
  };
  // Tapping the look already in use saves nothing, and it also leaves an earlier error on the
  // screen.
  const chooseStyle = (next: VisualStyle) => {
    // The sheet shows the error.
    if (next !== visualStyle) void change(() => setVisualStyle(next));
  };
  // Compares with the preference, not with the colours it leads to: with Follow phone on a dark
  // phone, choosing Dark is still a change and gets saved.
  const chooseMode = (next: ThemePreference) => {
    if (next !== theme) void change(() => setTheme(next));
  };

  return (
    <ModalLayer label={copy.choose} onClose={onClose}>
      <View style={styles.foot}>
        <View accessibilityViewIsModal style={[styles.sheet, { backgroundColor: colors.surface }]}>
          <ScrollPage contentContainerStyle={[styles.content, { paddingBottom: spacing.md + bottom }]}>
            <View style={styles.heading}>
              <AppText accessibilityRole="header" type="titleLarge" style={styles.grow}>
                {copy.choose}
              </AppText>
              <IconButton
                icon="close"
                accessibilityLabel={copy.close}
                variant="secondary"
                size="sm"
                onPress={onClose}
              />
            </View>
            <AppText type="bodySmall" tone="textSecondary">
              {copy.help}
            </AppText>
            <StyleOption value="warm" disabled={isSaving} onChoose={chooseStyle} />
            <StyleOption value="classic" disabled={isSaving} onChoose={chooseStyle} />
            {isHighContrast && (
              <AppText type="bodySmall" tone="textSecondary">
                {copy.contrast}
              </AppText>
            )}
            <AppText accessibilityRole="header" type="titleMedium">
              {copy.display}
            </AppText>
            <View style={styles.modes}>
              {MODES.map(([value, icon]) => (
                <ModeOption key={value} value={value} icon={icon} disabled={isSaving} onChoose={chooseMode} />
              ))}
            </View>
            {isSaving && (
              <AppText accessibilityLiveRegion="polite" tone="textSecondary">
                {copy.saving}
              </AppText>
            )}
            {state === 'failed' && (
              <BroughtIntoView>
                <AppText accessibilityRole="alert" tone="destructive">
                  {copy.error}
                </AppText>
              </BroughtIntoView>
            )}
            <Button title={copy.done} onPress={onClose} fullWidth />
          </ScrollPage>
        </View>
      </View>
    </ModalLayer>
  );
}

/**
 * Shared by both kinds of option. They report the tapped value and leave it to the sheet to decide
 * whether anything has to be saved.
 */
type OptionProps<Value> = { value: Value; disabled: boolean; onChoose: (value: Value) => void };

/**
 * A look with its name, description and three sample colours. The samples are hidden from screen
 * readers, which get name and description as one label.
 */
function StyleOption({ value, disabled, onChoose }: OptionProps<VisualStyle>) {
  const copy = useAppearanceCopy();
  const { colors, colorScheme, visualStyle } = useTheme();
  const selected = value === visualStyle;
  // Takes the colours of the look on offer, not of the one in use, in the current colour scheme.
  // So Classic shows its own colours while Warm safety is active.
  const swatches = getVisualStyleColors(value, colorScheme);
  const name = copy[value];
  // Built from the value, giving `warmDescription` or `classicDescription`. A further look needs
  // such a text beside its name.
  const description = copy[`${value}Description`];
  return (
    <Touchable
      onPress={() => onChoose(value)}
      disabled={disabled}
      accessibilityRole="radio"
      accessibilityLabel={`${name}. ${description}`}
      accessibilityState={{ checked: selected, selected, disabled }}
      pressedStyle={styles.pressed}
      style={[styles.style, optionColors(selected, colors)]}
    >
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.swatches}>
        {[swatches.canvas, swatches.primary, swatches.support].map((color) => (
          <View key={color} style={[styles.swatch, { backgroundColor: color, borderColor: colors.input }]} />
        ))}
      </View>
      <View style={styles.heading}>
        <AppText type="titleMedium" style={styles.grow}>
          {name}
        </AppText>
        <Icon
          name={selected ? 'radio-button-on' : 'radio-button-off'}
          size={24}
          color={selected ? colors.primary : colors.textSecondary}
        />
      </View>
      <AppText type="bodySmall" tone="textSecondary">
        {description}
      </AppText>
    </Touchable>
  );
}

/**
 * A mode in the two-column grid. The selected one differs by a checkmark as well as by colour, so
 * it can be told apart without seeing the colours.
 */
function ModeOption({ value, icon, disabled, onChoose }: OptionProps<ThemePreference> & { icon: IconName }) {
  const copy = useAppearanceCopy();
  const { colors, theme } = useTheme();
  // From a scale of 1.3 each mode gets a line of its own. At 1.2 they still stand in pairs, so the
  // four modes take two lines.
  const { fontScale } = appearance.useWindow();
  const selected = value === theme;
  return (
    <Touchable
      onPress={() => onChoose(value)}
      disabled={disabled}
      accessibilityRole="radio"
      accessibilityLabel={copy[value]}
      accessibilityState={{ checked: selected, selected, disabled }}
      pressedStyle={styles.pressed}
      style={[styles.mode, fontScale >= 1.3 && styles.alone, optionColors(selected, colors)]}
    >
      <Icon name={icon} size={18} color={selected ? colors.primary : colors.textSecondary} />
      <AppText type="labelMedium" style={styles.grow}>
        {copy[value]}
      </AppText>
      {selected && <Icon name="checkmark-circle" size={18} color={colors.primary} />}
    </Touchable>
  );
}

/**
 * Changes colours only. The border is equally wide in both states, so selecting an option doesn't
 * shift the layout.
 */
const optionColors = (selected: boolean, colors: ReturnType<typeof useTheme>['colors']) =>
  selected
    ? { borderColor: colors.primary, backgroundColor: colors.primaryMuted }
    : { borderColor: colors.input, backgroundColor: colors.surface };

/**
 * Two modes at 44% take 88% of a line and leave space for the gap, and growing fills the rest. A
 * third would need 132%, so it wraps. `overflow: 'hidden'` on the sheet cuts scrolling content off
 * at the rounded corners.
 */
const styles = StyleSheet.create({
  foot: { flex: 1, justifyContent: 'flex-end', alignItems: 'center', pointerEvents: 'box-none' },
  sheet: {
    width: '100%',
    maxWidth: 560,
    maxHeight: '90%',
    borderTopLeftRadius: radii.sheet,
    borderTopRightRadius: radii.sheet,
    overflow: 'hidden',
  },
  content: { gap: spacing.sm, paddingHorizontal: spacing.md, paddingTop: spacing.sm },
  heading: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  grow: { flex: 1 },
  style: { gap: spacing.xs, padding: spacing.sm, borderWidth: borders.emphasized, borderRadius: radii.card },
  swatches: { flexDirection: 'row', gap: spacing.xs },
  swatch: { width: 24, height: 24, borderRadius: 12, borderWidth: borders.standard },
  modes: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  mode: {
    flexBasis: '44%',
    flexGrow: 1,
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.sm,
    paddingVertical: spacing.xs,
    borderWidth: borders.standard,
    borderRadius: radii.button,
  },
  // In large type only one fits in a line.
  alone: { flexBasis: '100%' },
  pressed: { opacity: 0.8 },
});
