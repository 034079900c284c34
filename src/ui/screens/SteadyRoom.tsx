import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

type SteadyRoomProps = { isShown: boolean; style?: StyleProp<ViewStyle>; children: ReactNode };

/** Around what comes and goes by itself: while nobody sees or hears it, its room stays, and nothing below moves. */
export function SteadyRoom({ isShown, style, children }: SteadyRoomProps) {
  return (
    <View
      aria-hidden={!isShown}
      importantForAccessibility={isShown ? 'auto' : 'no-hide-descendants'}
      style={[style, !isShown && styles.unseen]}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ unseen: { opacity: 0 } });
