/*
 * Turns an elevation preset into a `boxShadow` string: `card` gives "0px 2px 8px
 * rgba(34,37,31,0.04)".
 */
import type { ViewStyle } from 'react-native';
import { elevation } from './tokens';

export function shadow(preset: keyof typeof elevation): ViewStyle {
  const { shadowOffset, shadowRadius, shadowColor } = elevation[preset];
  return { boxShadow: `${shadowOffset.width}px ${shadowOffset.height}px ${shadowRadius}px ${shadowColor}` };
}
