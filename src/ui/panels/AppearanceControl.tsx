// Opens the choice of look and display mode, from a header, a pill or a settings row.
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAppearanceCopy } from '~/i18n/appearanceCopy';
import { IconButton } from '../actions/IconButton';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { Icon } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '../theme/tokens';
import { AppearanceSheet } from './AppearanceSheet';

/**
 * Without either flag the control is a settings row. `inHeader` is looked at first, so with both
 * set it is an icon.
 */
export type AppearanceControlProps = {
  /** Drawn as a pill, not as a settings row. */
  compact?: boolean;
  /** Drawn as an icon. */
  inHeader?: boolean;
};

/**
 * Draws one of three triggers from the current theme and opens the same sheet from each. It keeps
 * only whether the sheet is open. The look and mode come from the theme provider, so the texts
 * here follow a choice made in the sheet.
 */
export function AppearanceControl({ compact = false, inHeader = false }: AppearanceControlProps) {
  const { colors, theme, visualStyle } = useTheme();
  const [isOpen, setOpen] = useState(false);
  const open = () => setOpen(true);
  const copy = useAppearanceCopy();
  // The copy is keyed by the stored values themselves, so a new look or mode needs a text under
  // its own name.
  const look = copy[visualStyle];
  const mode = copy[theme];
  // The icon and the pill speak only the look, as in "Appearance: Classic". The settings row also
  // shows the mode and so adds it: "Appearance: Classic, High contrast".
  const shortName = `${copy.appearance}: ${look}`;
  const surface = { backgroundColor: colors.surface };

  return (
    <>
      {inHeader ? (
        <IconButton
          icon="color-palette-outline"
          accessibilityLabel={shortName}
          accessibilityHint={copy.choose}
          variant="ghost"
          size="sm"
          onPress={open}
        />
      ) : (
        <Touchable
          onPress={open}
          accessibilityRole="button"
          accessibilityLabel={compact ? shortName : `${shortName}, ${mode}`}
          accessibilityHint={copy.choose}
          pressedStyle={styles.pressed}
          style={[
            styles.trigger,
            surface,
            compact ? [styles.pill, { borderColor: colors.input }] : [styles.row, { borderColor: colors.border }],
          ]}
        >
          <Icon name="color-palette-outline" size={compact ? 20 : 24} color={colors.primary} />
          {compact ? (
            <AppText type="bodySmall" style={styles.shrink}>
              {look}
            </AppText>
          ) : (
            <View style={styles.texts}>
              <AppText type="titleSmall">{copy.appearance}</AppText>
              <AppText type="bodySmall" tone="textSecondary">{`${look} · ${mode}`}</AppText>
            </View>
          )}
          <Icon name={compact ? 'chevron-down' : 'chevron-forward'} size={18} color={colors.textSecondary} />
        </Touchable>
      )}
      {isOpen && <AppearanceSheet onClose={() => setOpen(false)} />}
    </>
  );
}

/**
 * `row` comes after `trigger` in the style list, so its minimum height of 56 replaces the general
 * one. The pill is as wide as its content up to the full width, and beyond that its text shrinks,
 * leaving the icons their room.
 */
const styles = StyleSheet.create({
  trigger: {
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.sm,
    paddingVertical: spacing.xs,
    borderWidth: borders.standard,
  },
  pill: { alignSelf: 'flex-start', maxWidth: '100%', borderRadius: radii.round },
  row: { minHeight: 56, borderRadius: radii.card },
  pressed: { opacity: 0.8 },
  texts: { flex: 1 },
  shrink: { flexShrink: 1 },
});
