import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EVIDENCE_CAPTURE_COPY as COPY } from '~/i18n/reportCopy';
import { Button } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { AccessibilityManager } from '~/ui/hooks/AccessibilityManager';
import { AppText } from '~/ui/text/AppText';
import { spacing, typography } from '~/ui/theme/tokens';

/** Shows that the microphone is on and for how long, with a button to stop. */
export function RecordingRow({ startedAt, onStop }: { startedAt: number; onStop: () => void }) {
  const seconds = useSecondsSince(startedAt);
  useEffect(() => {
    // The row appears once the phone records, and may go by itself: no tap may hit it, or what is below it, by accident.
    shieldForAMoment();
    AccessibilityManager.announce(COPY.recording(''));
    return shieldForAMoment;
  }, []);
  const clock = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
  return (
    <View style={styles.row}>
      <AppText style={styles.text}>{COPY.recording(clock)}</AppText>
      <Button title={COPY.stop} variant="destructive" size="sm" onPress={onStop} />
    </View>
  );
}

/** Calculated from the time of day, because timers pause while the screen is dark but the recording goes on. */
function useSecondsSince(start: number): number {
  const [now, setNow] = useState(start);
  useEffect(() => {
    const tick = () => setNow(Date.now());
    tick();
    const timer = setInterval(tick, 1000);
    return () => clearInterval(timer);
  }, []);
  return Math.max(0, Math.floor((now - start) / 1000));
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: spacing.xs,
    pointerEvents: 'box-none',
  },
  text: { ...typography.label, flexGrow: 1, flexShrink: 1, fontVariant: ['tabular-nums'] },
});
