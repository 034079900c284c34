/*
 * Lets somebody pick the gesture that starts a recording, switch recording and vibration on or
 * off, and try the vibration. The card stores nothing: it draws `settings` and reports each tap
 * through a callback, so a switch moves only when the owner passes new settings. The microphone
 * line sits right below the recording switch, whose working depends on it.
 */
import { StyleSheet, View } from 'react-native';
import type { StealthSettings } from '~/features/onboarding/onboardingDocument';
import { SAFETY_SETTINGS_COPY } from '~/i18n/safetyCopy';
import { Badge, Button, Switch, TitledCard } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Separator } from '~/ui/text/Separator';
import { spacing } from '~/ui/theme/tokens';
import { MicrophoneLine, type MicrophoneState } from './MicrophoneLine';
import { getStealthTriggerCapabilities, getSupportedStealthTriggers, resolveStealthTrigger } from './stealthTriggers';
import { withRecordingNotice } from './withRecordingNotice';

const COPY = SAFETY_SETTINGS_COPY.recording;
/**
 * Looked up once, when the module loads, and shared by all renders.
 */
const CAPABILITIES = getStealthTriggerCapabilities();

type GestureRecordingCardProps = {
  settings: StealthSettings;
  microphone: MicrophoneState;
  /**
   * Handed on to `MicrophoneLine`, which scrolls itself into view by it. It has to change with
   * each refusal, as the state alone stays the same when the phone refuses twice.
   */
  timesRefused: number;
  onTriggerChange: (trigger: string) => void;
  onRecordingChange: (on: boolean) => void;
  onVibrationChange: (on: boolean) => void;
  onTestVibration: () => void;
};

/**
 * The rest pattern gathers the four callbacks in `actions`, apart from the values that are drawn.
 */
export function GestureRecordingCard({ settings, microphone, timesRefused, ...actions }: GestureRecordingCardProps) {
  // The stored trigger is resolved first, and only the result is used as a key into `CAPABILITIES`
  // and to mark the selected button. The comparison below therefore never uses the raw stored
  // value.
  const current = resolveStealthTrigger(settings.trigger);
  return (
    <TitledCard title={COPY.title} description={COPY.text} contentStyle={styles.content}>
      <View style={styles.row}>
        <Badge variant="warning">{CAPABILITIES[current].label}</Badge>
        <Badge variant="secondary">{COPY.badge}</Badge>
      </View>
      <View style={styles.row}>
        {getSupportedStealthTriggers().map((trigger) => (
          <Button
            key={trigger}
            title={CAPABILITIES[trigger].label}
            size="sm"
            variant={trigger === current ? 'primary' : 'outline'}
            selected={trigger === current}
            style={styles.share}
            onPress={() => actions.onTriggerChange(trigger)}
          />
        ))}
      </View>
      <AppText type="bodyS" tone="textSecondary">
        {COPY.secretTaps}
      </AppText>
      <Switch
        label={COPY.start}
        description={withRecordingNotice(COPY.startLine)}
        labelPosition="left"
        value={settings.enableAutoRecord}
        onValueChange={actions.onRecordingChange}
      />
      <MicrophoneLine state={microphone} timesRefused={timesRefused} />
      <Separator />
      <Switch
        label={COPY.vibration}
        description={COPY.vibrationLine}
        labelPosition="left"
        value={settings.enableVibration}
        onValueChange={actions.onVibrationChange}
      />
      <Button title={COPY.test} variant="outline" onPress={actions.onTestVibration} />
    </TitledCard>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.md },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  share: { flexGrow: 1 },
});
