// Large buttons to call for help. The sheet closes before the dialler or the calculator opens.
import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { isDecoyHeld } from '~/core/decoyHold';
import { KENYA_72_HOURS_LINE } from '~/i18n/helpLines';
import { EMERGENCY_HELP_COPY } from '~/i18n/homeCopy';
import { appearance } from '~/phone/appearance';
import { Button, IconButton } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { WayOut } from '~/ui/actions/WayOut';
import { useReducedMotion } from '~/ui/hooks/useReducedMotion';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { ModalLayer } from '~/ui/panels/ModalLayer';
import { ScrollPage } from '~/ui/screens/BroughtIntoView';
import { useInsets } from '~/ui/screens/useInsets';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, motion, radii, spacing } from '~/ui/theme/tokens';
import { getTonePalette } from '~/ui/theme/tonePalette';

/**
 * Time in milliseconds between asking the sheet to close and running what was tapped.
 */
const CLOSE_DELAY_MS = 100;

/**
 * One call tile. The key has to differ within a list, because it becomes the React key. The sheet
 * wraps onPress, so it runs after closing and not at the tap itself.
 */
export type EmergencyHelpCall = {
  key: string;
  number: string;
  label: string;
  tone: 'critical' | 'support';
  onPress: () => void;
};

/**
 * Without onQuickExit the row for leaving is not drawn at all, and without a footnote its text is
 * left out. The calls appear in the order given.
 */
type EmergencyHelpSheetProps = {
  visible: boolean;
  onClose: () => void;
  title: string;
  message: string;
  calls: readonly EmergencyHelpCall[];
  onQuickExit?: () => void;
  footnote?: string;
};

/**
 * The open sheet is mounted only while visible. Each opening therefore starts with new state, and
 * the slide from below runs again without anything having to be reset.
 */
export function EmergencyHelpSheet({ visible, ...sheet }: EmergencyHelpSheetProps) {
  return visible && <OpenSheet {...sheet} />;
}

/**
 * Draws the sheet and lets it slide in. Nothing here hides it: closing means calling onClose,
 * after which the parent has to set visible to false.
 */
function OpenSheet({
  onClose,
  title,
  message,
  calls,
  onQuickExit,
  footnote,
}: Omit<EmergencyHelpSheetProps, 'visible'>) {
  const { colors } = useTheme();
  // Width and type size together decide how the tiles stand. A window 360 wide at scale 1 gives
  // 360, which is not below 340, so they stand side by side; at scale 1.3 it gives about 277, and
  // they are stacked.
  const { width, height, fontScale } = appearance.useWindow();
  const hasRoom = useRoomForPictures();
  const insets = useInsets();
  const reducedMotion = useReducedMotion();
  // Created once, by the function form of useState, so that a new render does not start the
  // movement afresh. It begins a full window height below its place, which is out of sight, or
  // already in place when motion is reduced.
  const [below] = useState(() => new Animated.Value(reducedMotion ? 0 : height));
  useEffect(() => {
    // With a duration of 0 the sheet lands at once. This also holds when the setting changes while
    // the sheet is open, because the effect then runs again.
    const duration = reducedMotion ? 0 : motion.duration.base;
    Animated.timing(below, { toValue: 0, duration, easing: Easing.out(Easing.cubic), useNativeDriver: true }).start();
  }, [below, reducedMotion]);

  // Three beside one another need room for the word "Emergency".
  const isStacked = width / fontScale < 340;
  // Makes a handler that closes first and acts 100 ms later. Closing unmounts this component, so
  // the timer must outlive it: clearing it in a cleanup would cancel the call. The decoy is
  // checked when the timer fires and not at the tap, since it may have come up in between; then
  // nothing opens.
  const closeThen = (act: () => void) => () => {
    onClose();
    setTimeout(() => {
      if (!isDecoyHeld()) act();
    }, CLOSE_DELAY_MS);
  };

  // The sheet takes at most nine tenths of the window height, and its content scrolls beyond that,
  // so the cancel button can still be reached in large type. The close icon, the cancel button and
  // the layer call onClose directly, without the delay, as nothing follows them.
  return (
    <ModalLayer label={title} onClose={onClose} closeLabel={EMERGENCY_HELP_COPY.closeLabel}>
      <View style={styles.room}>
        <Animated.View
          accessibilityViewIsModal
          style={[
            styles.sheet,
            { backgroundColor: colors.surface, maxHeight: height * 0.9, transform: [{ translateY: below }] },
          ]}
        >
          <ScrollPage
            showsVerticalScrollIndicator={false}
            contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + spacing.md }]}
          >
            <View style={styles.header}>
              {hasRoom && (
                <View style={[styles.mark, { backgroundColor: colors.criticalMuted }]}>
                  <Icon name="warning-outline" size={20} color={colors.critical} />
                </View>
              )}
              <AppText accessibilityRole="header" type="titleLarge" style={styles.grow}>
                {title}
              </AppText>
              <IconButton icon="close" accessibilityLabel={EMERGENCY_HELP_COPY.closeLabel} onPress={onClose} />
            </View>
            <AppText type="bodyMedium" tone="textSecondary">
              {message}
            </AppText>
            <View style={isStacked ? styles.stack : styles.tiles}>
              {calls.map(({ key, onPress, ...call }) => (
                <CallTile key={key} {...call} isStacked={isStacked} onPress={closeThen(onPress)} />
              ))}
            </View>
            <AppText type="bodySmall">{KENYA_72_HOURS_LINE}</AppText>
            {onQuickExit && <QuickExitRow onPress={closeThen(onQuickExit)} />}
            {footnote && (
              <AppText type="bodySmall" tone="textSecondary" style={styles.centred}>
                {footnote}
              </AppText>
            )}
            <Button title={EMERGENCY_HELP_COPY.cancel} variant="outline" fullWidth onPress={onClose} />
          </ScrollPage>
        </Animated.View>
      </View>
    </ModalLayer>
  );
}

