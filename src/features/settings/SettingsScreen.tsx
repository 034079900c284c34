// Who is using the app, and the way to everything they can set.
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { StyleSheet } from 'react-native';
import { confirmCenter } from '../../core/dialogs/confirmCenter';
import { confirm } from '../../core/dialogs/dialogs';
import { encryptedKeyValueStore } from '../../core/storage/encryptedKeyValueStore';
import { NAVIGATION_STATE_KEY } from '../../core/storage/storageKeys';
import { SIGN_OUT_QUESTION } from '../../i18n/accountCopy';
import { useLanguage } from '../../i18n/LanguageProvider';
import { getSettingsCopy } from '../../i18n/languageCopy';
import { ACCOUNT_COPY, SETUP_COPY } from '../../i18n/productCopy';
import type { RootStackParamList } from '../../navigation/routes';
import { ListRow, Section, SettingsTemplate, useToast } from '../../ui';
import { useBusy } from '../../ui/actions/useBusy';
import { AppearanceControl } from '../../ui/panels/AppearanceControl';
import type { ListRowProps } from '../../ui/rows/ListRow';
import { Icon, type IconName } from '../../ui/text/Icon';
import { useTheme } from '../../ui/theme/ThemeProvider';
import { spacing } from '../../ui/theme/tokens';
import { draftStorage } from '../drafts/draftStorage';
import { useAuth } from '../session/AuthProvider';
import { runSignOutEverywhere } from '../session/accountFlows';
import { isAnonymousAccountUser } from '../session/sessionChange';

export function SettingsScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { user, signOut, signOutEverywhere } = useAuth();
  const { languageCode } = useLanguage();
  const { show } = useToast();
  const [isLeaving, run] = useBusy();
  const copy = getSettingsCopy(languageCode);
  const email = isAnonymousAccountUser(user) ? undefined : user?.email;

  async function leave() {
    if ((await hasReports()) && !(await confirm({ ...SIGN_OUT_QUESTION, dismissible: true, destructive: true })))
      return;
    try {
      await encryptedKeyValueStore.removeItem(NAVIGATION_STATE_KEY);
      await signOut();
      show({ title: copy.signedOut, variant: 'info' });
    } catch {
      show({ title: copy.signOutFailed, variant: 'error' });
    }
  }

  async function leaveEverywhere() {
    const ask = confirmCenter.request.bind(confirmCenter);
    const result = await runSignOutEverywhere({ ask, signOutEverywhere });
    if (result.state === 'error') show({ title: result.message, variant: 'error' });
    if (result.state === 'signed-out') show({ title: ACCOUNT_COPY.signOutEverywhereDone, variant: 'info' });
  }

  return (
    <SettingsTemplate contentStyle={styles.column}>
      <Section title={copy.profileAccount} contentStyle={styles.rows}>
        <Row
          title={copy.account}
          description={email || copy.noAccountSession}
          icon="person-circle-outline"
          onPress={email ? () => navigation.navigate('Account') : undefined}
        />
        <Row title={copy.signOut} icon="log-out-outline" disabled={isLeaving} onPress={() => void run(leave)} />
        {email && (
          <Row
            title={ACCOUNT_COPY.signOutEverywhere}
            description={ACCOUNT_COPY.signOutEverywhereMeta}
            icon="phone-portrait-outline"
            disabled={isLeaving}
            onPress={() => void run(leaveEverywhere)}
          />
        )}
      </Section>
      <Section title={copy.preferences} contentStyle={styles.rows}>
        <AppearanceControl />
        <Row title={copy.safetySettings} icon="shield-outline" onPress={() => navigation.navigate('SafetySettings')} />
        <Row
          title={SETUP_COPY.phone.changePhoneSetup}
          icon="phone-portrait-outline"
          onPress={() => navigation.navigate('PhoneSetup')}
        />
      </Section>
    </SettingsTemplate>
  );
}

function Row({
  icon,
  ...row
}: Pick<ListRowProps, 'title' | 'description' | 'disabled' | 'onPress'> & { icon: IconName }) {
  const { colors } = useTheme();
  const label = row.description ? `${row.title}. ${row.description}` : row.title;
  return (
    <ListRow {...row} accessibilityLabel={label} leading={<Icon name={icon} size={20} color={colors.primary} />} />
  );
}

/** When nobody can tell, there may be some. */
async function hasReports(): Promise<boolean> {
  try {
    return await draftStorage.hasDrafts();
  } catch {
    return true;
  }
}

const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 600, alignSelf: 'center', gap: spacing.lg },
  rows: { gap: spacing.xs },
});
