// The buttons at the bottom of a screen. The main one is lowest, nearest to the thumb.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { spacing } from '../theme/tokens';
import { Button, type ButtonProps } from './Button';

export type StickyFooterActionsProps = {
  /**
   * Its own variant wins over the default given below, but fullWidth is set after the spread and
   * can't be changed from here.
   */
  primaryAction?: ButtonProps;
  secondaryAction?: ButtonProps;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/**
 * The order in the column is the order on the screen: children, then the secondary action, then
 * the primary one. An action that is not given leaves no gap.
 */
export function StickyFooterActions({ primaryAction, secondaryAction, children, style }: StickyFooterActionsProps) {
  return (
    <View style={[styles.column, style]}>
      {children}
      {secondaryAction && <Button variant="outline" {...secondaryAction} fullWidth />}
      {primaryAction && <Button variant="primary" {...primaryAction} fullWidth />}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: spacing.xs, paddingBottom: spacing.sm },
});
