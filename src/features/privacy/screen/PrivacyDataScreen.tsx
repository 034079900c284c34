// Shows what the app stores about the person on this phone, and what they can do with it.
import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { notify } from '~/core/dialogs/dialogs';
import { failureMessage } from '~/core/storage/failureMessage';
import { PRIVACY_DATA_COPY as COPY, RETENTION_COPY } from '~/i18n/privacyCopy';
import { Button, FeatureHeader, SettingsTemplate, useToast } from '~/ui';
import { Alert, AlertDescription } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, typography } from '~/ui/theme/tokens';
import { LOCAL_BACKUP_INCLUDED_STORES } from '../createLocalEncryptedBackup';
import { PRIVACY_DATA_EXPORT_INCLUDED_STORES } from '../createPrivacyDataExport';
import {
  getPrivacyRetentionPreference,
  MANUAL_RETENTION,
  type PrivacyRetentionPolicyId,
  savePrivacyRetentionPreference,
} from '../retentionPreference';
import { BackupCard } from './BackupCard';
import { HistoryCard, RightsCard } from './ConsentHistory';
import { CountdownBar } from './CountdownBar';
import { DeleteCard, useDeleteFlow } from './DeleteCard';
import { ExportCard } from './ExportCard';
import { RetentionCard } from './RetentionCard';

/**
 * Holds the state that more than one part of the screen needs. The policy feeds both the header's
 * retention figure and RetentionCard, and the delete flow feeds both DeleteCard and CountdownBar.
 * CountdownBar stands beside SettingsTemplate and not inside it, so it doesn't scroll away with
 * the cards while the seconds run down.
 */
export function PrivacyData() {
  const { colors } = useTheme();
  // Kept in component state alone, so a dismissed banner is back when the screen is mounted again.
  const [isBannerShown, setBannerShown] = useState(true);
  // Serves as the key of HistoryCard. When it goes from 0 to 1 after a restore, React discards the
  // old card and mounts a new one, which starts with fresh state.
  const [restores, setRestores] = useState(0);
  const { policy, choose, load } = useRetention();
  const flow = useDeleteFlow();

  // BackupCard calls this after a restore. Without the second load, the header and RetentionCard
  // would go on showing the policy that was read before the stored data was replaced.
  function showRestored() {
    setRestores((count) => count + 1);
    load();
  }

  return (
    <View style={styles.fill}>
      <SettingsTemplate keyboardSafe showNetworkStatus={false} scrollContentStyle={styles.content}>
        <FeatureHeader
          tone="privacy"
          icon="lock-closed-outline"
          eyebrow={COPY.eyebrow}
          title={COPY.title}
          description={COPY.description}
          stats={[
            { label: COPY.stats.retention, value: RETENTION_COPY.shortNames[policy], icon: 'time-outline' },
            {
              label: COPY.stats.exportStores,
              value: PRIVACY_DATA_EXPORT_INCLUDED_STORES.length,
              icon: 'download-outline',
            },
            {
              label: COPY.stats.backupStores,
              value: LOCAL_BACKUP_INCLUDED_STORES.length,
              icon: 'lock-closed-outline',
            },
          ]}
        />
        {isBannerShown && (
          <Alert variant="info" dismissible onDismiss={() => setBannerShown(false)} dismissLabel={COPY.closeBanner}>
            <AlertDescription>{COPY.banner}</AlertDescription>
            <Button
              title={COPY.learnMore}
              about={COPY.learnMoreTitle}
              variant="link"
              size="sm"
              style={styles.learnMore}
              onPress={() => void notify({ title: COPY.learnMoreTitle, message: COPY.learnMoreMessage })}
            />
          </Alert>
        )}
        <RetentionCard policy={policy} onChoose={choose} />
        <RightsCard />
        <HistoryCard key={restores} />
        <BackupCard onRestored={showRestored} />
        <ExportCard />
        <DeleteCard flow={flow} />
        <View style={styles.footer}>
          <Icon name="shield-checkmark-outline" size={18} color={colors.privacy} />
          <AppText tone="mutedForeground" style={styles.footerText}>
            {COPY.footer}
          </AppText>
        </View>
      </SettingsTemplate>
      {flow.status === 'countdown' && <CountdownBar seconds={flow.countdownRemaining} />}
    </View>
  );
}

/** Shows a choice at once, and the old one again if it can't be saved. */
function useRetention() {
  const { show } = useToast();
  // The manual policy stands in until the stored one has been read, so the header and the card
  // have a valid id to look up from the first render.
  const [policy, setPolicy] = useState(MANUAL_RETENTION);
  // The empty dependency list keeps this function the same across renders, so the effect below
  // runs on mount and not after each render. The catch comes before the then, so a failed read
  // still ends in setPolicy, with the manual policy. The void makes the function return undefined,
  // because React would take any other return value of an effect for its cleanup.
  const load = useCallback(
    () =>
      void getPrivacyRetentionPreference()
        .catch(() => MANUAL_RETENTION)
        .then(setPolicy),
    [],
  );
  useEffect(load, [load]);

  // The card changes before the write has finished, and the toast that confirms it waits for the
  // write. If the policy is "local-90-days-v1" and saving the manual one fails, the card shows
  // manual for a moment, then 90 days again with an error toast.
  async function choose(next: PrivacyRetentionPolicyId) {
    setPolicy(next);
    try {
      await savePrivacyRetentionPreference(next);
      const message = next === MANUAL_RETENTION ? RETENTION_COPY.savedManual : RETENTION_COPY.savedAutomatic;
      show({ title: RETENTION_COPY.saved(RETENTION_COPY.names[next]), message, variant: 'info' });
    } catch (error) {
      // Here policy is still the value from the render that created this function, not the one set
      // above, which is why it can serve as the way back.
      setPolicy(policy);
      const message = failureMessage(error, RETENTION_COPY.failedMessage);
      show({ title: RETENTION_COPY.failedTitle, message, variant: 'error' });
    }
  }
  // The wrapper hides the promise from callers such as onPress, which don't wait for it. A failed
  // save is dealt with inside choose.
  return { policy, load, choose: (next: PrivacyRetentionPolicyId) => void choose(next) };
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  // Leaves room for the countdown.
  content: { gap: spacing.lg, paddingTop: spacing.md, paddingBottom: 96 },
  learnMore: { alignSelf: 'flex-start' },
  footer: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  footerText: { ...typography.bodySmall, flex: 1 },
});
