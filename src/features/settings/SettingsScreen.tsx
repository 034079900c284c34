/*
 * Builds the settings list as data: each render fills arrays of rows from hooks for session,
 * language and running actions, and SettingsSection draws an array as one card. The onPress of a
 * row either navigates or starts an action from a hook, whose flags come back as disabled, busy or
 * meta on a later render. The card on top names the person and shows the catalog status. Rows for
 * a named account, for measurement and for the pilot join only when their conditions hold.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useOnline } from '~/core/onlineStatus';
import { runStorageCheckWithPrompt } from '~/core/storage/storageHealth';
import { isAiPilotDiagnosticsEnabled } from '~/features/localAi/pilot/pilotDiagnostics';
import { isMeasurementEnabled } from '~/features/measurement/measurement';
import { useAuth } from '~/features/session/AuthProvider';
import { isAnonymousAccountUser } from '~/features/session/sessionChange';
import { ACCOUNT_COPY } from '~/i18n/accountCopy';
import { useLanguage } from '~/i18n/LanguageProvider';
import { getLocalAiPilotCopy } from '~/i18n/localAiCopy';
import { getModeratedTestCopy } from '~/i18n/measurementCopy';
import { getSettingsCopy } from '~/i18n/settingsCopy';
import { SETUP_COPY } from '~/i18n/setupCopy';
import { storageCheckCopy } from '~/i18n/storageCheckCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Card, SettingsTemplate, useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { AppearanceControl } from '~/ui/panels/AppearanceControl';
import { AppText } from '~/ui/text/AppText';
import { breakAddress } from '~/ui/text/breakAddress';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, typography } from '~/ui/theme/tokens';
import { type SettingsRow, SettingsSection } from './SettingsSection';
import { useAssistantRows } from './useAssistantRows';
import { useCatalogRefresh } from './useCatalogRefresh';
import { usePilotDiagnosticsActions } from './usePilotDiagnosticsActions';
import { useSignOut } from './useSignOut';

/** Those that open without parameters. */
type PlainScreen = {
  /**
   * A route whose parameters may be undefined maps to its own name, any other to never. Indexing
   * with keyof then makes a union of the results, in which never disappears: { Plain: undefined;
   * Detail: { id: string } } gives 'Plain'.
   */
  [Name in keyof RootStackParamList]: undefined extends RootStackParamList[Name] ? Name : never;
}[keyof RootStackParamList];

/**
 * Read once when the module loads and without a language code, so these texts don't follow a
 * change of language.
 */
const PILOT_COPY = getLocalAiPilotCopy().export;

export function SettingsScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { session, user } = useAuth();
  const { languageCode } = useLanguage();
  const catalogs = useCatalogRefresh();
  const pilot = usePilotDiagnosticsActions();
  const { isLeaving, handleSignOut, handleSignOutEverywhere } = useSignOut();
  const storageCheck = useStorageCheck();
  const assistant = useAssistantRows();
  // The function itself is passed, so React calls it for the first render only. The measurement
  // rows, like the pilot rows below, can't come or go while the screen stays mounted.
  const [isMeasuring] = useState(isMeasurementEnabled);
  const [isPilot] = useState(isAiPilotDiagnosticsEnabled);
  const copy = getSettingsCopy(languageCode);
  const testCopy = getModeratedTestCopy(languageCode);
  // The metadata may hold a value of another type, so anything but a string becomes ''. The
  // summary then falls back to the part of the email before the "@", and without an email to
  // copy.noAccountRider.
  const fullName = typeof user?.user_metadata?.full_name === 'string' ? user.user_metadata.full_name : '';
  // All three must hold: a session, a user who isn't anonymous and an email that isn't empty.
  // Otherwise the account row offers signing in, and the row for all devices is left out.
  const hasNamedAccount = session !== null && !isAnonymousAccountUser(user) && Boolean(user?.email);
  // Returns a handler and doesn't navigate yet, so go('Account') can stand directly as an onPress.
  // PlainScreen makes the compiler refuse a route that needs parameters; such a route needs a call
  // of its own, as 'Auth' has.
  const go = (screen: PlainScreen) => () => navigation.navigate(screen);

  // "Sign out" stands here without a named account too, because a guest can also have reports and
  // chats to remove.
  const accountRows: SettingsRow[] = [
    {
      title: copy.account,
      meta: hasNamedAccount ? user?.email : copy.signInOrCreate,
      icon: 'person-circle-outline',
      onPress: hasNamedAccount ? go('Account') : () => navigation.navigate('Auth', { action: 'sign-in' }),
    },
    { title: copy.signOut, icon: 'log-out-outline', disabled: isLeaving, onPress: () => void handleSignOut() },
  ];
  // Both sign-out rows share isLeaving, so neither can start while the other runs.
  if (hasNamedAccount) {
    accountRows.push({
      title: ACCOUNT_COPY.signOutEverywhere,
      meta: ACCOUNT_COPY.signOutEverywhereMeta,
      icon: 'phone-portrait-outline',
      disabled: isLeaving,
      onPress: () => void handleSignOutEverywhere(),
    });
  }

  const preferenceRows: SettingsRow[] = [
    { title: copy.safetySettings, icon: 'shield-outline', onPress: go('SafetySettings') },
    { title: SETUP_COPY.phone.changePhoneSetup, icon: 'phone-portrait-outline', onPress: go('PhoneSetup') },
    { title: copy.privacyData, icon: 'lock-closed-outline', onPress: go('PrivacyData') },
    {
      title: copy.refreshSupportCatalogs,
      busyTitle: copy.refreshingCatalogs,
      meta: copy.catalogMeta,
      icon: 'refresh-outline',
      disabled: catalogs.isRefreshing,
      busy: catalogs.isRefreshing,
      // catalogs.isRefreshing sets busy and disabled together: the row shows busyTitle and takes
      // no press until the refresh has ended.
      onPress: () => void catalogs.handleUpdateCatalogs(),
    },
    {
      title: copy.languageAccessibility,
      meta: copy.languageMeta,
      icon: 'globe-outline',
      onPress: go('LanguageAccessibility'),
    },
  ];
  // Optional rows are pushed at the end, so the rows above keep their places whether or not these
  // show.
  if (isMeasuring) {
    preferenceRows.push({
      title: testCopy.settingsTitle,
      meta: testCopy.settingsMeta,
      icon: 'clipboard-outline',
      onPress: go('TestMeasurementConsent'),
    });
  }
  if (isPilot) {
    preferenceRows.push(
      {
        title: PILOT_COPY.settingsTitle,
        meta: PILOT_COPY.settingsMeta,
        icon: 'analytics-outline',
        onPress: () => void pilot.handleExportAiPilotDiagnostics(),
      },
      {
        title: PILOT_COPY.deleteTitle,
        meta: PILOT_COPY.deleteMeta,
        icon: 'trash-outline',
        onPress: () => void pilot.handleDeleteAiPilotDiagnostics(),
      },
    );
  }

  // The last entry is a complete row from useStorageCheck, with its own state behind it.
  const informationRows: SettingsRow[] = [
    { title: copy.tipsRights, icon: 'bulb-outline', onPress: go('TipsRights') },
    { title: copy.aboutLegal, icon: 'information-circle-outline', onPress: go('AboutLegal') },
    storageCheck,
  ];

  // The name uses || and not ??, because an empty full name or email must fall through to the next
  // choice as well. The assistant hook delivers both label and rows; if it has no rows,
  // SettingsSection draws nothing, so no condition is needed here.
  return (
    <SettingsTemplate scrollContentStyle={styles.column}>
      <Summary
        name={fullName || breakAddress(user?.email ?? '').split('@')[0] || copy.noAccountRider}
        email={user?.email || copy.noAccountSession}
        eyebrow={copy.settingsEyebrow}
        statusLine={catalogs.statusLine}
      />
      <AppearanceControl />
      <SettingsSection label={copy.profileAccount} rows={accountRows} />
      <SettingsSection label={copy.preferences} rows={preferenceRows} />
      <SettingsSection {...assistant} />
      <SettingsSection label={copy.supportInfo} rows={informationRows} />
    </SettingsTemplate>
  );
}

