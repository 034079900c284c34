// The small decorative drawings of the warm look. They are left out where there is little room.
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Circle, G, Path, Rect } from 'react-native-svg';
import { appearance } from '~/phone/appearance';
import { useTheme } from '../theme/ThemeProvider';
import type { ThemeColorSet } from '../theme/tokens';

/**
 * A new kind doesn't compile until `SUBJECTS` has a drawing for it.
 */
export type IllustrationKind = 'journey' | 'privacy' | 'support' | 'evidence' | 'learn';

export type SafetyIllustrationProps = {
  kind?: IllustrationKind;
  /**
   * Width and height in layout units. The drawings use a grid of 200, so at the default 160 each
   * unit is 0.8 wide and a stroke of 3 comes out as 2.4.
   */
  size?: number;
  /** Hides it in narrow windows and with large type. */
  responsive?: boolean;
};

export function SafetyIllustration({ kind = 'journey', size = 160, responsive = false }: SafetyIllustrationProps) {
  // Both hooks run before the early returns below, so their order stays the same when the style or
  // the window changes.
  const { colors, visualStyle } = useTheme();
  const { width, fontScale } = appearance.useWindow();
  if (visualStyle === 'classic') return null;
  // The limits are sharp: a width of 360 still shows the picture and 359 doesn't, while a font
  // scale of exactly 1.3 already hides it.
  if (responsive && (width < 360 || fontScale >= 1.3)) return null;

  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[styles.picture, { width: size, height: size }]}
    >
      <Svg width={size} height={size} viewBox="0 0 200 200" fill="none">
        <Backdrop colors={colors} />
        {SUBJECTS[kind](colors)}
      </Svg>
    </View>
  );
}

/** An arch with the sun in it, and a little growing at its foot. */
function Backdrop({ colors }: { colors: ThemeColorSet }) {
  // Shared by the three ground lines, each of which adds its own opacity. `as const` keeps "round"
  // a literal type, which the stroke props ask for.
  const ground = { stroke: colors.support, strokeWidth: 3, strokeLinecap: 'round' } as const;
  return (
    <>
      <Path d="M22 166V100a78 78 0 0 1 156 0v66a12 12 0 0 1-12 12H34a12 12 0 0 1-12-12Z" fill={colors.parchment} />
      <Circle cx={144} cy={52} r={22} fill={colors.primary} opacity={0.24} />
      <Path d="M12 170c22-9 40-9 62 0s42 9 62 0 36-8 52 0" {...ground} opacity={0.7} />
      <Path d="M34 184c14-5 26-5 40 0" {...ground} opacity={0.4} />
      <Path d="M122 185c14-5 26-5 40 0" {...ground} opacity={0.4} />
      <G fill={colors.support} opacity={0.7}>
        <Path d="M30 166c-12-8-14-22-8-34 11 7 15 21 8 34Z" />
        <Path d="M33 166c0-13 8-23 21-26 1 13-7 24-21 26Z" />
        <Path d="M172 166c-9-9-9-22-1-32 9 9 10 22 1 32Z" />
      </G>
    </>
  );
}

/**
 * Spread into strokes so that their ends and corners match.
 */
const round = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

/**
 * The subjects are plain functions called during render, not components. They must stay free of
 * hooks, because another `kind` calls another function. The tick sets no fill and relies on the
 * `fill="none"` of the surrounding Svg to stay an open line.
 */
function shield(colors: ThemeColorSet): ReactNode {
  return (
    <>
      <Path
        d="M100 50c13 10 27 15 42 16v36c0 27-16 46-42 58-26-12-42-31-42-58V66c15-1 29-6 42-16Z"
        fill={colors.surface}
        stroke={colors.primary}
        strokeWidth={3}
        {...round}
      />
      <Path d="m82 106 13 13 24-27" stroke={colors.primary} strokeWidth={5} {...round} />
    </>
  );
}

/**
 * The bubble spans 46 to 154 across, with its tail ending at 68, 158. The heart comes second
 * because later shapes are painted over earlier ones.
 */
function speech(colors: ThemeColorSet): ReactNode {
  return (
    <>
      <Path
        d="M70 62h60a24 24 0 0 1 24 24v28a24 24 0 0 1-24 24H92l-24 20v-20.1A24 24 0 0 1 46 114V86a24 24 0 0 1 24-24Z"
        fill={colors.surface}
        stroke={colors.support}
        strokeWidth={3}
        {...round}
      />
      <Path d="M100 124c-14-9-22-17-22-27a12 12 0 0 1 22-7 12 12 0 0 1 22 7c0 10-8 18-22 27Z" fill={colors.primary} />
    </>
  );
}

/**
 * The sheet and its text lines share one group, so they tilt together by 6 degrees about a point
 * close to the middle of the sheet. The round badge stands outside the group and stays upright. It
 * is drawn last to cover the sheet's lower corner.
 */
function document(colors: ThemeColorSet): ReactNode {
  return (
    <>
      <G transform="rotate(-6 96 106)">
        <Rect
          x={60}
          y={54}
          width={74}
          height={102}
          rx={12}
          fill={colors.surface}
          stroke={colors.evidence}
          strokeWidth={3}
        />
        <Path d="M76 80h42M76 98h42M76 116h24" stroke={colors.evidence} strokeWidth={4} {...round} />
      </G>
      <Circle cx={134} cy={144} r={22} fill={colors.primary} />
      <Path d="m125 144 7 7 12-14" stroke={colors.primaryForeground} strokeWidth={5} {...round} />
    </>
  );
}

/**
 * The outline mirrors itself about x = 100, from 46 to 154. The spine runs from 78 to 156, where
 * the two pages meet at top and bottom. The text lines stop at 86 and start again at 114, 14 units
 * clear of the spine on either side.
 */
function book(colors: ThemeColorSet): ReactNode {
  return (
    <>
      <Path
        d="M100 78c-16-11-34-15-54-13v78c20-2 38 2 54 13 16-11 34-15 54-13V65c-20-2-38 2-54 13Z"
        fill={colors.surface}
        stroke={colors.consent}
        strokeWidth={3}
        {...round}
      />
      <Path
        d="M100 78v78M60 86c9 0 18 2 26 6M60 106c9 0 18 2 26 6M114 92c8-4 17-6 26-6M114 112c8-4 17-6 26-6"
        stroke={colors.consent}
        strokeWidth={3}
        {...round}
      />
    </>
  );
}

/**
 * Two kinds share the shield, so a change to it shows in both.
 */
const SUBJECTS: Record<IllustrationKind, (colors: ThemeColorSet) => ReactNode> = {
  journey: shield,
  privacy: shield,
  support: speech,
  evidence: document,
  learn: book,
};

/**
 * Without `flexShrink: 0` a crowded row could squeeze the view below the size of the drawing in
 * it. Touches pass through to what lies behind.
 */
const styles = StyleSheet.create({
  picture: { flexShrink: 0, pointerEvents: 'none' },
});
