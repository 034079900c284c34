/*
 * Finds out what still stops the chosen next step, and shows it as a card. missingDetails looks at
 * the draft and the pathway and returns null when nothing stands in the way, or else a kind, an
 * icon, a route and sometimes a partner. MissingDetails takes that result as props and looks up
 * its texts by the kind.
 */
import { StyleSheet, View } from 'react-native';
import { getPartnerConsentEntry, getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import type { IncidentStep, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { CONSENT_GATE_COPY as COPY } from '~/i18n/consentCopy';
import { withPartnerName } from '~/i18n/partnerCopy';
import { Button, TitledCard } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { hasArrivedAs } from './consentSending';

/**
 * kind must be a key of COPY.details, so a new kind needs its texts there first.
 */
type Missing = { kind: keyof typeof COPY.details; icon: IconName; route: IncidentStep; partnerId?: string };

/** What keeps the chosen next step from being agreed to: details that it still needs, or a partner that had the report before. */
export function missingDetails(draft: ReportDraft, pathway: ReportPathway | null): Missing | null {
  const { referralSelection: selection, selectedProvider, escalationData } = draft;
  if (pathway === 'escalate') {
    return escalationData ? null : { kind: 'escalate', icon: 'send-outline', route: 'EscalationForm' };
  }
  if (pathway !== 'referral') return null;
  // The provider of the referral selection counts first; selectedProvider is used if that one is
  // null or undefined.
  const providerId = selection?.providerId ?? selectedProvider;
  const channel = chosenChannel(draft);
  const { partnerSharing: sharing } = draft;
  // True only if the partner that got the report is the very provider chosen now. A report routed
  // to another partner doesn't hold this referral up.
  const hadReport = sharing?.outcome?.status === 'routed' && sharing.partnerStableId === providerId;
  // Choosing a channel lifts this obstacle, and so does a report that has already arrived as a
  // referral. The kind then tells whether the sharing was withdrawn since.
  if (hadReport && !channel && !hasArrivedAs(draft, 'referral')) {
    const kind = sharing.withdrawnAt ? 'sharingStopped' : 'sharedBefore';
    return { kind, icon: 'people-outline', route: 'ReferralPicker', partnerId: providerId };
  }
  // The opposite case: the report arrived as a referral, but this partner, which has a consent
  // entry, didn't get it through sharing.
  if (providerId && getPartnerConsentEntry(providerId) && !hadReport && !channel && hasArrivedAs(draft, 'referral')) {
    return { kind: 'referredBefore', icon: 'people-outline', route: 'ReferralPicker', partnerId: providerId };
  }
  const hasProvider = Boolean(providerId);
  // A pending contact counts in place of a channel. With provider 'p1', no channel and
  // contactStatus 'pending', the result is null.
  const hasChannel = Boolean(channel) || selection?.contactStatus === 'pending';
  return hasProvider && hasChannel ? null : { kind: 'referral', icon: 'headset-outline', route: 'ReferralPicker' };
}

/** What they are. The button that leads to them stands at the bottom of the screen. */
export function MissingDetails({ kind, icon, partnerId, onEscalate }: Missing & { onEscalate: () => void }) {
  const { colors } = useTheme();
  const details = COPY.details[kind];
  const { title, description, message } = details;
  const say = (text: string) => withPartnerName(text, getPartnerSharingCopyFor(partnerId).partnerShortName);
  return (
    <TitledCard variant="elevated" title={say(title)} description={say(description)} contentStyle={styles.content}>
      <View style={styles.line}>
        <Icon name={icon} size={20} color={colors.primary} />
        <AppText type="bodySmall" tone="textSecondary" style={styles.text}>
          {message}
        </AppText>
      </View>
      {'escalate' in details && <Button title={details.escalate} variant="outline" onPress={onEscalate} />}
    </TitledCard>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.sm },
  line: { flexDirection: 'row', gap: spacing.xs },
  text: { flex: 1 },
});
