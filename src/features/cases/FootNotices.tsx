import { useFocusEffect } from '@react-navigation/native';
import { type ReactNode, useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { keepToastsAbove } from '../../ui/states/toastFloor';
import { layout, spacing } from '../../ui/theme/tokens';

/** Toasts leave so much room at the foot of every screen. */
const TOAST_ROOM = 80;

/** Notices that come and go by themselves stand below the page, where they move nothing that can be pressed. */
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
