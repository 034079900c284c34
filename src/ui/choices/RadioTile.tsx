/*
 * Draws a bordered tile with a label and an optional caption that acts as one radio button. It
 * keeps no state: a press calls onPress, even on a tile already checked, and the parent decides
 * which tile is checked next.
 */
import { StyleSheet } from 'react-native';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '../theme/tokens';

type RadioTileProps = {
  label: string;
  caption?: string;
  /**
   * Falls back to the label alone, so a caption that matters for the choice has to be put in here.
   */
  accessibilityLabel?: string;
  checked: boolean;
  onPress: () => void;
};

/** One of a few short choices that stand side by side. */
export function RadioTile({ label, caption, accessibilityLabel = label, checked, onPress }: RadioTileProps) {
  const { colors } = useTheme();
  // Both states use the same border width and differ only in colour and fill, so checking a tile
  // moves nothing.
  return (
    <Touchable
      accessibilityRole="radio"
      accessibilityLabel={accessibilityLabel}
      accessibilityState={{ checked }}
      onPress={onPress}
      style={[
        styles.tile,
        checked
          ? { borderColor: colors.primary, backgroundColor: colors.primaryMuted }
          : { borderColor: colors.border },
      ]}
    >
      <AppText type="labelLarge" tone={checked ? 'primary' : 'foreground'}>
        {label}
      </AppText>
      {caption && (
        <AppText type="caption" tone="textSecondary">
          {caption}
        </AppText>
      )}
    </Touchable>
  );
}

/**
 * Tiles in a row grow to share the free width.
 */
const styles = StyleSheet.create({
  tile: {
    flexGrow: 1,
    minHeight: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.xs,
    borderWidth: borders.standard,
    borderRadius: radii.button,
  },
});
