import { type ReactElement, useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { appState } from '~/phone/appState';
import { Touchable } from '../actions/Touchable';
import { Icon } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { radii, touchTargets } from '../theme/tokens';

type Labels = { show: string; hide: string };

/**
 * For a field whose text is hidden: its eye shows what is typed, until it is closed or the app is left. Whoever picks up the phone
 * then may be somebody else.
 */
export function useSecretEye(labels: Labels): { secureTextEntry: boolean; endAdornment: ReactElement } {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => appState.onChange((status) => status !== 'active' && setOpen(false)), []);
  const eye = <SecretEye isOpen={isOpen} onPress={() => setOpen(!isOpen)} labels={labels} />;
  return { secureTextEntry: !isOpen, endAdornment: eye };
}

function SecretEye({ isOpen, onPress, labels }: { isOpen: boolean; onPress: () => void; labels: Labels }) {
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

const styles = StyleSheet.create({
  eye: {
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.button,
  },
});
