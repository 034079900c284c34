import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { TAB_BAR_ROOM, useToastsAbove } from '../../ui/states/useToastsAbove';
import { layout, spacing } from '../../ui/theme/tokens';

/** Shows notices that appear and disappear by themselves below the page, where they move no buttons. */
export function FootNotices({ children }: { children: ReactNode }) {
  const measure = useToastsAbove(TAB_BAR_ROOM);
  return (
    <View accessibilityLiveRegion="polite" onLayout={measure} style={styles.notices}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  notices: { gap: spacing.xs, paddingHorizontal: layout.screenGutter, paddingVertical: spacing.xs },
});
