// Banners across the screen that show a state, such as being offline.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Button } from '../actions/Button';
import { Touchable } from '../actions/Touchable';
import { useRoomForPictures } from '../hooks/useRoomForPictures';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, feedback, radii, spacing, touchTargets } from '../theme/tokens';
import { getTonePalette, type SemanticTone } from '../theme/tonePalette';

export type StatusBannerProps = {
  title: string;
  message?: string;
  tone?: SemanticTone;
  icon?: IconName;
  /**
   * The button appears only if onAction is given too.
   */
  actionLabel?: string;
  onAction?: () => void;
  /** Makes the banner itself a button. */
  onPress?: () => void;
  /**
   * Takes the message off the screen and narrows the padding. The message stays in the label, so
   * screen readers still say it.
   */
  compact?: boolean;
  /**
   * Replaces the label that is otherwise built from title and message, as in "Title. Message".
   */
  accessibilityLabel?: string;
  /**
   * Applied last, so it wins over the banner's own look. NetworkStatusBanner uses this to set a
   * fixed height and, because the row can wrap, to centre the content with alignContent.
   */
  style?: StyleProp<ViewStyle>;
};

/**
 * The action button is a sibling of the body and not inside it. The body is a single element for
 * screen readers, and a button within it could not be reached separately.
 */
export function StatusBanner({
  title,
  message,
  tone = 'info',
  icon = 'information-circle-outline',
  actionLabel,
  onAction,
  onPress,
  compact = false,
  accessibilityLabel,
  style,
}: StatusBannerProps) {
  const { colors } = useTheme();
  // When there is no room for pictures the disc goes and the texts get its width. The icon carries
  // nothing that the label would have to say.
  const hasRoom = useRoomForPictures();
  const palette = getTonePalette(colors, tone);
  return (
    <View style={[styles.banner, { backgroundColor: palette.muted, borderColor: palette.border }, style]}>
      <BannerBody
        label={accessibilityLabel ?? (message ? `${title}. ${message}` : title)}
        onPress={onPress}
        style={{ paddingVertical: compact ? spacing.xs : spacing.sm }}
      >
        {hasRoom && (
          <View style={[styles.disc, { backgroundColor: colors.surface, borderColor: palette.border }]}>
            <Icon name={icon} size={18} color={palette.color} />
          </View>
        )}
        <BannerTexts title={title} message={compact ? undefined : message} />
      </BannerBody>
      {actionLabel && onAction && (
        <Button title={actionLabel} onPress={onAction} variant="outline" size="sm" style={styles.action} />
      )}
    </View>
  );
}

export type OfflineBannerProps = {
  title?: string;
  message?: string;
  /** Shown in a pill when given, also when it is 0. */
  queuedCount?: number;
  /**
   * Makes the body pressable, but not the close button beside it. Closing the banner therefore
   * does not set off this action.
   */
  onPress?: () => void;
  /**
   * Without it there is no close button. The banner does not hide itself: the caller has to stop
   * rendering it, as NetworkStatusBanner does by remembering the dismissed state.
   */
  onDismiss?: () => void;
  /**
   * Measures the outer View, so the height includes the border and the close button.
   * NetworkStatusBanner keeps that height free once the notice is over.
   */
  onLayout?: ViewProps['onLayout'];
  compact?: boolean;
  style?: StyleProp<ViewStyle>;
};

/**
 * A count of 3 reaches both the pill and the label, where KIT_COPY.header.queued joins it to the
 * title before the message follows. The pill needs no label of its own, since the body is read as
 * one element.
 */
export function OfflineBanner({
  title = KIT_COPY.network.offline.title,
  message = KIT_COPY.network.offlineMessage,
  queuedCount,
  onPress,
  onDismiss,
  onLayout,
  compact = false,
  style,
}: OfflineBannerProps) {
  const { colors } = useTheme();
  const hasRoom = useRoomForPictures();
  return (
    <View
      onLayout={onLayout}
      style={[
        styles.banner,
        styles.oneRow,
        { backgroundColor: colors.offlineMuted, borderColor: colors.border },
        style,
      ]}
    >
      <BannerBody
        label={`${queuedCount ? KIT_COPY.header.queued(title, queuedCount) : title}. ${message}`}
        onPress={onPress}
        style={{ paddingVertical: compact ? spacing.xxs : spacing.xs }}
      >
        {hasRoom && <Icon name="cloud-offline-outline" size={18} color={colors.offline} />}
        <BannerTexts title={title} message={compact ? undefined : message} />
        {queuedCount !== undefined && (
          <View style={[styles.count, { backgroundColor: colors.surface }]}>
            <AppText type="caption" tone="offline" style={styles.bold}>
              {queuedCount}
            </AppText>
          </View>
        )}
      </BannerBody>
      {onDismiss && (
        <Touchable onPress={onDismiss} accessibilityLabel={KIT_COPY.dismissBanner} style={styles.dismiss}>
          <Icon name="close" size={18} color={colors.textSecondary} />
        </Touchable>
      )}
    </View>
  );
}

/** Read aloud as one element, and pressable if it has an action. Buttons are placed beside it. */
function BannerBody(props: { label: string; onPress?: () => void; style: ViewStyle; children: ReactNode }) {
  const { label, onPress, style, children } = props;
  const bodyStyle = [styles.body, style];
  // Without an action the body has the role of text, so that screen readers do not offer a button
  // that does nothing.
  if (!onPress) {
    return (
      <View accessible accessibilityRole="text" accessibilityLabel={label} style={bodyStyle}>
        {children}
      </View>
    );
  }
  return (
    <Touchable onPress={onPress} accessibilityLabel={label} pressedStyle={styles.pressed} style={bodyStyle}>
      {children}
    </Touchable>
  );
}

/**
 * Draws a message whenever it gets one. The banners decide about compact and then pass undefined.
 * The texts take the width left in the row, so a long title wraps and does not push out the pill.
 */
function BannerTexts({ title, message }: { title: string; message?: string }) {
  return (
    <View style={styles.texts}>
      <AppText type="bodyS" style={styles.bold}>
        {title}
      </AppText>
      {message && (
        <AppText type="caption" tone="textSecondary">
          {message}
        </AppText>
      )}
    </View>
  );
}

/**
 * The order in the style lists matters: oneRow has to follow banner to undo its wrapping. In a
 * StatusBanner the wrapping lets the action drop to a line of its own, where the automatic left
 * margin still holds it at the right edge.
 */
const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    borderRadius: radii.card,
    borderWidth: borders.standard,
  },
  /** The button that closes it stays at its corner. */
  oneRow: { flexWrap: 'nowrap' },
  body: {
    flexGrow: 1,
    flexShrink: 1,
    // With less room than this beside it, the action moves below.
    flexBasis: 240,
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.sm,
    borderRadius: radii.card,
  },
  pressed: { opacity: feedback.opacity.pressed },
  texts: { flex: 1, gap: spacing.xxs },
  bold: { fontWeight: '700' },
  disc: {
    width: 36,
    height: 36,
    borderRadius: 18,
    borderWidth: borders.standard,
    alignItems: 'center',
    justifyContent: 'center',
  },
  action: { marginVertical: spacing.xs, marginRight: spacing.sm, marginLeft: 'auto' },
  count: {
    minWidth: 28,
    minHeight: 28,
    borderRadius: radii.round,
    paddingHorizontal: spacing.xs,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dismiss: {
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.button,
  },
});
