/*
 * Raises toasts on demand through the provider that the gallery sets up, and clears them again.
 * Both handlers pass the same long duration, so the toasts can be looked at in peace.
 */
import { StyleSheet } from 'react-native';
import { Button, Section, useToast } from '~/ui';

/**
 * One press asks for five toasts in this order, which also shows how several are handled at once.
 */
const VARIANTS = ['default', 'success', 'error', 'warning', 'info'] as const;
const duration = 60_000;

export function ToastsSection() {
  const toast = useToast();
  const showAll = () => {
    for (const variant of VARIANTS) toast.show({ title: 'Photo added', variant, duration });
  };
  const showLong = () => {
    const message = 'It is saved on this phone only. You can take it out again at any time, also after the report.';
    toast.show({ title: 'Photo added', message, variant: 'success', duration });
  };
  return (
    <Section title="Toasts" contentStyle={styles.row}>
      <Button title="Show toasts" variant="outline" onPress={showAll} />
      <Button title="Show a long toast" variant="outline" onPress={showLong} />
      <Button title="Clear toasts" variant="ghost" onPress={toast.clear} />
    </Section>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 } });
