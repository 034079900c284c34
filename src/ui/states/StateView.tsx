// Fills an area that is empty, failed, loading or unavailable, with a message and one action.
import type { ReactNode } from 'react';
import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Button } from '../actions/Button';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, spacing } from '../theme/tokens';
import { getTonePalette, type SemanticTone } from '../theme/tonePalette';

type StateViewProps = {
  title: string;
  message?: string;
  tone: SemanticTone;
  /**
   * A function, because the colour is found only inside StateView, from the tone and the current
   * theme. Callers pass on the colour they are given.
   */
  glyph: (color: string) => ReactNode;
  /** Screen readers read the area as one element that is still working. */
  progressLabel?: string;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/**
 * With a progressLabel the outer View becomes one accessible element, so a button among the
 * children could not be reached by itself. LoadingState sets the label and passes no children.
 * Without a label nothing is spread in, and the heading, the message and the buttons stay
 * separate.
 */
function StateView({ title, message, tone, glyph, progressLabel, children, style }: StateViewProps) {
  const { colors } = useTheme();
  const palette = getTonePalette(colors, tone);
  return (
    <View
      {...(progressLabel && {
        accessible: true,
        accessibilityRole: 'progressbar',
        accessibilityLabel: progressLabel,
      })}
      style={[styles.state, style]}
    >
      <View style={[styles.disc, { backgroundColor: palette.muted, borderColor: palette.border }]}>
        {glyph(palette.color)}
      </View>
      <AppText accessibilityRole="header" type="titleS" style={styles.text}>
        {title}
      </AppText>
      {message && (
        <AppText type="bodyS" tone="textSecondary" style={styles.text}>
          {message}
        </AppText>
      )}
      {children}
    </View>
  );
}

export type EmptyStateProps = {
  title: string;
  message?: string;
  icon?: IconName;
  actionLabel?: string;
  onAction?: () => void;
  /**
   * Shown below the main button, and also when there is no main button.
   */
  secondaryAction?: ReactNode;
  tone?: SemanticTone;
  style?: StyleProp<ViewStyle>;
};

export function EmptyState({
  title,
  message,
  icon = 'document-text-outline',
  actionLabel,
  onAction,
  secondaryAction,
  tone = 'neutral',
  style,
}: EmptyStateProps) {
  // Both parts are needed. ErrorState relies on this: it passes a retry label even when there is
  // no onRetry, and then no button appears.
  const hasAction = Boolean(actionLabel && onAction);
  return (
    <StateView
      title={title}
      message={message}
      tone={tone}
      style={style}
      glyph={(color) => <Icon name={icon} size={24} color={color} />}
    >
      {(hasAction || secondaryAction) && (
        <View style={styles.actions}>
          {hasAction && <Button title={actionLabel} onPress={onAction} size="sm" style={styles.action} />}
          {secondaryAction && <View>{secondaryAction}</View>}
        </View>
      )}
    </StateView>
  );
}

export type ErrorStateProps = {
  title?: string;
  message?: string;
  retryLabel?: string;
  onRetry?: () => void;
  /**
   * Stands under the message on its own line. "A" and "B" become "A\nB", and "B" alone gets no
   * blank line before it. With neither, the joined text is empty and StateView draws no message.
   */
  details?: string;
  style?: StyleProp<ViewStyle>;
};

export function ErrorState({
  title = KIT_COPY.states.error,
  message,
  retryLabel = KIT_COPY.states.retry,
  onRetry,
  details,
  style,
}: ErrorStateProps) {
  return (
    <EmptyState
      title={title}
      message={[message, details].filter(Boolean).join('\n')}
      icon="alert-circle-outline"
      tone="destructive"
      actionLabel={retryLabel}
      onAction={onRetry}
      style={style}
    />
  );
}

/**
 * Leaves out icon, tone and secondaryAction, so that this state looks the same wherever it is
 * used.
 */
export type UnavailableStateProps = Pick<EmptyStateProps, 'message' | 'actionLabel' | 'onAction' | 'style'> & {
  title?: string;
};

/**
 * The title, icon and tone come after the spread, so nothing in the remaining props can replace
 * them.
 */
export function UnavailableState({ title = KIT_COPY.unavailable, ...state }: UnavailableStateProps) {
  return <EmptyState {...state} title={title} icon="remove-circle-outline" tone="unavailable" />;
}

export type LoadingStateProps = {
  title?: string;
  message?: string;
  tone?: SemanticTone;
  style?: StyleProp<ViewStyle>;
};

/**
 * The title "Loading" with the message "Please wait" is read as "Loading. Please wait", and
 * without a message just as "Loading". The spinner is hidden from screen readers because this
 * label already says that work is going on.
 */
export function LoadingState({ title = KIT_COPY.states.loading, message, tone = 'primary', style }: LoadingStateProps) {
  return (
    <StateView
      title={title}
      message={message}
      tone={tone}
      style={style}
      progressLabel={message ? `${title}. ${message}` : title}
      glyph={(color) => <ActivityIndicator color={color} aria-hidden />}
    />
  );
}

/**
 * The radius of the disc is half its width, which makes it a circle. Change 48 and 24 together.
 */
const styles = StyleSheet.create({
  state: { alignItems: 'center', justifyContent: 'center', gap: spacing.xs },
  disc: {
    width: 48,
    height: 48,
    borderRadius: 24,
    borderWidth: borders.standard,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { textAlign: 'center' },
  actions: { alignItems: 'center', gap: spacing.sm, marginTop: spacing.xs },
  action: { alignSelf: 'center' },
});
