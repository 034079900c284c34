// The one stack of short notices, drawn over every screen.
import { createContext, type ReactNode, use, useEffect, useRef, useState } from 'react';
import { Animated, Easing, type GestureResponderEvent, ScrollView, StyleSheet, View } from 'react-native';
import { useAppReset } from '~/core/appReset';
import { notificationCenter } from '~/core/notices/notificationCenter';
import { registerQuickExitClearer } from '~/core/quickExitClearers';
import { KIT_COPY } from '~/i18n/kitCopy';
import { appearance } from '~/phone/appearance';
import { SECOND_TAP_MS } from '../actions/SecondTapShield';
import { Touchable } from '../actions/Touchable';
import { announceInFront } from '../hooks/announceInFront';
import { useIsScreenOnTop } from '../panels/topLayer';
import { useInsets } from '../screens/useInsets';
import { AppText } from '../text/AppText';
import { Icon } from '../text/Icon';
import { shadow } from '../theme/shadow';
import { useTheme } from '../theme/ThemeProvider';
import { borders, motion, radii, spacing, type ThemeColorSet, touchTargets, typography } from '../theme/tokens';
import { createToastStack, type ShownToast, type ToastController, tellsTrouble } from './toastStack';
import { useClearOfField } from './useClearOfField';

const ToastContext = createContext<ToastController | null>(null);
const ShownToasts = createContext<readonly ShownToast[]>([]);
const TellStripsHeight = createContext<(height: number) => void>(() => {});

export function useToast(): ToastController {
  const controller = use(ToastContext);
  if (!controller) throw new Error('useToast must be used within ToastProvider');
  return controller;
}

/** For what stands above all screens to say how high it is: notices begin below it, not over the screen's header. */
export const useTellStripsHeight = () => use(TellStripsHeight);

export function ToastProvider({ children }: { children?: ReactNode }) {
  'use no memo';
  const [toasts, setToasts] = useState<ShownToast[]>([]);
  const [stripsHeight, setStripsHeight] = useState(0);
  const { fontScale } = appearance.useWindow();
  const scale = useRef(fontScale);
  useEffect(() => {
    scale.current = fontScale;
  }, [fontScale]);
  const [controller] = useState(() => createToastStack(setToasts, () => scale.current));

  useEffect(() => {
    notificationCenter.setHandler(({ title, message, variant }) => {
      controller.show({ title, message, variant });
    });
    // "Report saved" must never stand over the calculator.
    const unregister = registerQuickExitClearer(controller.clear);
    return () => {
      notificationCenter.clearHandler();
      unregister();
      controller.clear();
    };
  }, [controller]);
  useAppReset(controller.clear);

  return (
    <ToastContext value={controller}>
      <ShownToasts value={toasts}>
        <TellStripsHeight value={setStripsHeight}>{children}</TellStripsHeight>
        {toasts.map((toast) => (
          <ReadOut key={toast.id} toast={toast} />
        ))}
        {useIsScreenOnTop() && (
          <ToastLayer toasts={toasts} onDismiss={controller.dismiss} stripsHeight={stripsHeight} />
        )}
      </ShownToasts>
    </ToastContext>
  );
}

/** Apart from the card, which is drawn anew when a panel opens or a newer notice has gone: each is read out once. */
function ReadOut({ toast: { title, message } }: { toast: ShownToast }) {
  useEffect(() => announceInFront([title, message].filter(Boolean).join('. ')), [title, message]);
  return null;
}

/** For a panel over the screen, which would cover them. */
export function ToastsOverPanel() {
  const toasts = use(ShownToasts);
  const controller = use(ToastContext);
  useEffect(() => controller?.leaveScreen(), [controller]);
  return controller && <ToastLayer toasts={toasts} onDismiss={controller.dismiss} />;
}

/** Together they take no more of the window than this. */
const MOST_OF_WINDOW = 0.3;
/** Of a notice with a title and three lines. Less would cut a sentence off where nobody sees that it goes on. */
const USUAL_HEIGHT = 96;
/** Larger letters would leave no room for the page. Screen readers say the notice anyway. */
const LARGEST_TYPE = 1.3;

