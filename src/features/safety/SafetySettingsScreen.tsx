// The settings for everything that hides the app or records secretly.
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { StyleSheet, View } from 'react-native';
import { checkSettingsPin } from '~/core/decoyPin/settingsPin';
import { SAFETY_SETTINGS_COPY as COPY } from '~/i18n/safetyCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button, FeatureHeader, LoadingState, SettingsTemplate, TitledCard } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { Separator } from '~/ui/text/Separator';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { DecoyPinCard } from './DecoyPinCard';
import { DecoyPinSheet } from './DecoyPinSheet';
import { GestureRecordingCard } from './GestureRecordingCard';
import { QuickExitCard } from './QuickExitCard';
import { useSafetySettings } from './useSafetySettings';

/**
 * Everything on the screen is drawn from the one object that useSafetySettings returns; the
 * component keeps no state of its own. The cards hand their changes back to that object, and
 * promises started in handlers are marked with void because nothing here waits for them. One
 * DecoyPinSheet serves setting, changing and disabling the PIN, told apart by `sheet` and
 * `hasPin`.
 */
export function SafetySettings() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { colors } = useTheme();
  const safety = useSafetySettings();
  // testVibration, disableDecoy and savePin are handed on below as bare functions, so they must
  // work without `this`.
  const { decoy, settings, microphone, trigger, sheet } = safety;

  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // each render. Everything after it reads `decoy` without a null check.
  if (!decoy) {
    return (
      <SettingsTemplate showNetworkStatus={false}>
        <LoadingState title={COPY.loading} />
      </SettingsTemplate>
    );
  }
  // Without a PIN there is nothing to compare with, so the sheet then gets no verifyCurrentPin.
  const { hasPin, isGestureOn } = decoy;
  const { header, more } = COPY;
  // The card opens the sheet with 'change' even for a first PIN; `hasPin` alone decides between
  // the two titles. With 'disable' the sheet takes its own title instead.
  const pinTitle = hasPin ? COPY.pin.changeTitle : COPY.pin.setTitle;
  // The sheet reports only its closing to `setSheet`; it is opened by changing `sheet`, as the PIN
  // card does. It gets onVerified for 'disable' alone, so a correct PIN disables nothing while the
  // PIN is being changed.
  return (
    <SettingsTemplate showNetworkStatus={false}>
      <FeatureHeader
        icon="shield-checkmark-outline"
        tone="safety"
        eyebrow={header.eyebrow}
        title={header.title}
        description={header.description}
        stats={[
          { label: header.trigger, value: trigger.label },
          { label: header.pin, value: hasPin ? header.pinSet : header.pinNeeded },
          { label: header.quickExit, value: isGestureOn ? header.on : header.off },
        ]}
      />
      <GestureRecordingCard
        settings={settings}
        microphone={microphone}
        timesRefused={safety.timesRefused}
        onTriggerChange={(next) => void safety.saveStealth('trigger', next)}
        onRecordingChange={(on) => void safety.switchRecording(on)}
        onVibrationChange={(on) => void safety.switchVibration(on)}
        onTestVibration={safety.testVibration}
      />
      <DecoyPinCard
        decoy={decoy}
        onChange={() => safety.setSheet('change')}
        onDisable={() => void safety.askToDisableDecoy()}
      />
      <QuickExitCard
        decoy={decoy}
        onEnabledChange={(enabled) => void safety.switchQuickExit(enabled)}
        onOpenCalculator={() => void safety.openCalculator()}
      />
      <TitledCard title={more.title} contentStyle={styles.links}>
        <Button title={more.privacy} variant="link" onPress={() => navigation.navigate('PrivacyData')} />
        <Separator />
        <Button title={more.language} variant="link" onPress={() => navigation.navigate('LanguageAccessibility')} />
      </TitledCard>
      <View style={styles.footer}>
        <Icon name="shield-checkmark-outline" size={16} color={colors.textSecondary} />
        <AppText type="bodySmall" tone="textSecondary" style={styles.footerText}>
          {COPY.footer}
        </AppText>
      </View>
      <DecoyPinSheet
        isOpen={sheet !== 'closed'}
        onOpenChange={(open) => !open && safety.setSheet('closed')}
        title={sheet === 'disable' ? COPY.pin.disableTitle : pinTitle}
        exitAuthStatus={decoy.exitAuth}
        verifyCurrentPin={hasPin ? checkSettingsPin : undefined}
        onVerified={sheet === 'disable' ? safety.disableDecoy : undefined}
        onSave={safety.savePin}
      />
    </SettingsTemplate>
  );
}

/**
 * flexShrink lets a long footer text wrap beside the icon, because React Native does not shrink a
 * row's children by default.
 */
const styles = StyleSheet.create({
  links: { paddingTop: 0 },
  footer: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: spacing.xs },
  footerText: { flexShrink: 1 },
});
