// A list of things to do with what was just touched.
import { useEffect, useState } from 'react';
import { Animated, ScrollView, StyleSheet, View } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { appearance } from '~/phone/appearance';
import { Touchable } from '../actions/Touchable';
import { useReducedMotion } from '../hooks/useReducedMotion';
import { useInsets } from '../screens/useInsets';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { shadow } from '../theme/shadow';
import { useTheme } from '../theme/ThemeProvider';
import { borders, feedback, radii, spacing, touchTargets } from '../theme/tokens';
import { ModalLayer } from './ModalLayer';

/**
 * The title is also the row's React key and its spoken label, so two actions in one sheet need
 * different titles.
 */
export type ActionSheetAction = {
  title: string;
  onPress: () => void;
  icon?: IconName;
  destructive?: boolean;
  disabled?: boolean;
};

export type ActionSheetProps = {
  /**
   * While this is false nothing of the sheet is mounted. The caller owns the flag and has to clear
   * it in `onClose`, because the sheet can't hide itself.
   */
  visible: boolean;
  /** Called whenever the sheet closes, and before a chosen action. */
  onClose: () => void;
  actions: readonly ActionSheetAction[];
  /**
   * Also names the whole layer for screen readers. Without a title the message does that, and
   * without either a general text from the kit.
   */
  title?: string;
  message?: string;
  cancelText?: string;
};

/** The action starts after the sheet has closed: a picker or dialog would otherwise open below it. */
const ACTION_DELAY_MS = 100;

/**
 * Mounting the panel only while it is visible gives every opening a fresh offset, so it slides in
 * each time. Closing unmounts it at once, without sliding out. When hidden this returns `false`,
 * which React draws as nothing.
 */
export function ActionSheet({ visible, ...panel }: ActionSheetProps) {
  return visible && <ActionPanel {...panel} />;
}

/**
 * Draws the open sheet: a panel at the bottom edge that starts one window height lower and moves
 * up into place. A tap on a row goes through `choose`, while the cancel button and the layer
 * around the panel call `onClose` directly and start no action.
 */
function ActionPanel({
  onClose,
  actions,
  title,
  message,
  cancelText = KIT_COPY.cancel,
}: Omit<ActionSheetProps, 'visible'>) {
  const { colors } = useTheme();
  const { height: windowHeight } = appearance.useWindow();
  const insets = useInsets();
  const reducedMotion = useReducedMotion();
  // The initialiser runs once, so the same animated value lives as long as the panel. The panel is
  // at most 80% of its room, so a shift by the whole window height, 800 in a window 800 high, puts
  // it out of sight. Turning the phone later doesn't move it back down.
  const [offset] = useState(() => new Animated.Value(windowHeight));

  // Runs on mount and again if the motion setting changes. The hook may first say `false` and
  // correct itself when the phone answers. `setValue` then stops the running spring and puts the
  // panel in place at once.
  useEffect(() => {
    if (reducedMotion) offset.setValue(0);
    else {
      // Clamping ends the spring at 0. Swinging past it would lift the panel off the bottom edge
      // for a moment. The native driver can run this because only a transform is animated.
      const spring = { tension: 100, friction: 8, overshootClamping: true, useNativeDriver: true };
      Animated.spring(offset, { toValue: 0, ...spring }).start();
    }
  }, [reducedMotion, offset]);

  // Closes first and acts later. `onClose` normally unmounts this panel before the timer fires,
  // and as nothing clears the timer on unmount, the action still runs.
  const choose = (action: ActionSheetAction) => {
    onClose();
    setTimeout(action.onPress, ACTION_DELAY_MS);
  };

  return (
    <ModalLayer fade label={title ?? message ?? KIT_COPY.actions} onClose={onClose}>
      <View style={[styles.room, { paddingTop: insets.top }]}>
        <Animated.View
          accessibilityViewIsModal
          style={[
            styles.panel,
            shadow('sheet'),
            { backgroundColor: colors.surface, transform: [{ translateY: offset }] },
          ]}
        >
          <ScrollView
            showsVerticalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            style={styles.scroll}
            contentContainerStyle={{ paddingBottom: spacing.lg + insets.bottom }}
          >
            <View style={[styles.handle, { backgroundColor: colors.muted }]} />
            {(title || message) && (
              <View style={styles.header}>
                {title && (
                  <AppText accessibilityRole="header" type="titleLarge">
                    {title}
                  </AppText>
                )}
                {message && (
                  <AppText type="bodySmall" tone="textSecondary">
                    {message}
                  </AppText>
                )}
              </View>
            )}
            {actions.map((action, index) => (
              <ActionRow
                key={action.title}
                action={action}
                isLast={index === actions.length - 1}
                onPress={() => choose(action)}
              />
            ))}
            <Touchable
              onPress={onClose}
              accessibilityLabel={cancelText}
              pressedStyle={styles.pressed}
              style={[styles.cancel, { backgroundColor: colors.surfaceAlt }]}
            >
              <AppText tone="foreground" style={styles.cancelText}>
                {cancelText}
              </AppText>
            </Touchable>
          </ScrollView>
        </Animated.View>
      </View>
    </ModalLayer>
  );
}

