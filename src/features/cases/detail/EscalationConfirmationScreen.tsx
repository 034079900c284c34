/*
 * Shows how a report stands after it was handed in: a picture with a badge, a title, some
 * explanation, a box of details and the buttons for what comes next. The route gives the starting
 * ids and the offline flag, and useReportStatus turns them into a look, texts, a possible action
 * and the ids to show. The screen redraws as that status changes, so one visit can move from one
 * look to another. The main button either runs the status's own retry or applies the remedy to the
 * draft.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { StyleSheet, View } from 'react-native';
import { useOnline } from '~/core/onlineStatus';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { CASE_CONFIRMATION_COPY as COPY } from '~/i18n/casesCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button } from '~/ui';
import { SafetyIllustration } from '~/ui/brand/SafetyIllustration';
import { ScrollPage } from '~/ui/screens/BroughtIntoView';
import { Screen } from '~/ui/screens/Screen';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, layout, radii, spacing } from '~/ui/theme/tokens';
import { getTonePalette } from '~/ui/theme/tonePalette';
import { hasWords } from '../caseFormats';
import { useRemedy } from '../useRemedy';
import { useReportStatus } from './useReportStatus';

/**
 * Colour and icon for each look the status can have. The const assertion keeps the names as
 * literals instead of widening them to string, so that they can be passed on as tone and icon
 * names. A new look needs an entry here before it can be drawn.
 */
const LOOKS = {
  sent: { tone: 'success', icon: 'checkmark' },
  waiting: { tone: 'primary', icon: 'time-outline' },
  trouble: { tone: 'warning', icon: 'alert' },
} as const;

export function EscalationConfirmationScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList, 'EscalationConfirmation'>>();
  // The offline flag may be missing from the route and then counts as false. The caseId here is
  // only the starting value; the rows and buttons below read the one in status.
  const {
    caseId,
    draftId,
    isOffline = false,
    contactMethod,
  } = useRoute<RouteProp<RootStackParamList, 'EscalationConfirmation'>>().params;
  const { colors } = useTheme();
  const { syncStatus, syncNow } = useOnline();
  const applyRemedy = useRemedy(navigation);
  const status = useReportStatus({ caseId, draftId, isOffline });
  const { look, texts, remedy, draft } = status;
  const { tone, icon } = LOOKS[look];
  const palette = getTonePalette(colors, tone);
  // Without a draft, or with one that has no partner sharing, the lookup is given undefined, and
  // the label comes from whatever copy it returns for that.
  const { referenceLabel } = getPartnerSharingCopyFor(draft?.partnerSharing?.partnerStableId).confirmation;
  // The status row is always first and is the only one with a colour of its own; the rest fall
  // back to the foreground colour. Other rows are left out when their value is empty. With a
  // reference, no case yet and a contact method, the box has three rows: status, reference,
  // contact. Labels double as keys, so they must differ from each other.
  const rows = [
    { label: COPY.status, value: texts.statusLabel, color: palette.color },
    ...(texts.reference ? [{ label: referenceLabel, value: texts.reference }] : []),
    ...(status.hasCase && status.caseId ? [{ label: COPY.caseId, value: status.caseId }] : []),
    ...(contactMethod ? [{ label: COPY.contact, value: contactMethod }] : []),
  ];
  // A retry offered by the status goes first, and the remedy is used only when there is none. The
  // remedy needs the id of a draft, so with neither a retry nor a draft a press does nothing.
  // syncNow is handed along for the remedy to use.
  const act = () => {
    if (status.retry) status.retry();
    else if (draft) applyRemedy(remedy, draft.id, syncNow);
  };

  // The title is a polite live region because it can change while the person is reading, and
  // Android then announces it without cutting off other speech. Empty texts are filtered out so
  // they leave no gap. While a sync is running the action button is disabled, which keeps a second
  // press from starting the same work again. Viewing the case is the primary button only when
  // there is no action; otherwise it steps back to an outline.
  return (
    <Screen edges={['bottom', 'left', 'right']}>
      <ScrollPage contentContainerStyle={styles.page}>
        <View style={styles.picture}>
          <SafetyIllustration kind="evidence" size={88} responsive />
          <View style={[styles.badge, { backgroundColor: palette.color, borderColor: colors.background }]}>
            <Icon name={icon} size={26} color={palette.foreground} />
          </View>
        </View>
        <AppText
          accessibilityRole="header"
          accessibilityLiveRegion="polite"
          type="headlineSmall"
          style={styles.centred}
        >
          {texts.title}
        </AppText>
        {[texts.subtitle, texts.referenceHint, texts.callbackNote].filter(hasWords).map((text) => (
          <AppText key={text} type="bodyMedium" tone="textSecondary" style={styles.centred}>
            {text}
          </AppText>
        ))}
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
      </ScrollPage>
      {/* In a place of their own: the page above changes by itself when the report has arrived. */}
      <View style={[styles.actions, { borderTopColor: colors.divider }]}>
        {status.action && (
          <Button title={status.action} size="lg" fullWidth disabled={syncStatus === 'syncing'} onPress={act} />
        )}
        {status.caseId && (
          <Button
            title={COPY.viewCase}
            variant={status.action ? 'outline' : 'primary'}
            size="lg"
            fullWidth
            onPress={() => navigation.navigate('CaseDetail', { caseId: status.caseId ?? caseId })}
          />
        )}
        <Button
          title={COPY.done}
          variant="ghost"
          fullWidth
          onPress={() => navigation.popTo('MainTabs', { screen: 'Home' })}
        />
      </View>
    </Screen>
  );
}

/**
 * Growing to the full height centres a short page, while a longer one scrolls. The badge is placed
 * absolutely, so it lies over the picture's lower right corner and takes no room in the layout;
 * its radius of 24 is half of 48, which makes it round.
 */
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
