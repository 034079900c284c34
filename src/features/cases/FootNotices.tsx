import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { appearance } from '~/phone/appearance';
import { layout, spacing } from '~/ui/theme/tokens';

/** In large type a notice could leave no room for the page. */
const MOST_OF_WINDOW = 0.3;

/** Shows notices that appear and disappear by themselves below the page, where they move no buttons. */
export function FootNotices({ children }: { children: ReactNode }) {
  const { height } = appearance.useWindow();
  return (
    <View accessibilityLiveRegion="polite">
      <ScrollView style={{ maxHeight: height * MOST_OF_WINDOW }} contentContainerStyle={styles.notices}>
        {children}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  notices: { gap: spacing.xs, paddingHorizontal: layout.screenGutter, paddingVertical: spacing.xs },
});
