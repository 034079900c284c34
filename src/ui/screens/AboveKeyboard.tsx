// Keeps its content above the keyboard, also if something stands above the screen.
import { type ReactNode, useRef, useState } from 'react';
import { type HostInstance, KeyboardAvoidingView, StyleSheet, View } from 'react-native';

export function AboveKeyboard({ enabled = true, children }: { enabled?: boolean; children: ReactNode }) {
  const frame = useRef<HostInstance>(null);
  // The keyboard's position is counted from the top of the window, the available height from the top of the parent.
  const [top, setTop] = useState(0);
  return (
    <View ref={frame} onLayout={() => frame.current?.measureInWindow((_x, y) => setTop(y))} style={styles.fill}>
      <KeyboardAvoidingView enabled={enabled} behavior="padding" keyboardVerticalOffset={top} style={styles.fill}>
        {children}
      </KeyboardAvoidingView>
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
