/*
 * Picks the light or dark artwork and shows it either as a still logo or with the moving lights.
 * Both ways share the same frame and screen reader props, so switching `animated` changes neither
 * size nor name.
 */
import { Image } from 'react-native';
import { useTheme } from '../theme/ThemeProvider';
import { WordmarkHighlights } from './WordmarkHighlights';
import { darkWordmark, lightWordmark } from './wordmarkArtwork';
import { wordmarkFrame, wordmarkName } from './wordmarkFrame';

export type BrandWordmarkProps = {
  width?: number;
  /** Artwork for a dark background; by default as the theme is. */
  inverted?: boolean;
  accessible?: boolean;
  animated?: boolean;
};

export function BrandWordmark({ width = 144, inverted, accessible = true, animated = true }: BrandWordmarkProps) {
  const { colorScheme } = useTheme();
  // The comparison binds tighter than `??`, so `inverted={false}` forces the light artwork even in
  // a dark theme; only leaving it out follows the theme.
  const artwork = (inverted ?? colorScheme === 'dark') ? darkWordmark : lightWordmark;
  if (animated) {
    // With another artwork the animation plays again.
    const key = artwork === darkWordmark ? 'dark' : 'light';
    return <WordmarkHighlights key={key} width={width} artwork={artwork} accessible={accessible} />;
  }
  return (
    <Image source={artwork.logo} resizeMode="contain" style={wordmarkFrame(width)} {...wordmarkName(accessible)} />
  );
}
