/*
 * Draws the button that shows or hides a secret. It keeps no state: the caller owns `isOpen` and
 * changes it in `onPress`.
 */
import { StyleSheet } from 'react-native';
import { Touchable } from '../actions/Touchable';
import { Icon } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { radii, touchTargets } from '../theme/tokens';

/**
 * The labels name what the next press does, so `hide` is read out while the text is visible.
 */
type SecretEyeProps = { isOpen: boolean; onPress: () => void; labels: { show: string; hide: string } };

/** At the end of a field whose text is hidden: shows what is typed. */
export function SecretEye({ isOpen, onPress, labels }: SecretEyeProps) {
  const { colors } = useTheme();
  return (
    <Touchable
      onPress={onPress}
      accessibilityLabel={isOpen ? labels.hide : labels.show}
      accessibilityState={{ checked: isOpen }}
      style={styles.eye}
    >
      <Icon name={isOpen ? 'eye-off-outline' : 'eye-outline'} size={20} color={colors.textSecondary} />
    </Touchable>
  );
}

/**
 * As wide as the room `Input` sets aside for an eye when it measures a hint.
 */
const styles = StyleSheet.create({
  eye: {
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.button,
  },
});
