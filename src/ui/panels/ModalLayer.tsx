// A layer over the whole window for panels that need the person's full attention. It exists only while it is open, so
// that the newest one is on top and none outlives its screen.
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
import { ToastsOverPanel } from '../states/Toast';
import { useTheme } from '../theme/ThemeProvider';
import { motion } from '../theme/tokens';
import { useIsTopLayer } from './topLayer';

/** Gestures that work in the whole app have to be set here again: touches on a layer don't reach the screens below. */
export const LayerGestures = createContext<GestureResponderHandlers>({});

export type ModalLayerProps = {
  children: ReactNode;
  /** Called by a tap beside the panel and by the back button. */
  onClose: () => void;
  /** What a screen reader calls the layer: a text, or the element that holds it. */
  label?: string;
  labelledBy?: string;
  /** Adds a close button for screen readers, for panels that have none. */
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
  // The phone's own fade would also run when closing, while the calculator is already shown below.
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
        {/* Drawn behind the panel but placed after it in the tree, so that the keyboard focus starts inside the panel. */}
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
        {useIsTopLayer() && <ToastsOverPanel />}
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
