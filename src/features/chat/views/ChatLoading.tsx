import { useFocusEffect } from '@react-navigation/native';
import { type ReactNode, useEffect, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { LoadingState } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { layout, spacing } from '~/ui/theme/tokens';

/** After this time a phone number is offered, because somebody may need a person. */
const PATIENCE_MS = 2000;

export function ChatLoading({ title, help }: { title: string; help: ReactNode }) {
  const [isSlow, setSlow] = useState(false);
  // It may come while somebody types, and what lies below the keyboard must not take the next letter for a tap. On another tab
  // nothing moves.
  useFocusEffect(shieldForAMoment);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <ScrollView contentContainerStyle={styles.column}>
      <LoadingState title={title} />
      {isSlow && help}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  column: { flexGrow: 1, justifyContent: 'center', gap: spacing.md, padding: layout.screenGutter },
});
