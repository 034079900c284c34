/*
 * Draws a gallery section with one outline button per toast variant, each raising the same sample
 * toast through the object that useToast returns, and a last button whose press clears them.
 */
import { StyleSheet } from 'react-native';
import { Button, Section, useToast } from '../../ui';

/**
 * The literal types are kept, so each entry can be a label, a key and a variant at once.
 */
const VARIANTS = ['default', 'success', 'error', 'warning', 'info'] as const;

export function ToastsSection() {
  const toast = useToast();
  return (
    <Section title="Toasts" contentStyle={styles.row}>
      {VARIANTS.map((variant) => (
        <Button
          key={variant}
          title={`Toast: ${variant}`}
          variant="outline"
          onPress={() =>
            toast.show({ title: 'Photo added', message: 'It is saved on this phone only.', variant, duration: 60_000 })
          }
        />
      ))}
      <Button title="Clear toasts" variant="ghost" onPress={toast.clear} />
    </Section>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 } });
