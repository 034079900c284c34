/*
 * Draws a panel that asks for consent, or nothing while it isn't visible. The title serves both as
 * the heading and as the label of the layer around the card. Below it, one scrolling area holds
 * the description, the wording to agree to and the two buttons, whose presses go straight to the
 * caller. Leaving without an answer is a third way out, through the cross or the layer, and
 * `isRequired` shuts both.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { Button, IconButton } from '~/ui';
import { ModalLayer } from '~/ui/panels/ModalLayer';
import { useInsets } from '~/ui/screens/useInsets';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing } from '~/ui/theme/tokens';

export type ConsentModalProps = {
  visible: boolean;
  title: string;
  description: string;
  consentText: string;
  acceptText?: string;
  declineText?: string;
  /** The panel can then be closed only with its two buttons. */
  isRequired?: boolean;
  /**
   * Neither answer hides the panel by itself: it stays until the caller sets `visible` to false.
   */
  onAccept: () => void;
  onDecline: () => void;
  /**
   * Means that no answer was given. Declining calls only `onDecline`, so a caller that wants the
   * same effect for both must pass it twice.
   */
  onClose: () => void;
};

/**
 * The first two stand in only for a text that is left out; an empty string would be shown as it
 * is. The last is read out for the cross, which shows just an icon.
 */
const COPY = { accept: 'I Consent', decline: 'Decline', close: 'Close modal' };

/** Has no state: the component that shows it decides what each answer does. */
export function ConsentModal({
  visible,
  title,
  description,
  consentText,
  acceptText = COPY.accept,
  declineText = COPY.decline,
  isRequired = false,
  onAccept,
  onDecline,
  onClose,
}: ConsentModalProps) {
  const { colors } = useTheme();
  const insets = useInsets();
  // Must stay below the hooks: React needs the same hooks in the same order at each render,
  // whether the panel is visible or not.
  if (!visible) return null;
  // The layer gets a function in either case, so a required panel simply ignores its request to
  // close.
  const leave = () => {
    if (!isRequired) onClose();
  };
  return (
    <ModalLayer fade label={title} onClose={leave}>
      <View style={[styles.room, { marginTop: insets.top, marginBottom: insets.bottom }]}>
        <View accessibilityViewIsModal style={[styles.card, { backgroundColor: colors.surface }]}>
          <View style={[styles.header, { borderColor: colors.divider }]}>
            <AppText accessibilityRole="header" type="titleLarge" style={styles.grow}>
              {title}
            </AppText>
            {!isRequired && <IconButton icon="close" accessibilityLabel={COPY.close} onPress={onClose} />}
          </View>
          <ScrollView style={styles.scroll} contentContainerStyle={styles.body}>
            <AppText type="bodyMedium" tone="textSecondary">
              {description}
            </AppText>
            <View style={[styles.terms, { backgroundColor: colors.surfaceAlt }]}>
              <AppText type="bodyS">{consentText}</AppText>
            </View>
            <View style={styles.actions}>
              <Button title={declineText} variant="secondary" style={styles.action} onPress={onDecline} />
              <Button title={acceptText} style={styles.action} onPress={onAccept} />
            </View>
          </ScrollView>
        </View>
      </View>
    </ModalLayer>
  );
}

/**
 * The card grows with its content up to 80% of the room's height; from there `scroll` shrinks and
 * its content scrolls, while the header keeps its place. `box-none` lets touches beside the card
 * pass through the room to what lies behind it.
 */
const styles = StyleSheet.create({
  room: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: spacing.md, pointerEvents: 'box-none' },
  card: { width: '100%', maxWidth: 400, maxHeight: '80%', borderRadius: radii.sheet, overflow: 'hidden' },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
    paddingLeft: spacing.lg,
    paddingRight: spacing.xs,
    paddingVertical: spacing.xs,
    borderBottomWidth: borders.hairline,
  },
  grow: { flex: 1 },
  scroll: { flexGrow: 0, flexShrink: 1 },
  body: { gap: spacing.md, padding: spacing.lg },
  terms: { padding: spacing.md, borderRadius: radii.input },
  // Side by side if both fit, otherwise one below the other.
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  action: { flexGrow: 1, flexBasis: 130 },
});
