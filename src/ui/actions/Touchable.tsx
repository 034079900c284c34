// The pressable that every control of the kit is made of. It fades while pressed and shows a ring when focused by the
// keyboard.
import { useState } from 'react';
import { Pressable, type PressableProps, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { isKeyboardFocus, pressOnSpace } from '../screens/keyboard';
import { useTheme } from '../theme/ThemeProvider';
import { focus } from '../theme/tokens';

export type TouchableProps = Omit<PressableProps, 'style' | 'onPress'> & {
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
  /** The look while a finger is down. */
  pressedStyle?: StyleProp<ViewStyle>;
};

const SPACE_BAR_ROLES = ['checkbox', 'radio', 'switch'];

export function Touchable({
  onPress,
  onFocus,
  onBlur,
  accessibilityRole = 'button',
  accessibilityState: state = {},
  style,
  pressedStyle = styles.faded,
  ...props
}: TouchableProps) {
  const { colors } = useTheme();
  const [focused, setFocused] = useState(false);
  const needsSpaceBar = onPress && !props.disabled && SPACE_BAR_ROLES.includes(accessibilityRole);

  return (
    <Pressable
      {...props}
      {...(needsSpaceBar && pressOnSpace(onPress))}
      accessibilityRole={accessibilityRole}
      accessibilityState={state}
      // React Native for the web reads the state only from these properties.
      aria-busy={state.busy}
      aria-checked={accessibilityRole === 'button' ? undefined : state.checked}
      aria-expanded={state.expanded}
      aria-pressed={accessibilityRole === 'button' ? (state.selected ?? state.checked) : undefined}
      onPress={() => onPress?.()}
      onFocus={(event) => {
        setFocused(isKeyboardFocus(event));
        onFocus?.(event);
      }}
      onBlur={(event) => {
        setFocused(false);
        onBlur?.(event);
      }}
      style={({ pressed }) => [
        style,
        pressed && pressedStyle,
        focused && [styles.ring, { outlineColor: colors.focusRing }],
      ]}
    />
  );
}

const styles = StyleSheet.create({
  faded: { opacity: 0.2 },
  ring: { outlineStyle: 'solid', outlineWidth: focus.ringWidth, outlineOffset: focus.ringOffset },
});
