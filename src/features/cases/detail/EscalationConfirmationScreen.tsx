import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { useOnline } from '~/core/onlineStatus';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { buildSubmissionConfirmationCopy } from '~/features/support/partners/submissionConfirmation';
import { CASE_CONFIRMATION_COPY as COPY } from '~/i18n/casesCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button } from '~/ui';
import { SafetyIllustration } from '~/ui/brand/SafetyIllustration';
import { Screen } from '~/ui/screens/Screen';
import { TAB_BAR_ROOM, useToastsAbove } from '~/ui/states/useToastsAbove';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, layout, radii, spacing } from '~/ui/theme/tokens';
import { getTonePalette } from '~/ui/theme/tonePalette';
import { resolveConfirmationState } from '../confirmationState';

export function EscalationConfirmationScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList, 'EscalationConfirmation'>>();
  const {
    caseId,
    draftId,
    isOffline = false,
    contactMethod,
  } = useRoute<RouteProp<RootStackParamList, 'EscalationConfirmation'>>().params;
  const { colors } = useTheme();
  const measureActions = useToastsAbove(TAB_BAR_ROOM);
  const draft = useFollowedDraft(draftId);
  const sharing = draft?.partnerSharing ?? null;
  const state = resolveConfirmationState({
    draft,
    // A report that was just queued is shown as waiting until its draft says that it has arrived.
    routeIsOffline: isOffline || draftId !== undefined,
    routeCaseId: caseId,
  });
  const copy = buildSubmissionConfirmationCopy({ isOffline: state.queued, sharing, sharingKnown: draft !== null });
  const palette = getTonePalette(colors, state.queued ? 'primary' : 'success');
  const { referenceLabel } = getPartnerSharingCopyFor(sharing?.partnerStableId).confirmation;
  const rows = [
    { label: COPY.status, value: copy.statusLabel, color: palette.color },
    { label: COPY.caseId, value: state.caseId },
    ...(contactMethod ? [{ label: COPY.contact, value: contactMethod }] : []),
    ...(copy.reference ? [{ label: referenceLabel, value: copy.reference }] : []),
  ];

  return (
    <Screen edges={['bottom', 'left', 'right']}>
      <ScrollView contentContainerStyle={styles.page}>
        <View style={styles.picture}>
          <SafetyIllustration kind="evidence" size={88} responsive />
          <View style={[styles.badge, { backgroundColor: palette.color, borderColor: colors.background }]}>
            <Icon name={state.queued ? 'time-outline' : 'checkmark'} size={26} color={palette.foreground} />
          </View>
        </View>
        <AppText accessibilityRole="header" type="headlineSmall" style={styles.centred}>
          {copy.title}
        </AppText>
        <AppText type="bodyMedium" tone="textSecondary" style={styles.centred}>
          {copy.subtitle}
        </AppText>
        {copy.referenceHint && (
          <AppText type="bodyMedium" tone="textSecondary" style={styles.centred}>
            {copy.referenceHint}
          </AppText>
        )}
        {copy.callbackNote && (
          <AppText type="bodyMedium" tone="textSecondary" style={styles.centred}>
            {copy.callbackNote}
          </AppText>
        )}
        <View style={[styles.box, { backgroundColor: colors.surface, borderColor: colors.border }]}>
          {rows.map(({ label, value, color }, index) => (
            <View
              key={label}
              accessible
              accessibilityLabel={`${label}: ${value}`}
              style={[styles.row, index > 0 && { borderTopWidth: borders.hairline, borderTopColor: colors.divider }]}
            >
              <AppText type="bodySmall" tone="textSecondary">
                {label}
              </AppText>
              <AppText type="bodySmall" style={[styles.value, { color: color ?? colors.foreground }]}>
                {value}
              </AppText>
            </View>
          ))}
        </View>
        <AppText type="caption" tone="textSecondary" style={styles.centred}>
          {COPY.note}
        </AppText>
      </ScrollView>
      {/* In a place of their own: the page above changes by itself when the report has arrived. */}
      <View onLayout={measureActions} style={[styles.actions, { borderTopColor: colors.divider }]}>
        <Button
          title={COPY.viewCase}
          size="lg"
          fullWidth
          onPress={() => navigation.navigate('CaseDetail', { caseId: state.caseId })}
        />
        <Button title={COPY.done} variant="ghost" fullWidth onPress={() => navigation.navigate('MainTabs')} />
      </View>
    </Screen>
  );
}

/** Reads the report again after each run of the sending queue. */
function useFollowedDraft(draftId: string | undefined): ReportDraft | null {
  const { syncStatus } = useOnline();
  const [draft, setDraft] = useState<ReportDraft | null>(null);
  useEffect(() => {
    void syncStatus;
    if (!draftId) return;
    let isCurrent = true;
    draftStorage.getDraft(draftId).then(
      (stored) => stored && isCurrent && setDraft(stored),
      (error) => noteFailure('confirmation draft lookup failed', error),
    );
    return () => {
      isCurrent = false;
    };
  }, [draftId, syncStatus]);
  return draft;
}

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.md,
    padding: layout.screenGutter,
  },
  actions: {
    gap: spacing.xs,
    paddingHorizontal: layout.screenGutter,
    paddingVertical: spacing.xs,
    borderTopWidth: borders.hairline,
  },
  picture: { minWidth: 56, minHeight: 56, alignItems: 'flex-end', justifyContent: 'flex-end' },
  badge: {
    position: 'absolute',
    width: 48,
    height: 48,
    borderRadius: 24,
    borderWidth: borders.emphasized,
    alignItems: 'center',
    justifyContent: 'center',
  },
  centred: { textAlign: 'center' },
  box: { alignSelf: 'stretch', borderWidth: borders.standard, borderRadius: radii.card, paddingHorizontal: spacing.md },
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    gap: spacing.xs,
    paddingVertical: spacing.sm,
  },
  value: { flexShrink: 1, maxWidth: '100%', marginLeft: 'auto', fontWeight: '700', textAlign: 'right' },
});
