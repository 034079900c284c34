// A layer over the whole window for everything that asks for the person's full attention. It is mounted
// only while it is open: so the one opened last lies on top, and nothing of it outlives its screen.
import { createContext, type ReactNode, use, useEffect, useState } from 'react';
import {
  Animated,
  type GestureResponderHandlers,
  KeyboardAvoidingView,
  Modal,
  Pressable,
  StyleSheet,
} from 'react-native';
import { SecondTapShield } from '../actions/SecondTapShield';
import { useReducedMotion } from '../hooks/useReducedMotion';
import { useTheme } from '../theme/ThemeProvider';
import { motion } from '../theme/tokens';

/** Gestures that work everywhere in the app: touches on a layer never reach the screens below it. */
export const LayerGestures = createContext<GestureResponderHandlers>({});

export type ModalLayerProps = {
  children: ReactNode;
  /** A tap beside the panel, and the back button. */
  onClose: () => void;
  /** What a screen reader calls the layer: a text, or the element that holds it. */
  label?: string;
  labelledBy?: string;
  /** Lets a screen reader close the layer beside the panel too, for panels without a button that does. */
  closeLabel?: string;
  fade?: boolean;
  scrimOpacity?: Animated.Value;
};

export function ModalLayer({
  children,
  onClose,
  label,
  labelledBy,
  closeLabel,
  fade = false,
  scrimOpacity,
}: ModalLayerProps) {
  const { colors } = useTheme();
  const reducedMotion = useReducedMotion();
  const [opacity] = useState(() => new Animated.Value(fade ? 0 : 1));
  // Not the phone's own fade: that also plays at the end, when the calculator already stands below.
  useEffect(() => {
    Animated.timing(opacity, {
      toValue: 1,
      duration: reducedMotion ? 0 : motion.duration.base,
      useNativeDriver: true,
    }).start();
  }, [opacity, reducedMotion]);
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="none"
      aria-label={label}
      aria-labelledby={labelledBy}
      onRequestClose={onClose}
    >
      <Animated.View style={[styles.window, { opacity }]} {...use(LayerGestures)}>
        <KeyboardAvoidingView behavior="padding" style={styles.panelRoom}>
          {children}
        </KeyboardAvoidingView>
        {/* Behind the panel, but after it: the keyboard's way through the layer begins in the panel. */}
        <Animated.View style={[styles.scrim, { backgroundColor: colors.scrim, opacity: scrimOpacity }]}>
          <Pressable
            onPress={onClose}
            accessible={closeLabel !== undefined}
            accessibilityRole={closeLabel && 'button'}
            accessibilityLabel={closeLabel}
            tabIndex={closeLabel ? 0 : -1}
            style={StyleSheet.absoluteFill}
          />
        </Animated.View>
        <SecondTapShield />
      </Animated.View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1 },
  panelRoom: { flex: 1, zIndex: 1, pointerEvents: 'box-none' },
  scrim: { ...StyleSheet.absoluteFill, zIndex: 0 },
});
