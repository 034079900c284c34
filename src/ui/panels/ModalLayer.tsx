// ModalLayer.tsx: a layer over the whole window for everything that asks for the person's full attention. It is mounted
// only while it is open: so the one opened last lies on top, and nothing of it outlives its screen.
import { createContext, type ReactNode, use } from 'react';
import {
  Animated,
  type GestureResponderHandlers,
  KeyboardAvoidingView,
  Modal,
  Pressable,
  StyleSheet,
  View,
} from 'react-native';
import { SecondTapShield } from '../actions/SecondTapShield';
import { useReducedMotion } from '../hooks/useReducedMotion';
import { useTheme } from '../theme/ThemeProvider';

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
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType={fade && !reducedMotion ? 'fade' : 'none'}
      aria-label={label}
      aria-labelledby={labelledBy}
      onRequestClose={onClose}
    >
      <View style={styles.window} {...use(LayerGestures)}>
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
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1 },
  panelRoom: { flex: 1, zIndex: 1, pointerEvents: 'box-none' },
  scrim: { ...StyleSheet.absoluteFill, zIndex: 0 },
});