/**
 * Stacked, the icon stands beside a line with number and label; otherwise everything is centred in
 * a column. The spoken label is built from both number and label, so it stays the same in either
 * layout.
 */
function CallTile({
  number,
  label,
  tone,
  isStacked,
  onPress,
}: Omit<EmergencyHelpCall, 'key'> & { isStacked: boolean }) {
  // The mode is needed for the icon alone: it lies on a circle filled with the tone's colour, and
  // takes the background colour in dark mode and the inverse text colour otherwise.
  const { colors, mode } = useTheme();
  const look = getTonePalette(colors, tone);
  return (
    <Touchable
      onPress={onPress}
      accessibilityLabel={EMERGENCY_HELP_COPY.callLabel(number, label)}
      pressedStyle={styles.pressed}
      style={[
        styles.tile,
        isStacked ? styles.wideTile : styles.tallTile,
        { backgroundColor: look.muted, borderColor: look.border },
      ]}
    >
      <View style={[styles.mark, { backgroundColor: look.color }]}>
        <Icon name="call" size={20} color={mode === 'dark' ? colors.background : colors.textInverse} />
      </View>
      <View style={isStacked ? styles.line : styles.centredColumn}>
        <AppText type="headlineSmall" style={!isStacked && styles.centred}>
          {number}
        </AppText>
        <AppText type="labelMedium" style={!isStacked && styles.centred}>
          {label}
        </AppText>
      </View>
    </Touchable>
  );
}

/**
 * The same handler goes to WayOut and to the Touchable inside it. It is already wrapped by
 * closeThen, so a change to what leaving does belongs in the sheet and not here.
 */
function QuickExitRow({ onPress }: { onPress: () => void }) {
  const { colors } = useTheme();
  const { quickExit, quickExitLine, quickExitHint } = EMERGENCY_HELP_COPY;
  return (
    <WayOut onPress={onPress}>
      <Touchable
        onPress={onPress}
        accessibilityLabel={quickExit}
        accessibilityHint={quickExitHint}
        style={[styles.exit, { borderColor: colors.border, backgroundColor: colors.surfaceAlt }]}
      >
        <Icon name="calculator-outline" size={24} color={colors.foreground} />
        <View style={styles.grow}>
          <AppText type="titleSmall">{quickExit}</AppText>
          <AppText type="bodySmall" tone="textSecondary">
            {quickExitLine}
          </AppText>
        </View>
        <Icon name="chevron-forward" size={20} color={colors.textSecondary} />
      </Touchable>
    </WayOut>
  );
}

/**
 * The room fills the layer and pushes the sheet to the bottom edge. With box-none it takes no
 * touches itself, so a tap beside the sheet reaches what lies behind. Tall tiles share the width
 * equally through flex, which only works in the row layout.
 */
const styles = StyleSheet.create({
  room: { flex: 1, justifyContent: 'flex-end', pointerEvents: 'box-none' },
  sheet: { borderTopLeftRadius: radii.sheet, borderTopRightRadius: radii.sheet },
  content: { padding: spacing.gutter, gap: spacing.md },
  header: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  grow: { flex: 1 },
  mark: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  tiles: { flexDirection: 'row', gap: spacing.xs },
  stack: { gap: spacing.xs },
  tile: { borderRadius: radii.card, borderWidth: borders.standard, padding: spacing.sm, gap: spacing.xs },
  tallTile: { flex: 1, minHeight: 112, alignItems: 'center' },
  wideTile: { minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  pressed: { opacity: 0.85 },
  centred: { textAlign: 'center' },
  centredColumn: { alignItems: 'center' },
  line: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: spacing.xs },
  exit: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.sm,
    borderRadius: radii.card,
    borderWidth: borders.standard,
  },
});
