/*
 * Lets a tester grant or withdraw consent to measurement, and offers the ways to the issue form
 * and the summary only while that consent is current. The stored consent is read once the screen
 * is up, and after that each change replaces it with the record it returns. Whether it is current
 * is worked out on each render from that record and the measurement decision, and this alone
 * decides between the two consent buttons.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { captureMeasurementEvent, getMeasurementModeDecision } from '~/features/measurement/measurement';
import {
  getMeasurementConsent,
  grantMeasurementConsent,
  type MeasurementConsent,
  withdrawMeasurementConsent,
} from '~/features/measurement/measurementStore';
import { getModeratedTestCopy } from '~/i18n/measurementCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button, useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { AppText } from '~/ui/text/AppText';
import { TestCard, TestNotice, TestScreen } from './TestScreen';

const COPY = getModeratedTestCopy();

export function TestMeasurementConsent() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { show } = useToast();
  const [decision] = useState(getMeasurementModeDecision);
  // Null stands both for "not read yet" and for "no consent"; in either case an enabled decision
  // shows the grant button.
  const [consent, setConsent] = useState<MeasurementConsent | null>(null);
  const [isBusy, run] = useBusy();

  // After a failed read the consent stays null, so it can still be granted anew.
  useEffect(() => {
    getMeasurementConsent().then(setConsent, () => show({ title: COPY.loadFailed, variant: 'error' }));
  }, [show]);

  // A grant counts only for the exact versions it was given for. If the stored `consentVersion` is
  // 1 and the required one is 2, this is false: the withdraw button gives way to the grant button
  // and the links disappear. `decision.enabled` comes first because the controls are read only for
  // an enabled decision.
  const isCurrent =
    decision.enabled &&
    consent?.status === 'granted' &&
    consent.controlVersion === decision.controls.controlVersion &&
    consent.consentVersion === decision.controls.consent.requiredVersion;

  // Common path of both buttons. The state takes over whatever `work` resolves to, and null brings
  // the grant button back. If `work` throws, the consent on screen stays as it was and the same
  // button can be pressed again.
  const change = (work: () => Promise<MeasurementConsent | null>, done: string) =>
    void run(async () => {
      try {
        setConsent(await work());
        show({ title: done, variant: 'success' });
      } catch {
        show({ title: COPY.saveFailed, variant: 'error' });
      }
    });

  // The event is captured only after the grant has been stored, so a failed grant leaves through
  // the error path of `change` without one.
  async function grant() {
    const granted = await grantMeasurementConsent({ decision });
    captureMeasurementEvent({
      name: 'consent_review',
      screenId: 'test-measurement-consent',
      taskId: 'consent-review',
      outcome: 'completed',
    });
    // `change` puts this record into the state, which makes a second read of the store
    // unnecessary.
    return granted;
  }

  return (
    <TestScreen title={COPY.consentTitle}>
      {decision.enabled ? (
        <TestNotice variant="warning" title={COPY.enabledBanner} text={COPY.consentBody} />
      ) : (
        <TestNotice variant="info" title={COPY.disabledTitle} text={COPY.disabledBody} />
      )}
      <TestCard title={COPY.consentTitle} text={COPY.consentBody}>
        {isCurrent && (
          <Button
            title={COPY.withdraw}
            variant="destructive"
            fullWidth
            loading={isBusy}
            onPress={() => change(() => withdrawMeasurementConsent(), COPY.deleted)}
          />
        )}
        {decision.enabled && !isCurrent && (
          <Button
            title={COPY.grant}
            accessibilityHint={COPY.consentBody}
            fullWidth
            loading={isBusy}
            onPress={() => change(grant, COPY.saved)}
          />
        )}
      </TestCard>
      {isCurrent && (
        <>
          <Button title={COPY.openIssue} variant="outline" onPress={() => navigation.navigate('IssueReport')} />
          <Button
            title={COPY.openSummary}
            variant="outline"
            onPress={() => navigation.navigate('TestSessionSummary')}
          />
        </>
      )}
      <AppText type="caption">{COPY.retention}</AppText>
    </TestScreen>
  );
}
