import { useFocusEffect } from '@react-navigation/native';
import { type ReactNode, useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { keepToastsAbove } from '../../ui/states/toastFloor';
import { layout, spacing } from '../../ui/theme/tokens';

/** The space that toasts leave free at the bottom of every screen. */
const TOAST_ROOM = 80;

/** Shows notices that appear and disappear by themselves below the page, where they move no buttons. */
export function FootNotices({ children }: { children: ReactNode }) {
  const [height, setHeight] = useState(0);
  useFocusEffect(useCallback(() => keepToastsAbove(Math.max(0, height - TOAST_ROOM)), [height]));
  return (
    <View
      accessibilityLiveRegion="polite"
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={styles.notices}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  notices: { gap: spacing.xs, paddingHorizontal: layout.screenGutter, paddingVertical: spacing.xs },
});
