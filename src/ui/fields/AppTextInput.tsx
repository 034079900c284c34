// React Native's text field in the app's typeface, without a frame. Most screens want `Input`.
import type { ComponentProps } from 'react';
import { TextInput } from 'react-native';
import { useTypeScale } from '../text/useTypeScale';
import { useTheme } from '../theme/ThemeProvider';
import { plainType, typeStyle } from '../theme/typeStyle';

export type AppTextInputProps = ComponentProps<typeof TextInput>;

export function AppTextInput({ style, ...rest }: AppTextInputProps) {
  const { colors } = useTheme();
  const scale = useTypeScale();
  const start = { ...plainType, color: colors.foreground };
  return (
    <TextInput
      placeholderTextColor={colors.textTertiary}
      selectionColor={colors.primary}
      // The phone would offer to keep what was typed, and may do so when the calculator has already come.
      autoComplete="off"
      {...rest}
      style={typeStyle([start, style], scale, rest)}
    />
  );
}
