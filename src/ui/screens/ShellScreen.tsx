// The full frame of a screen: header, network state, body, and a dock for the buttons at its foot.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { type Edge, SafeAreaView } from 'react-native-safe-area-context';
import { NetworkStatusBanner } from '../states/NetworkStatusBanner';
import { useTheme } from '../theme/ThemeProvider';
import { borders, layout, spacing } from '../theme/tokens';
import { AboveKeyboard } from './AboveKeyboard';
import { ScrollPage } from './BroughtIntoView';
import { useScrollsWhole } from './useScrollsWhole';

export type ShellScreenProps = {
  children?: ReactNode;
  header?: ReactNode;
  footer?: ReactNode;
  /** The footer stays in sight even where the rest scrolls as a whole: for a single button. */
  keepsFooter?: boolean;
  /**
   * If false, header and footer stay fixed even in a low window, and the children have to fit or
   * scroll by themselves.
   */
  scrollable?: boolean;
  /** Keeps body and footer above the keyboard. */
  keyboardSafe?: boolean;
  showNetworkStatus?: boolean;
  networkStatusCompact?: boolean;
  edges?: readonly Edge[];
  /**
   * Applies with and without scrolling; `scrollContentStyle` applies only with it and wins where
   * both set the same thing.
   */
  contentStyle?: StyleProp<ViewStyle>;
  scrollContentStyle?: StyleProp<ViewStyle>;
  style?: StyleProp<ViewStyle>;
};

/**
 * The top is left to the header, which can fill the strip behind the status bar with its own
 * background. A screen without a header may have to pass 'top' itself.
 */
const BELOW_HEADER: readonly Edge[] = ['bottom', 'left', 'right'];

/**
 * Builds body and dock once, then places header and dock either around the scrolling page or
 * inside it.
 */
export function ShellScreen({
  children,
  header,
  footer,
  keepsFooter = false,
  scrollable = true,
  keyboardSafe = false,
  showNetworkStatus = true,
  networkStatusCompact = false,
  edges = BELOW_HEADER,
  contentStyle,
  scrollContentStyle,
  style,
}: ShellScreenProps) {
  const { colors } = useTheme();
  const isLow = useScrollsWhole();
  // A window 800 high with type at 2 counts as 400, which is under 480, so here header and body
  // scroll together.
  const scrollsWhole = scrollable && isLow;
  // The banner is mounted at both ends of the body, and `place` tells the two apart.
  const body = (
    <>
      {showNetworkStatus && <NetworkStatusBanner place="top" compact={networkStatusCompact} />}
      {children}
      {showNetworkStatus && <NetworkStatusBanner place="end" compact={networkStatusCompact} />}
    </>
  );
  // Drawn in one of two places, whose conditions are exact opposites: inside the page if
  // everything scrolls and the footer isn't kept, otherwise below it. Change both together, or the
  // buttons appear twice or not at all.
  const dock = footer && (
    <View style={[styles.dock, { backgroundColor: colors.background, borderTopColor: colors.divider }]}>{footer}</View>
  );
  return (
    <SafeAreaView edges={edges} style={[styles.fill, { backgroundColor: colors.canvas }, style]}>
      <AboveKeyboard enabled={keyboardSafe}>
        {!scrollsWhole && header}
        {scrollable ? (
          <ScrollPage
            accessible={false}
            keyboardShouldPersistTaps="handled"
            showsVerticalScrollIndicator={false}
            style={styles.fill}
            contentContainerStyle={styles.grow}
          >
            {scrollsWhole && header}
            <View style={[styles.grow, styles.body, contentStyle, scrollContentStyle]}>{body}</View>
            {scrollsWhole && !keepsFooter && dock}
          </ScrollPage>
        ) : (
          <View style={[styles.fill, styles.body, contentStyle]}>{body}</View>
        )}
        {(!scrollsWhole || keepsFooter) && dock}
      </AboveKeyboard>
    </SafeAreaView>
  );
}

/**
 * The page's content and the body both grow, so under a short body a dock that scrolls along still
 * sits at the foot.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  grow: { flexGrow: 1 },
  body: { gap: spacing.md, padding: layout.screenGutter },
  dock: { paddingHorizontal: layout.screenGutter, paddingTop: spacing.sm, borderTopWidth: borders.hairline },
});
