// Text in the app's typeface and colour. Screens use it in place of React Native's own.
import { type ComponentProps, createContext, use } from 'react';
import { StyleSheet, Text, type TextStyle } from 'react-native';
import { useTheme } from '../theme/ThemeProvider';
import { type ThemeColorSet, typography } from '../theme/tokens';
import { plainType, typeStyle } from '../theme/typeStyle';
import { useTypeScale } from './useTypeScale';

export type AppTextProps = ComponentProps<typeof Text> & {
  /** What kind of text this is: its size, height and weight. */
  type?: keyof typeof typography;
  /** Its colour, by the name that the theme gives it. Text inside text keeps the outer colour without one. */
  tone?: keyof ThemeColorSet;
};

/** Text inside text inherits all styles except the weight, because each weight is a font file of its own. */
const OuterType = createContext<Pick<TextStyle, 'fontFamily' | 'fontWeight'> | null>(null);

export function AppText({ type, tone, style, children, ...rest }: AppTextProps) {
  const { colors } = useTheme();
  const scale = useTypeScale();
  const outer = use(OuterType);
  const start = outer ?? { ...plainType, color: colors.foreground };
  const asked: TextStyle = {
    ...start,
    ...(type && typography[type]),
    ...(tone && { color: colors[tone] }),
    ...StyleSheet.flatten(style),
  };
  const holdsOnlyWords = typeof children === 'string' || typeof children === 'number';
  return (
    <Text {...rest} style={typeStyle(asked, scale, rest)}>
      {holdsOnlyWords ? (
        children
      ) : (
        <OuterType value={{ fontFamily: asked.fontFamily, fontWeight: asked.fontWeight }}>{children}</OuterType>
      )}
    </Text>
  );
}
