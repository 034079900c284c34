// An explanation that scrolls, with a close button at the top and one at the end.
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { appearance } from '~/phone/appearance';
import { Button } from '../actions/Button';
import { Touchable } from '../actions/Touchable';
import { ScrollPage } from '../screens/BroughtIntoView';
import { useInsets } from '../screens/useInsets';
import { AppText } from '../text/AppText';
import { Icon } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, touchTargets, typography } from '../theme/tokens';
import { ModalLayer } from './ModalLayer';

/**
 * The caller holds the open state. Each way of closing only calls `onClose`, and the panel stays
 * until `visible` becomes false.
 */
export type InfoModalProps = {
  visible: boolean;
  title: string;
  description?: string;
  children?: ReactNode;
  onClose: () => void;
  /**
   * Names the button at the end only. The round one at the top has a fixed label from the kit.
   */
  closeLabel?: string;
};

/**
 * Draws title, description, body and end button in one scrolling page, so the end button comes
 * into view only after the text when that is long. The round close button lies outside the page
 * and can be reached at any time.
 */
export function InfoModal({
  visible,
  title,
  description,
  children,
  onClose,
  closeLabel = KIT_COPY.cancel,
}: InfoModalProps) {
  const { colors } = useTheme();
  const insets = useInsets();
  // Comes after the hooks because React needs the same hooks whether the panel is shown or not.
  if (!visible) return null;

  return (
    <ModalLayer fade label={title} onClose={onClose}>
      <View style={[styles.room, { marginTop: insets.top, marginBottom: insets.bottom }]}>
        <View accessibilityViewIsModal style={[styles.panel, { backgroundColor: colors.surface }]}>
          <Touchable
            onPress={onClose}
            accessibilityLabel={KIT_COPY.close}
            style={[styles.close, { backgroundColor: colors.surfaceAlt }]}
          >
            <Icon name="close" size={18} color={colors.foreground} />
          </Touchable>
          <ScrollPage keyboardShouldPersistTaps="handled" style={styles.scroll}>
            <View style={[styles.header, { borderColor: colors.divider }]}>
              <View style={styles.title}>
                {/* Larger, long words would be broken beside the close button. */}
                <AppText accessibilityRole="header" maxFontSizeMultiplier={1.5} type="titleM">
                  {title}
                </AppText>
              </View>
              {description && (
                <AppText type="bodyS" tone="textSecondary">
                  {description}
                </AppText>
              )}
            </View>
            <View style={styles.body}>{children}</View>
            <View style={[styles.footer, { borderColor: colors.divider }]}>
              <Button title={closeLabel} onPress={onClose} variant="outline" fullWidth />
            </View>
          </ScrollPage>
        </View>
      </View>
    </ModalLayer>
  );
}

/**
 * Groups a part of the body under an optional heading. The heading has the header role, so screen
 * reader users can jump from section to section.
 */
export function InfoModalSection({ title, children }: { title?: string; children?: ReactNode }) {
  return (
    <View style={styles.section}>
      {title && (
        <AppText accessibilityRole="header" type="label">
          {title}
        </AppText>
      )}
      {children}
    </View>
  );
}

/**
 * The text is a flexible column of its own, so wrapped lines stay beside the dot and don't run
 * below it.
 */
export function InfoModalBullet({ children }: { children?: ReactNode }) {
  const { colors } = useTheme();
  const { fontScale } = appearance.useWindow();
  // Centres the dot on the first line of text. The line grows with the phone's font scale but the
  // dot doesn't, so the margin has to be worked out here. With a line height of 20, for instance,
  // it is (20 - 6) / 2 = 7 at normal size and (30 - 6) / 2 = 12 at a scale of 1.5.
  const marginTop = (typography.bodyS.lineHeight * fontScale - DOT) / 2;
  return (
    <View style={styles.bullet}>
      <View style={[styles.dot, { backgroundColor: colors.primary, marginTop }]} />
      <AppText type="bodyS" tone="textSecondary" style={styles.bulletText}>
        {children}
      </AppText>
    </View>
  );
}

/**
 * Has to stay above the styles, which read it as soon as the module loads. `InfoModalBullet` may
 * stand before it because it reads it only when drawn.
 */
const DOT = 6;

/**
 * The title's right padding is as wide as the close button, so a long title wraps before reaching
 * it. The panel takes at most 88% of the room's height, and only the scrolling page gives way when
 * the text needs more.
 */
const styles = StyleSheet.create({
  room: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    pointerEvents: 'box-none',
  },
  panel: { width: '100%', maxWidth: 440, maxHeight: '88%', borderRadius: radii.sheet, overflow: 'hidden' },
  // Over the texts, which pass below it.
  close: {
    position: 'absolute',
    top: spacing.sm,
    right: spacing.sm,
    zIndex: 1,
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    borderRadius: radii.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
  header: { gap: spacing.xs, padding: spacing.md, borderBottomWidth: borders.hairline },
  // Beside the close button, in line with its middle.
  title: { minHeight: 40, justifyContent: 'center', paddingRight: touchTargets.minimum },
  body: { gap: spacing.sm, padding: spacing.md },
  footer: { padding: spacing.md, borderTopWidth: borders.hairline },
  section: { gap: spacing.xs },
  bullet: { flexDirection: 'row', gap: spacing.xs },
  dot: { width: DOT, height: DOT, borderRadius: DOT / 2 },
  bulletText: { flex: 1 },
});