/**
 * Returns a row instead of drawing one, so the check can sit among the plain rows. The state
 * belongs to the component that calls this hook and is gone once that unmounts.
 */
function useStorageCheck(): SettingsRow {
  const { languageCode } = useLanguage();
  const { show } = useToast();
  const [isRunning, run] = useBusy();
  // Null until a check has delivered its code. The meta line goes from copy.rowMeta to
  // copy.running during a check, then to the code; a later check shows copy.running again before
  // the new code.
  const [lastCode, setLastCode] = useState<string | null>(null);
  const copy = storageCheckCopy[languageCode];
  // The code is set only after the awaited check resolves. If it rejects, setLastCode isn't
  // reached and the previous code stays. The callback passed along shows the toast with
  // copy.copied.
  const handleStorageCheck = () =>
    run(async () =>
      setLastCode(
        await runStorageCheckWithPrompt(languageCode, () => show({ title: copy.copied, variant: 'success' })),
      ),
    );
  return {
    title: copy.rowTitle,
    meta: isRunning ? copy.running : (lastCode ?? copy.rowMeta),
    icon: 'pulse-outline',
    disabled: isRunning,
    onPress: () => void handleStorageCheck(),
  };
}

type SummaryProps = { name: string; email: string; eyebrow: string; statusLine: string };

/**
 * Without room, both the portrait and the cloud disappear and the texts get the full width. The
 * status line stands in words beside the cloud, but whether the phone is online shows in the
 * picture alone. The email goes through breakAddress here, so callers pass it as it is.
 */
function Summary({ name, email, eyebrow, statusLine }: SummaryProps) {
  const { colors } = useTheme();
  const { isOnline } = useOnline();
  const hasRoom = useRoomForPictures();
  const cloud = isOnline ? 'cloud-done-outline' : 'cloud-offline-outline';
  return (
    <Card surfaceStyle={styles.summary}>
      <View style={styles.line}>
        {hasRoom && <Icon name="person-circle-outline" size={40} color={colors.primary} />}
        <View style={styles.fill}>
          <AppText tone="primary" style={styles.eyebrow}>
            {eyebrow}
          </AppText>
          <AppText accessibilityRole="header" type="titleLarge">
            {name}
          </AppText>
          <AppText type="bodyS" tone="textSecondary">
            {breakAddress(email)}
          </AppText>
        </View>
      </View>
      <View style={styles.line}>
        {hasRoom && (
          <View style={styles.cloud}>
            <Icon name={cloud} size={18} color={colors.textSecondary} />
          </View>
        )}
        <AppText type="bodyS" tone="textSecondary" style={styles.fill}>
          {statusLine}
        </AppText>
      </View>
    </Card>
  );
}

/**
 * The column fills a phone and stops at 600 on wider screens, where alignSelf centres it. fill
 * lets the texts take the room beside a picture and wrap within it.
 */
const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 600, alignSelf: 'center', gap: spacing.lg },
  summary: { gap: spacing.sm, padding: spacing.sm },
  line: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  // As wide as the picture above.
  cloud: { width: 40, alignItems: 'center' },
  fill: { flex: 1 },
  eyebrow: { ...typography.overline, textTransform: 'uppercase' },
});
