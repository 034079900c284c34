/*
 * Shows the quick exit switch and the button that opens the calculator. It holds no state: the
 * switch shows `decoy.isGestureOn`, and presses go back through the two callbacks.
 */
import { StyleSheet } from 'react-native';
import { QUICK_EXIT_WITH_TALKBACK, SAFETY_SETTINGS_COPY } from '~/i18n/safetyCopy';
import { Button, Switch, TitledCard } from '~/ui';
import { spacing } from '~/ui/theme/tokens';
import type { DecoyFacts } from './decoyFacts';
import { quickExitUtils } from './QuickExitManager';

const COPY = SAFETY_SETTINGS_COPY.quickExit;

type QuickExitCardProps = {
  decoy: DecoyFacts;
  onEnabledChange: (enabled: boolean) => void;
  onOpenCalculator: () => void;
};

export function QuickExitCard({ decoy, onEnabledChange, onOpenCalculator }: QuickExitCardProps) {
  const { gestureAvailable, summary } = quickExitUtils.getCapabilities();
  // Both controls depend on this. Comparing with `true` makes storage facts that are absent count
  // as not ready.
  const isReady = decoy.canUnlock && decoy.storage?.secure === true;
  // Shown in place of the summary while not ready. Without a PIN that comes first, whatever else
  // is lacking.
  const whyNot = decoy.hasPin ? COPY.noExitAuth : COPY.noPin;
  return (
    <TitledCard title={COPY.title} description={COPY.text} contentStyle={styles.content}>
      <Switch
        label={COPY.gesture}
        description={isReady ? `${summary} ${QUICK_EXIT_WITH_TALKBACK}` : whyNot}
        labelPosition="left"
        disabled={!gestureAvailable || !isReady}
        value={decoy.isGestureOn}
        onValueChange={onEnabledChange}
      />
      <Button title={COPY.open} variant="outline" disabled={!isReady} onPress={onOpenCalculator} />
    </TitledCard>
  );
}

const styles = StyleSheet.create({ content: { gap: spacing.md } });
