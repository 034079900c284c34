/*
 * Shows in one card whether a PIN can be stored and whether one is set, with the buttons that fit.
 * It keeps no state: the facts arrive in `decoy`, creating and changing both go to `onChange`, and
 * disabling goes to `onDisable`. Without secure storage there is no button, only a message.
 */
import { StyleSheet, View } from 'react-native';
import { SAFETY_SETTINGS_COPY } from '~/i18n/safetyCopy';
import { Badge, Button, CardDescription, TitledCard } from '~/ui';
import { spacing } from '~/ui/theme/tokens';
import type { DecoyFacts } from './decoyFacts';

const COPY = SAFETY_SETTINGS_COPY.pin;

type DecoyPinCardProps = { decoy: DecoyFacts; onChange: () => void; onDisable: () => void };

export function DecoyPinCard({ decoy: { storage, hasPin, canUnlock }, onChange, onDisable }: DecoyPinCardProps) {
  // Facts without `storage` count as not secure. The card then shows the "unavailable" badge and
  // falls back to `COPY.noStorage`, and a PIN that is set also gets the quick exit warning,
  // because that badge needs both `isSecure` and `canUnlock` to stay away.
  const isSecure = storage?.secure === true;
  return (
    <TitledCard title={COPY.title} description={COPY.text} contentStyle={styles.content}>
      <View style={styles.row}>
        <Badge variant={isSecure ? 'success' : 'secondary'}>{isSecure ? COPY.secure : COPY.unavailable}</Badge>
        {hasPin && <Badge>{COPY.set}</Badge>}
        {hasPin && !(isSecure && canUnlock) && <Badge variant="warning">{COPY.quickExitUnavailable}</Badge>}
      </View>
      {isSecure && hasPin && (
        <>
          <View style={styles.row}>
            <Button title={COPY.change} variant="outline" style={styles.share} onPress={onChange} />
            <Button
              title={COPY.disable}
              accessibilityLabel={`${COPY.disable} ${COPY.title}`}
              variant="outline"
              style={styles.share}
              onPress={onDisable}
            />
          </View>
          <CardDescription>{COPY.advice}</CardDescription>
        </>
      )}
      {isSecure && !hasPin && <Button title={COPY.create} onPress={onChange} />}
      {!isSecure && <CardDescription>{storage?.message ?? COPY.noStorage}</CardDescription>}
    </TitledCard>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.md },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  share: { flexGrow: 1 },
});