/** Below the header, where quick exit is, and away from the buttons, the tabs and the keyboard at the bottom. */
function ToastLayer({
  toasts,
  onDismiss,
  stripsHeight = 0,
}: {
  toasts: readonly ShownToast[];
  onDismiss: (id: string) => void;
  stripsHeight?: number;
}) {
  const insets = useInsets();
  const { height, fontScale } = appearance.useWindow();
  const { top, room } = useClearOfField(toasts, {
    top: Math.max(insets.top, stripsHeight) + touchTargets.minimum + spacing.xs,
    room: height * MOST_OF_WINDOW,
    lowest: height / 2,
  });
  const most = Math.max(1, Math.floor(room / (USUAL_HEIGHT * Math.min(fontScale, LARGEST_TYPE))));
  // The newest always has its place: it may say that the trouble is over. Then comes what went wrong, before the rest.
  const [newest, ...older] = toasts;
  const first = [newest, ...older.filter(tellsTrouble), ...older.filter((toast) => !tellsTrouble(toast))].slice(
    0,
    most,
  );
  return (
    <View style={[styles.layer, { top }]}>
      {toasts
        .filter((toast) => first.includes(toast))
        .map((toast) => (
          <ToastCard key={toast.id} toast={toast} highest={room / first.length} onDismiss={() => onDismiss(toast.id)} />
        ))}
    </View>
  );
}

type ToastCardProps = { toast: ShownToast; highest: number; onDismiss: () => void };

function ToastCard({ toast, highest, onDismiss }: ToastCardProps) {
  const { title, message, variant, shownAt } = toast;
  const { colors } = useTheme();
  const [opacity] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const fadeIn = Animated.timing(opacity, {
      toValue: 1,
      duration: motion.duration.base,
      easing: Easing.out(Easing.ease),
      useNativeDriver: true,
    });
    fadeIn.start();
    return () => fadeIn.stop();
  }, [opacity]);
  /** A tap closes the notice. What it covers can be pressed with the next one. */
  function giveWay(event: GestureResponderEvent) {
    // The second tap of a shaking thumb must not close the notice that the first one brought, before it is read.
    if (Date.now() - shownAt <= SECOND_TAP_MS) return;
    // A browser would follow up with a click on what the notice covered.
    if (event.cancelable) event.preventDefault();
    onDismiss();
  }
  return (
    <Animated.View onTouchEnd={giveWay} style={[styles.card, toastLook(variant, colors), { opacity }]}>
      <ScrollView style={[styles.fill, { maxHeight: highest - 2 * spacing.sm }]} contentContainerStyle={styles.texts}>
        {title ? (
          <AppText maxFontSizeMultiplier={LARGEST_TYPE} tone="foreground" style={styles.title}>
            {title}
          </AppText>
        ) : null}
        {message ? (
          <AppText maxFontSizeMultiplier={LARGEST_TYPE} type="caption" tone="textSecondary">
            {message}
          </AppText>
        ) : null}
      </ScrollView>
      <Touchable
        onPress={onDismiss}
        accessibilityRole="button"
        accessibilityLabel={KIT_COPY.dismissToast}
        hitSlop={10}
        style={styles.close}
      >
        <Icon name="close" size={18} color={colors.foreground} />
      </Touchable>
    </Animated.View>
  );
}

function toastLook(variant: ShownToast['variant'], colors: ThemeColorSet) {
  switch (variant) {
    case 'success':
      return { backgroundColor: colors.successMuted, borderColor: colors.success };
    case 'error':
      return { backgroundColor: colors.dangerMuted, borderColor: colors.destructive };
    case 'warning':
      return { backgroundColor: colors.warningMuted, borderColor: colors.warning };
    case 'info':
      return { backgroundColor: colors.infoMuted, borderColor: colors.info };
    default:
      return { backgroundColor: colors.surface, borderColor: colors.border };
  }
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    left: spacing.md,
    right: spacing.md,
    gap: spacing.xs,
    zIndex: 2,
    pointerEvents: 'box-none',
  },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.sm,
    borderRadius: radii.input,
    borderWidth: borders.standard,
    ...shadow('raised'),
  },
  fill: { flex: 1 },
  texts: { gap: 2 },
  title: { ...typography.bodyS, fontWeight: '600' },
  close: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center', borderRadius: radii.xs },
});
