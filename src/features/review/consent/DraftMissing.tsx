/*
 * Tells a person that the report can't be read and offers three ways on: back to the workspace, a
 * new start, or another try. Each button hands over to a function of the gate. The notice itself
 * remembers just whether it was dismissed and whether the new start is under way.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CONSENT_GATE_COPY } from '~/i18n/consentCopy';
import { Button } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { Alert, AlertDescription, AlertTitle } from '~/ui/states/Alert';
import { spacing } from '~/ui/theme/tokens';
import type { ConsentGate } from './useConsentGate';

const COPY = CONSENT_GATE_COPY.unavailable;

/** Shown instead of the review if the report can't be read. */
export function DraftMissing({ gate }: { gate: ConsentGate }) {
  // Local to this mounted notice: dismissing it changes nothing in the gate, and the notice is
  // back after a new mount.
  const [isShown, setShown] = useState(true);
  const [isReopening, reopen] = useBusy();
  // Stands after both hooks, since React needs the same hooks in the same order on every render.
  if (!isShown) return null;
  return (
    <Alert variant="warning" dismissible onDismiss={() => setShown(false)} dismissLabel={COPY.dismiss}>
      <AlertTitle>{COPY.title}</AlertTitle>
      <AlertDescription>{COPY.description}</AlertDescription>
      <AlertDescription>{COPY.message}</AlertDescription>
      <View style={styles.buttons}>
        <Button title={COPY.workspace} variant="outline" onPress={gate.handleReturnToReportWorkspace} />
        <Button title={COPY.reopen} loading={isReopening} onPress={() => void reopen(gate.handleStartFreshDraft)} />
        <Button title={COPY.again} variant="ghost" fullWidth onPress={() => void gate.checkAgain()} />
      </View>
    </Alert>
  );
}

const styles = StyleSheet.create({ buttons: { gap: spacing.xs, marginTop: spacing.sm } });
