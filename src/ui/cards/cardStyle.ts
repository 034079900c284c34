// A card has two layers: the outer one has the shadow, the inner one clips to the rounded corners. Styles for position
// and size go to the outer layer, all others to the inner one.
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

const OUTER_KEYS = new Set<string>([
  'margin',
  'marginTop',
  'marginBottom',
  'marginLeft',
  'marginRight',
  'marginHorizontal',
  'marginVertical',
  'marginStart',
  'marginEnd',
  'alignSelf',
  'alignItems',
  'justifyContent',
  'flex',
  'flexGrow',
  'flexShrink',
  'flexBasis',
  'width',
  'maxWidth',
  'minWidth',
  'height',
  'maxHeight',
  'minHeight',
  'flexDirection',
  'position',
  'top',
  'left',
  'right',
  'bottom',
  'shadowColor',
  'shadowOffset',
  'shadowOpacity',
  'shadowRadius',
  'zIndex',
  'elevation',
  'opacity',
  'transform',
]);

export function splitCardStyle(style: StyleProp<ViewStyle>): { outer: ViewStyle; surface: ViewStyle } {
  const entries = Object.entries(StyleSheet.flatten(style) ?? {});
  return {
    outer: Object.fromEntries(entries.filter(([key]) => OUTER_KEYS.has(key))),
    surface: Object.fromEntries(entries.filter(([key]) => !OUTER_KEYS.has(key))),
  };
}
