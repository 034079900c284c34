// What the app promises before it is used, shown once. Accepting it leads to where the person was going.
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { StyleSheet, View } from 'react-native';
import { useAuth } from '~/features/session/AuthProvider';
import { useGuestStart } from '~/features/session/useGuestStart';
import { LEGAL_LINKS } from '~/i18n/buildFacts';
import { SETUP_COPY } from '~/i18n/setupCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { links } from '~/phone/links';
import { Button, useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { Screen } from '~/ui/screens/Screen';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { useOnboarding } from './OnboardingProvider';
import { acceptPrivacyNoticeThenContinue, privacyPromiseNextStep } from './privacyPromise';

const { title, lines, policyLink, policyOpenFailed, accept } = SETUP_COPY.privacy;

export function PrivacyPromiseScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { params } = useRoute<RouteProp<RootStackParamList, 'PrivacyPromise'>>();
  const { session, isLocalGuest } = useAuth();
  const { isComplete, recordPrivacyNotice } = useOnboarding();
  const { startGuest, isGuestStarting } = useGuestStart();
  const { colors } = useTheme();
  const { show } = useToast();
  const [isBusy, run] = useBusy();

  // A link that can't be opened ends in a toast; the promise stays on screen and can still be
  // accepted.
  async function openPolicy() {
    try {
      await links.open(LEGAL_LINKS.privacy);
    } catch {
      show({ title: policyOpenFailed, variant: 'warning' });
    }
  }

  function goOn(): void | Promise<void> {
    // A person who went back while the answer was saved has left; don't lead them on.
    if (!navigation.isFocused()) return;
    // Opened without params, the screen treats the person as a guest. A local guest has no session
    // but counts as having an account.
    const step = privacyPromiseNextStep({
      intent: params?.intent ?? 'guest',
      hasAccount: session !== null || isLocalGuest,
      phoneSetupComplete: isComplete,
    });
    switch (step.type) {
      case 'auth':
        // Replacing takes the promise off the stack, so going back from the next screen doesn't
        // show it again. The same holds for `Landing` and `PhoneSetup`.
        return navigation.replace('Auth', { action: step.action });
      case 'back':
        // The page that waited is still beneath this one, with its own params, so returning to it
        // is enough.
        return navigation.goBack();
      case 'landing':
        return navigation.replace('Landing');
      case 'phone-setup':
        return navigation.replace('PhoneSetup');
      case 'home':
        // Leaves `MainTabs` as the only route, so there is nothing from the first run to go back
        // to.
        return navigation.reset({ index: 0, routes: [{ name: 'MainTabs' }] });
      case 'start-guest':
        // The promise is handed back so that the caller can wait for the guest to be started. The
        // button also watches `isGuestStarting`, which shows the same work.
        return startGuest();
    }
  }

  // The footer button stays in its loading state while either the answer is being saved or a guest
  // is being started. `goOn` is passed on as the continuation and decides the route only when it
  // is called.
  return (
    <Screen
      scrollable
      footer={
        <Button
          title={accept}
          size="lg"
          fullWidth
          loading={isBusy || isGuestStarting}
          onPress={() =>
            void run(() => acceptPrivacyNoticeThenContinue({ recordPrivacyNotice, continueToServer: goOn }))
          }
        />
      }
    >
      <View style={styles.page}>
        <View style={styles.texts}>
          <AppText accessibilityRole="header" type="displaySmall">
            {title}
          </AppText>
          {lines.map((line) => (
            <View key={line} style={styles.line}>
              <View style={[styles.check, { backgroundColor: colors.primaryMuted }]}>
                <Icon name="checkmark" size={18} color={colors.primary} />
              </View>
              <AppText type="bodyMedium" style={styles.text}>
                {line}
              </AppText>
            </View>
          ))}
          <Button title={policyLink} variant="link" onPress={() => void openPolicy()} />
        </View>
      </View>
    </Screen>
  );
}

/**
 * On wide screens the column stops at 560 and is centred. `flexGrow` lets short texts sit in the
 * middle of the page, while long ones grow past it and scroll.
 */
const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    width: '100%',
    maxWidth: 560,
    alignSelf: 'center',
    gap: spacing.md,
    padding: spacing.lg,
    paddingBottom: spacing.sm,
  },
  texts: { flexGrow: 1, justifyContent: 'center', gap: spacing.md },
  line: { flexDirection: 'row', gap: spacing.sm },
  check: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1 },
});
