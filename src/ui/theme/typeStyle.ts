// From the style a caller writes to the one that is drawn.
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { withAppFont } from './fonts';

export type TypeScaling = { allowFontScaling?: boolean; maxFontSizeMultiplier?: number | null };

/** What a text starts from that stands on its own; 14 is React Native's own size. */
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
