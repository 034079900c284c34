// The font files that start-up loads, and how a text style finds its file. Android picks a file by family
// name alone, so each weight has a name of its own.
import { Inter_400Regular } from '@expo-google-fonts/inter/400Regular';
import { Inter_700Bold } from '@expo-google-fonts/inter/700Bold';
import type { TextStyle } from 'react-native';
import { fontFamilies } from './tokens';

const BOLD_FAMILY = 'Inter-Bold';

export const fonts = { [fontFamilies.text]: Inter_400Regular, [BOLD_FAMILY]: Inter_700Bold };

const isBold = (weight: TextStyle['fontWeight']) => weight === 'bold' || Number(weight) >= 600;

/** The app's typeface unless the style names another one, as the file of the asked weight. */
export function withAppFont({ fontWeight, ...style }: TextStyle): TextStyle {
  const { fontFamily = fontFamilies.text } = style;
  if (fontFamily !== fontFamilies.text) return { fontWeight, ...style };
  // The font file already has the weight; setting it again would thicken the letters.
  return { ...style, fontFamily: isBold(fontWeight) ? BOLD_FAMILY : fontFamily };
}
