import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { layout, spacing } from '~/ui/theme/tokens';

/** A row that scrolls from edge to edge of the window and begins in line with the texts. */
export function EdgeStrip({ gap = spacing.xs, children }: { gap?: number; children: ReactNode }) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.strip}
      contentContainerStyle={[styles.content, { gap }]}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  strip: { marginHorizontal: -layout.screenGutter },
  content: { paddingHorizontal: layout.screenGutter, paddingVertical: spacing.xxs },
});
