// The plain frame of most screens, clear of bars and cut-outs.
import { HeaderShownContext } from '@react-navigation/elements';
import { type ReactNode, use } from 'react';
import { StyleSheet, View } from 'react-native';
import { type Edge, SafeAreaView } from 'react-native-safe-area-context';
import { BrandBar } from '../brand/BrandBar';
import { useTheme } from '../theme/ThemeProvider';
import { layout, spacing } from '../theme/tokens';
import { ScrollPage } from './BroughtIntoView';

export type ScreenProps = {
  children?: ReactNode;
  /**
   * The top edge is dropped from these while the navigator shows a header, since that header
   * already covers the status bar's space.
   */
  edges?: readonly Edge[];
  scrollable?: boolean;
  /** Shows the wordmark at the top, unless the navigator has a header there. */
  brandHeader?: boolean;
  /** Stays in sight below what scrolls: the button that leads on. */
  footer?: ReactNode;
};

const ALL_EDGES: readonly Edge[] = ['top', 'bottom', 'left', 'right'];

/**
 * Puts the children in a ScrollPage or a plain filling view. The footer stands outside both, so it
 * doesn't scroll away.
 */
export function Screen({ children, edges = ALL_EDGES, scrollable = false, brandHeader = false, footer }: ScreenProps) {
  const { colors } = useTheme();
  // Decides two things together: with a header there is neither a top inset nor a brand bar, so
  // the two don't stack up at the top.
  const isHeaderShown = use(HeaderShownContext);
  const background = { backgroundColor: colors.background };
  return (
    <SafeAreaView edges={edges.filter((edge) => edge !== 'top' || !isHeaderShown)} style={[styles.fill, background]}>
      {brandHeader && !isHeaderShown && <BrandBar />}
      {scrollable ? (
        <ScrollPage
          accessible={false}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
          style={[styles.fill, background]}
          contentContainerStyle={[styles.grow, background]}
        >
          {children}
        </ScrollPage>
      ) : (
        <View style={styles.fill}>{children}</View>
      )}
      {footer && <View style={styles.footer}>{footer}</View>}
    </SafeAreaView>
  );
}

/**
 * `grow` lets short content fill the height of the page, while longer content can still go past it
 * and scroll. With `flex: 1` on the content that would not work the same way.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  grow: { flexGrow: 1 },
  footer: { paddingHorizontal: layout.screenGutter, paddingVertical: spacing.xs },
});
