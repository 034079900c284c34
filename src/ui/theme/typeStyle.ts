// Turns the text style that a caller passes into the one that is drawn.
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { withAppFont } from './fonts';

export type TypeScaling = { allowFontScaling?: boolean; maxFontSizeMultiplier?: number | null };

/** The default size of text that is not inside other text; 14 is React Native's default. */
export const plainType = { fontSize: 14, letterSpacing: 0 } satisfies TextStyle;

export function typeStyle(style: StyleProp<TextStyle>, scale = 1, scaling: TypeScaling = {}): TextStyle {
  const drawn = withAppFont(StyleSheet.flatten(style) ?? {});
  if (scale === 1 || scaling.allowFontScaling === false) return drawn;
  const factor = Math.min(scale, scaling.maxFontSizeMultiplier || scale);
  const { fontSize, lineHeight } = drawn;
  return {
    ...drawn,
    ...(fontSize && { fontSize: fontSize * factor }),
    ...(lineHeight && { lineHeight: lineHeight * factor }),
  };
}
