import { StyleSheet, View } from 'react-native';
import type { IncidentStep, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { CONSENT_GATE_COPY as COPY } from '~/i18n/consentCopy';
import { TitledCard } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';

type Missing = { kind: keyof typeof COPY.details; icon: IconName; route: IncidentStep };

/** The details that the chosen next step still needs before the person can agree. */
export function missingDetails(draft: ReportDraft, pathway: ReportPathway | null): Missing | null {
  const { referralSelection: selection, selectedProvider, selectedChannel, escalationData } = draft;
  if (pathway === 'escalate') {
    return escalationData ? null : { kind: 'escalate', icon: 'send-outline', route: 'EscalationForm' };
  }
  if (pathway !== 'referral') return null;
  const hasProvider = Boolean(selection?.providerId ?? selectedProvider);
  const hasChannel = Boolean(selection?.selectedChannel ?? selectedChannel) || selection?.contactStatus === 'pending';
  return hasProvider && hasChannel ? null : { kind: 'referral', icon: 'headset-outline', route: 'ReferralPicker' };
}

/** What they are. The button that leads to them stands at the bottom of the screen. */
export function MissingDetails({ kind, icon }: Missing) {
  const { colors } = useTheme();
  const { title, description, message } = COPY.details[kind];
  return (
    <TitledCard variant="elevated" title={title} description={description} contentStyle={styles.content}>
      <View style={styles.line}>
        <Icon name={icon} size={20} color={colors.primary} />
        <AppText type="bodySmall" tone="textSecondary" style={styles.text}>
          {message}
        </AppText>
      </View>
    </TitledCard>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.sm },
  line: { flexDirection: 'row', gap: spacing.xs },
  text: { flex: 1 },
});