/**
 * One row of the list. The last one has no line below it, as the cancel button follows with its
 * own margin.
 */
function ActionRow({ action, isLast, onPress }: { action: ActionSheetAction; isLast: boolean; onPress: () => void }) {
  const { title, icon, destructive = false, disabled = false } = action;
  const { colors } = useTheme();
  // The colour before `disabled` is considered. A disabled row mutes its icon, but a destructive
  // title keeps its colour and is only faded to half by the row's opacity.
  const enabledColor = destructive ? colors.destructive : colors.foreground;
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      accessibilityLabel={title}
      pressedStyle={styles.pressed}
      style={[
        styles.action,
        !isLast && { borderBottomWidth: borders.hairline, borderBottomColor: colors.divider },
        disabled && styles.disabled,
      ]}
    >
      {icon && (
        <View style={[styles.disc, { backgroundColor: colors.surfaceAlt }]}>
          <Icon name={icon} size={20} color={disabled ? colors.mutedForeground : enabledColor} />
        </View>
      )}
      <AppText
        style={[styles.actionTitle, { color: disabled && !destructive ? colors.mutedForeground : enabledColor }]}
      >
        {title}
      </AppText>
    </Touchable>
  );
}

/**
 * `room` lets touches beside the panel through to the layer behind it. `scroll` may shrink but not
 * grow, so a short list is only as high as its rows, and a long one scrolls within the panel's
 * 80%.
 */
const styles = StyleSheet.create({
  room: { flex: 1, justifyContent: 'flex-end', pointerEvents: 'box-none' },
  panel: { maxHeight: '80%', borderTopLeftRadius: radii.sheet, borderTopRightRadius: radii.sheet },
  scroll: { flexGrow: 0, flexShrink: 1 },
  handle: {
    alignSelf: 'center',
    width: 36,
    height: 4,
    borderRadius: 2,
    marginTop: spacing.xs,
    marginBottom: spacing.sm,
  },
  header: { gap: spacing.xxs, paddingHorizontal: spacing.md, paddingBottom: spacing.sm },
  action: {
    minHeight: touchTargets.row,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xs,
  },
  pressed: { opacity: feedback.opacity.pressed },
  disabled: { opacity: 0.5 },
  disc: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  actionTitle: { fontSize: 16, lineHeight: 22, fontWeight: '500', flex: 1 },
  cancel: {
    minHeight: touchTargets.action,
    alignItems: 'center',
    justifyContent: 'center',
    marginTop: spacing.xs,
    marginHorizontal: spacing.md,
    borderRadius: radii.button,
  },
  cancelText: { fontSize: 16, lineHeight: 22, fontWeight: '600' },
});
