// What a question looks like. Its code is loaded with the first question, because no start should wait for it.
import { use, useEffect, useRef, useState } from 'react';
import { Animated, Easing, Modal, Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { type ActiveDialog, confirmCenter } from '~/core/dialogs/confirmCenter';
import { getDialogCopy } from '~/core/dialogs/dialogs';
import { QuickExitManager } from '~/features/safety/QuickExitManager';
import { LanguageContext } from '~/i18n/LanguageProvider';
import { accessibility } from '~/phone/accessibility';
import { appearance } from '~/phone/appearance';
import { Button } from '~/ui/actions/Button';
import { SecondTapShield } from '~/ui/actions/SecondTapShield';
import { useKeepsOnlyMainButton, useScrollsWhole } from '~/ui/screens/useScrollsWhole';
import { AppText } from '~/ui/text/AppText';
import { breakAtSlash } from '~/ui/text/breakAtSlash';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { koraLuneTokens } from '~/ui/theme/tokens';

/**
 * The card takes the width of the window less a gutter on each side, and stops growing here on
 * wider screens.
 */
const CARD_WIDTH_LIMIT = 420;
const STACK_FROM_FONT_SCALE = 1.3;
/**
 * Counted from the moment the window is reported as shown, not from the first render.
 */
const TITLE_FOCUS_DELAY_MS = 60;
/**
 * The card starts this far below its place and rises while it fades in.
 */
const ENTRANCE_RISE = 8;
const { spacing, radii, borders, motion, elevation } = koraLuneTokens;

type DialogWindowProps = {
  /**
   * Its key goes along with every answer, so that confirmCenter knows which question is meant.
   */
  dialog: ActiveDialog;
  /**
   * Becomes true once the window has reported that it is shown. Moving the focus to the title
   * waits for this.
   */
  isPresented: boolean;
  /**
   * Read only when a question is first drawn. A change while it is open counts from the next one.
   */
  isMotionReduced: boolean;
  onShow: () => void;
  onDismiss: () => void;
};

/** Each question gets a new window: in the preview an old one would stay below a sheet that opened later. */
export function DialogWindow({ dialog, isPresented, isMotionReduced, onShow, onDismiss }: DialogWindowProps) {
  return (
    <Modal
      visible
      transparent
      animationType="none"
      statusBarTranslucent
      navigationBarTranslucent
      supportedOrientations={['portrait', 'landscape']}
      onShow={onShow}
      onDismiss={onDismiss}
      onRequestClose={() => {
        // On Android the back button or gesture ends here. It is passed on as its own kind of
        // answer, apart from a tap beside the card, which calls dismiss.
        confirmCenter.back(dialog.key);
      }}
    >
      <Dialog key={dialog.key} {...{ dialog, isPresented, isMotionReduced }} />
    </Modal>
  );
}

/**
 * The key makes React start afresh for each question, even within a window that stays open: the
 * entrance plays again and the measured height of the words goes back to 0.
 */
function Dialog({ dialog, isPresented, isMotionReduced }: Omit<DialogWindowProps, 'onShow' | 'onDismiss'>) {
  const { colors } = useTheme();
  const { width, height, fontScale } = appearance.useWindow();
  const insets = useSafeAreaInsets();
  // Read straight from the context, so a missing language provider gives undefined here.
  const copy = getDialogCopy(use(LanguageContext)?.languageCode);
  const title = useRef<React.ComponentRef<typeof AppText>>(null);
  // With reduced motion the value starts at its end. The timing below then runs from 1 to 1 and
  // nothing moves.
  const [entrance] = useState(() => new Animated.Value(isMotionReduced ? 1 : 0));
  const { key, options } = dialog;
  // On a phone held sideways, and with long labels in very large type, the buttons would leave no room to read.
  const isCramped = useScrollsWhole();
  const isUpright = useKeepsOnlyMainButton();
  // If this is true, the buttons go into the scroll area of the words and the card scrolls as one
  // piece. Otherwise they keep an area of their own below.
  const isSideways = isCramped && !isUpright;
  // The card stays within the safe area with a margin above and below. In a window 800 high with
  // insets of 40 and 20, a margin of 32 would leave 800 - 60 - 64 = 676.
  const maxHeight = height - insets.top - insets.bottom - 2 * spacing.xxl;
  // The full height of the words, including what is scrolled out of sight. With a maxHeight of
  // 600, words of 200 leave 400 for the buttons, while words of 500 count as 300 and leave 300, in
  // both cases less the three margins. Before the first measurement it is 0, which gives the
  // buttons the most room.
  const [wordsHeight, setWordsHeight] = useState(0);
  // What the words leave, and never less than half of the card without its margins: the first answer must be in sight.
  const roomForButtons = maxHeight - Math.min(wordsHeight, maxHeight / 2) - 3 * spacing.lg;
  // Three answers are stacked at any type size. Two stand side by side at a scale of 1.2 and are
  // stacked at 1.3, because the limit itself counts.
  const isStacked = options.actions.length > 2 || fontScale >= STACK_FROM_FONT_SCALE;

  // Plays once for each question, since the value stays the same object. Only opacity and
  // transform depend on it, because the native driver can't animate sizes or positions in the
  // layout.
  useEffect(() => {
    Animated.timing(entrance, {
      toValue: 1,
      duration: motion.duration.base,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: true,
    }).start();
  }, [entrance]);

  // A screen reader can't go to the title before the window is up. If the question closes within
  // the delay, the cleanup cancels the move.
  useEffect(() => {
    if (!isPresented) return;
    const timer = setTimeout(() => accessibility.focus(title.current), TITLE_FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isPresented]);

  // Built once and placed in one of the two spots below, so both layouts offer the same answers in
  // the same order.
  const buttons = (
    <View style={isStacked ? styles.stack : styles.row}>
      {options.actions.map(({ id, label, role }) => (
        <Button
          key={id}
          title={label}
          size="lg"
          variant={role === 'cancel' ? 'ghost' : role}
          icon={
            role === 'destructive' && <Icon name="warning-outline" size={18} color={colors.destructiveForeground} />
          }
          accessibilityHint={role === 'destructive' ? copy.destructiveHint : undefined}
          fullWidth={isStacked}
          style={isStacked ? undefined : styles.beside}
          onPress={() => confirmCenter.choose(key, id)}
        />
      ))}
    </View>
  );
  // A modal is a window of its own, and touches in it don't reach the screen beneath, so the quick
  // exit's gestures are attached here again. The scrim is hidden from screen readers and the
  // keyboard, whose users have the buttons instead. SecondTapShield comes last so that it lies
  // above the card.
  return (
    <View style={styles.root} {...QuickExitManager.getInstance().getPanResponder().panHandlers}>
      <Pressable
        style={[StyleSheet.absoluteFill, { backgroundColor: colors.scrim }]}
        onPress={() => confirmCenter.dismiss(key)}
        tabIndex={-1}
        aria-hidden
        accessible={false}
        importantForAccessibility="no-hide-descendants"
      />
      <Animated.View
        accessibilityViewIsModal
        role="alert"
        style={[
          styles.card,
          elevation.floating,
          {
            backgroundColor: colors.surface,
            borderColor: colors.border,
            width: Math.min(width - 2 * spacing.gutter, CARD_WIDTH_LIMIT),
            maxHeight,
            opacity: entrance,
            transform: [{ translateY: entrance.interpolate({ inputRange: [0, 1], outputRange: [ENTRANCE_RISE, 0] }) }],
          },
        ]}
      >
        <ScrollView
          persistentScrollbar
          style={styles.body}
          contentContainerStyle={styles.words}
          onContentSizeChange={(_width, height) => setWordsHeight(height)}
        >
          <AppText ref={title} accessibilityRole="header" maxFontSizeMultiplier={1.7} type="titleLarge">
            {options.title}
          </AppText>
          {options.message ? (
            <AppText type="bodyMedium" tone="textSecondary">
              {breakAtSlash(options.message)}
            </AppText>
          ) : null}
          {isSideways && <View style={styles.below}>{buttons}</View>}
        </ScrollView>
        {!isSideways && (
          <ScrollView
            persistentScrollbar
            keyboardShouldPersistTaps="handled"
            style={[styles.buttons, { maxHeight: roomForButtons + 2 * spacing.xxs }]}
            contentContainerStyle={styles.ringed}
          >
            {buttons}
          </ScrollView>
        )}
      </Animated.View>
      <SecondTapShield />
    </View>
  );
}

/**
 * The negative margin of buttons and the padding of ringed cancel each other out: the answers line
 * up with the words, yet have room around them. That is why their height limit adds xxs twice.
 */
const styles = StyleSheet.create({
  root: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  card: { borderRadius: radii.sheet, borderWidth: borders.hairline, padding: spacing.lg, gap: spacing.lg },
  body: { flexGrow: 0, flexShrink: 1 },
  words: { gap: spacing.xs },
  buttons: { flexGrow: 0, flexShrink: 0, margin: -spacing.xxs },
  // The scroll area would cut off the ring around the button that the keyboard has reached.
  ringed: { padding: spacing.xxs },
  below: { marginTop: spacing.lg - spacing.xs },
  stack: { gap: spacing.xs },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  // With a longer label each button gets its own row.
  beside: { flexGrow: 1, minWidth: 120 },
});
