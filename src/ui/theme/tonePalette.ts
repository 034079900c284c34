// Gives the four colours for a tone's name.
import { type SemanticState, semanticStates, type ThemeColorSet } from './tokens';

export type SemanticTone = 'primary' | 'neutral' | SemanticState;

export type TonePalette = {
  /** Icons, short texts, accent marks. */
  color: string;
  /** Text and icons on a fill of `color`. */
  foreground: string;
  /** The pale fill behind a tone. */
  muted: string;
  border: string;
};

export function getTonePalette(colors: ThemeColorSet, tone: SemanticTone = 'neutral'): TonePalette {
  if (tone === 'neutral') {
    return {
      color: colors.textSecondary,
      foreground: colors.foreground,
      muted: colors.surfaceAlt,
      border: colors.divider,
    };
  }
  if (tone === 'primary') {
    return {
      color: colors.primary,
      foreground: colors.primaryForeground,
      muted: colors.primaryMuted,
      border: colors.primary,
    };
  }
  const state = semanticStates[tone];
  const color = colors[state.color];
  return { color, foreground: colors[state.foreground], muted: colors[state.muted], border: color };
}
