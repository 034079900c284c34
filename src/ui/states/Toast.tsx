// The one stack of short notices, drawn over every screen.
import { createContext, type ReactNode, use, useEffect, useRef, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { useAppReset } from '~/core/appReset';
import { notificationCenter } from '~/core/notices/notificationCenter';
import { registerQuickExitClearer } from '~/core/quickExitClearers';
import { KIT_COPY } from '~/i18n/kitCopy';
import { accessibility } from '~/phone/accessibility';
import { appearance } from '~/phone/appearance';
import { SECOND_TAP_MS } from '../actions/SecondTapShield';
import { Touchable } from '../actions/Touchable';
import { useIsScreenOnTop } from '../panels/topLayer';
import { useInsets } from '../screens/useInsets';
import { useScrollsWhole } from '../screens/useScrollsWhole';
import { AppText } from '../text/AppText';
import { Icon } from '../text/Icon';
import { shadow } from '../theme/shadow';
import { useTheme } from '../theme/ThemeProvider';
import { borders, motion, radii, spacing, type ThemeColorSet, typography } from '../theme/tokens';
import { useToastFloor } from './toastFloor';
import { createToastStack, type ShownToast, type ToastController, tellsTrouble } from './toastStack';

const ToastContext = createContext<ToastController | null>(null);
const ShownToasts = createContext<readonly ShownToast[]>([]);

export function useToast(): ToastController {
  const controller = use(ToastContext);
  if (!controller) throw new Error('useToast must be used within ToastProvider');
  return controller;
}

export function ToastProvider({ children }: { children?: ReactNode }) {
  const [toasts, setToasts] = useState<ShownToast[]>([]);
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
        {children}
        {useIsScreenOnTop() && <ToastLayer toasts={toasts} onDismiss={controller.dismiss} />}
      </ShownToasts>
    </ToastContext>
  );
}

/** For a panel over the screen, which would cover them: they stand at its top, away from its buttons. */
export function ToastsOverPanel() {
  const toasts = use(ShownToasts);
  const controller = use(ToastContext);
  const insets = useInsets();
  if (!controller || toasts.length === 0) return null;
  return (
    <View style={[styles.layer, { top: insets.top + spacing.md }]}>
      {toasts.map((toast) => (
        <ToastCard key={toast.id} toast={toast} onDismiss={() => controller.dismiss(toast.id)} />
      ))}
    </View>
  );
}

function ToastLayer({ toasts, onDismiss }: { toasts: ShownToast[]; onDismiss: (id: string) => void }) {
  const insets = useInsets();
  const window = appearance.useWindow();
  const [height, setHeight] = useState(0);
  // In large type there is room for one: what went wrong, otherwise the newest.
  const first = toasts.find(tellsTrouble) ?? toasts[0];
  const shown = useScrollsWhole() && first ? [first] : toasts;
  // Above the tab bar and, if that leaves it on the screen, above the buttons at the bottom.
  const aboveTabs = Math.max(96, insets.bottom + 88);
  const highest = window.height - insets.top - spacing.xs - height;
  const bottom = Math.max(aboveTabs, Math.min(aboveTabs + useToastFloor(), highest));
  return (
    <View onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)} style={[styles.layer, { bottom }]}>
      {shown.map((toast) => (
        <ToastCard key={toast.id} toast={toast} onDismiss={() => onDismiss(toast.id)} />
      ))}
    </View>
  );
}

function ToastCard({ toast, onDismiss }: { toast: ShownToast; onDismiss: () => void }) {
  const { title, message, variant, shownAt } = toast;
  const { colors } = useTheme();
  const [opacity] = useState(() => new Animated.Value(0));
  useEffect(() => accessibility.announce([title, message].filter(Boolean).join('. ')), [title, message]);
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
  function giveWay() {
    // The second tap of a shaking thumb must not close the notice that the first one brought, before it is read.
    if (Date.now() - shownAt > SECOND_TAP_MS) onDismiss();
  }
  return (
    <Animated.View onTouchEnd={giveWay} style={[styles.card, toastLook(variant, colors), { opacity }]}>
      <View style={styles.texts}>
        {title ? (
          <AppText tone="foreground" style={styles.title}>
            {title}
          </AppText>
        ) : null}
        {message ? (
          <AppText type="caption" tone="textSecondary">
            {message}
          </AppText>
        ) : null}
      </View>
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
  texts: { flex: 1, gap: 2 },
  title: { ...typography.bodyS, fontWeight: '600' },
  close: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center', borderRadius: radii.xs },
});
