// The part of a screen that the keyboard never covers, whatever stands above the screen.
import { type ReactNode, useRef, useState } from 'react';
import { type HostInstance, KeyboardAvoidingView, StyleSheet, View } from 'react-native';

export function AboveKeyboard({ enabled = true, children }: { enabled?: boolean; children: ReactNode }) {
  const frame = useRef<HostInstance>(null);
  // The keyboard is told from the top of the window, the room from the top of what holds it.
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
