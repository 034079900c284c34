/*
 * Draws a line across or down a layout as a single view, filled when solid and bordered when
 * broken.
 */
import { type DimensionValue, type StyleProp, View, type ViewStyle } from 'react-native';
import { useTheme } from '../theme/ThemeProvider';

type LineVariant = 'solid' | 'dashed' | 'dotted';

export type SeparatorProps = {
  orientation?: 'horizontal' | 'vertical';
  thickness?: number;
  length?: DimensionValue;
  color?: string;
  variant?: LineVariant;
  /** The margin on both sides, across the line. */
  spacing?: number;
  style?: StyleProp<ViewStyle>;
};

export function Separator({
  orientation = 'horizontal',
  thickness = 1,
  length = '100%',
  color,
  variant = 'solid',
  spacing = 0,
  style,
}: SeparatorProps) {
  const { colors } = useTheme();
  const lineColor = color ?? colors.divider;
  const isVertical = orientation === 'vertical';
  // Length runs along the line and thickness across it, so turning the line swaps width and
  // height, and the margins move to the other two sides.
  const line: ViewStyle = isVertical
    ? { width: thickness, height: length, marginLeft: spacing, marginRight: spacing }
    : { width: length, height: thickness, marginTop: spacing, marginBottom: spacing };
  // A background can't be dashed, so one border draws the pattern. It is as thick as the box and
  // fills it.
  const side = isVertical ? 'borderLeftWidth' : 'borderTopWidth';
  const drawn: ViewStyle =
    variant === 'solid'
      ? { backgroundColor: lineColor }
      : { borderColor: lineColor, borderStyle: variant, [side]: thickness };
  return <View style={[line, drawn, style]} />;
}
