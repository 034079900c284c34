// The header above the main tabs.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useOnline } from '~/core/onlineStatus';
import { KIT_COPY } from '~/i18n/kitCopy';
import { appearance } from '~/phone/appearance';
import { IconButton } from '../actions/IconButton';
import { QuickExitButton } from '../actions/QuickExitButton';
import { BrandWordmark } from '../brand/BrandWordmark';
import { AppearanceControl } from '../panels/AppearanceControl';
import { AppText } from '../text/AppText';
import { useTheme } from '../theme/ThemeProvider';
import { layout, spacing, touchTargets } from '../theme/tokens';
import { DOT_SIZE, headerLayout } from './headerLayout';

export type AppHeaderProps = {
  /**
   * If it is left out or equals PRODUCT_TITLE, no title is drawn and the wordmark may grow wider.
   */
  title?: string;
  /** Only read out, after the title. */
  subtitle?: string;
  /**
   * A handler alone adds no button: the show flags decide what is drawn, and these two are simply
   * handed on.
   */
  onSettingsPress?: () => void;
  onQuickExitPress?: () => void;
  showSettings?: boolean;
  showQuickExit?: boolean;
  showAppearance?: boolean;
  /**
   * Turn this off where something above the header already keeps clear of the status bar, or the
   * gap appears twice.
   */
  withTopInset?: boolean;
  /** Draws the wordmark if it needs to react to touches. */
  renderWordmark?: (width: number) => ReactNode;
  /**
   * Comes after the header's own padding and can override it. The width is still divided on the
   * basis of `layout.screenGutter`, so another horizontal padding makes that sum wrong.
   */
  style?: StyleProp<ViewStyle>;
};

const plainWordmark = (width: number) => <BrandWordmark width={width} animated={false} />;

/**
 * Lets headerLayout decide the wordmark's width and the title's place, then draws one row, with
 * the title under it if it didn't fit.
 */
export function AppHeader({
  title,
  subtitle,
  onSettingsPress,
  onQuickExitPress,
  showSettings = true,
  showQuickExit = true,
  showAppearance = false,
  withTopInset = true,
  renderWordmark = plainWordmark,
  style,
}: AppHeaderProps) {
  const { colors } = useTheme();
  const { width, fontScale } = appearance.useWindow();
  // Must count the same flags that draw the buttons below, because the width left for wordmark and
  // title depends on it. The defaults give 2; with the appearance control it is 3.
  const actions = [showAppearance, showSettings, showQuickExit].filter(Boolean).length;
  // With 'none' the title element below is still built, but neither of the two places draws it.
  const { wordmarkWidth, titlePlace } = headerLayout({ windowWidth: width, fontScale, title, actions });
  const titleText = (
    <AppText
      accessibilityRole="header"
      accessibilityLabel={subtitle ? `${title}, ${subtitle}` : title}
      numberOfLines={titlePlace === 'row' ? 1 : 2}
      type="titleMedium"
      style={styles.title}
    >
      {title}
    </AppText>
  );

  return (
    <SafeAreaView edges={withTopInset ? ['top'] : []} style={{ backgroundColor: colors.background }}>
      <View style={[styles.header, style]}>
        <View style={styles.row}>
          <View style={styles.brand}>
            {renderWordmark(wordmarkWidth)}
            {titlePlace === 'row' && (
              <>
                <View style={[styles.divider, { backgroundColor: colors.border }]} />
                {titleText}
              </>
            )}
            <ConnectionDot />
          </View>
          <View style={styles.actions}>
            {showAppearance && <AppearanceControl inHeader />}
            {showSettings && (
              <IconButton
                icon="settings-outline"
                accessibilityLabel={KIT_COPY.header.settings}
                variant="ghost"
                size="sm"
                onPress={onSettingsPress}
              />
            )}
            {showQuickExit && <QuickExitButton onPress={onQuickExitPress} />}
          </View>
        </View>
        {titlePlace === 'below' && <View style={styles.below}>{titleText}</View>}
      </View>
    </SafeAreaView>
  );
}

/**
 * The colour tells only online from offline. How many things wait in the queue is in the label
 * alone, so it reaches screen readers but doesn't change the dot.
 */
function ConnectionDot() {
  const { colors } = useTheme();
  const { isOnline, queueSize } = useOnline();
  const { online, offline, queued } = KIT_COPY.header;
  const connection = isOnline ? online : offline;
  return (
    <View
      accessible
      accessibilityRole="image"
      accessibilityLabel={queueSize > 0 ? queued(connection, queueSize) : connection}
      style={[styles.dot, { backgroundColor: isOnline ? colors.success : colors.offline }]}
    />
  );
}

/**
 * headerLayout does its sums with the same measures: `sm` before the buttons, `xxs` between them,
 * `xs` between the parts of the brand, and a divider of 1. Change them in both places, or a title
 * may be put in a row that has no room for it. The title may shrink, so a long one is cut short
 * before it pushes the dot away.
 */
const styles = StyleSheet.create({
  header: { paddingHorizontal: layout.screenGutter },
  row: {
    minHeight: touchTargets.minimum + spacing.xs,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.sm,
  },
  brand: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  below: { paddingBottom: spacing.xs },
  divider: { width: 1, height: 20 },
  title: { flexShrink: 1 },
  dot: { width: DOT_SIZE, height: DOT_SIZE, borderRadius: DOT_SIZE / 2 },
  actions: { flexDirection: 'row', alignItems: 'center', gap: spacing.xxs },
});
