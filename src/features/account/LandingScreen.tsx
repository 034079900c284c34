// The first screen of somebody who has neither an account nor a start without one: three ways in, and help at once.
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { Image, StyleSheet, View } from 'react-native';
import { useOnboarding } from '~/features/onboarding/OnboardingProvider';
import { landingNeedsPrivacyPromise } from '~/features/onboarding/privacyPromise';
import { useAuth } from '~/features/session/AuthProvider';
import { useGuestStart } from '~/features/session/useGuestStart';
import { LANDING_COPY } from '~/i18n/accountCopy';
import { PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import type { RootStackParamList } from '~/navigation/routes';
import { appearance } from '~/phone/appearance';
import { Button } from '~/ui';
import { Screen } from '~/ui/screens/Screen';
import { useInsets } from '~/ui/screens/useInsets';
import { useKeepsOnlyMainButton, useScrollsWhole } from '~/ui/screens/useScrollsWhole';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { layout, radii, spacing } from '~/ui/theme/tokens';
import { HelpNumbers } from './HelpNumbers';
import { useCall } from './useCall';

/**
 * The bundler finds these pictures while building, so each path must be a literal string and can't
 * be put together from the colour scheme.
 */
const day = require('../../../assets/landing-day.webp');
const night = require('../../../assets/landing-night.webp');

/** How much room the brand bar and all below the picture take, up to the first help number. */
const WITH_NUMBER = 540;
/** The same up to the start without an account, and a call in the foot. */
const WITH_START = 350;
/** In a narrow window the buttons don't fit beside each other, so all below them stands lower. */
const NARROW_BELOW = 350;
/**
 * Taken off after the division by the font scale, so it counts in units of normal type, as the two
 * limits above do.
 */
const LOWER_WHEN_NARROW = 60;

/**
 * Lays out the first screen by the room the window leaves. The height of the picture comes first,
 * then the room below it, and from that follows whether a call, or a call and the start without an
 * account, move into the foot, where they are seen without scrolling. All three ways in go through
 * enter.
 */
export function LandingScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { isLoading } = useAuth();
  const { privacyNotice } = useOnboarding();
  const { startGuest, isGuestStarting } = useGuestStart();
  const { colors, colorScheme } = useTheme();
  const { width, height, fontScale } = appearance.useWindow();
  const insets = useInsets();
  const call = useCall();
  // Held sideways, a phone has no room for a foot, nor for a picture.
  const isLow = useScrollsWhole() !== useKeepsOnlyMainButton();
  // With a window of 360 by 640 and insets of 40 together, 600 remain. In normal type the picture
  // could take 240 of them, but the width limits it to about 196. At a font scale of 1.5 the share
  // shrinks to about 107, which is below that limit and so counts.
  const clearHeight = height - insets.top - insets.bottom;
  // In large type the texts below it take more lines, and taller ones.
  const heroHeight = Math.min((width * 6) / 11, Math.max(100, (clearHeight * 0.4) / fontScale ** 2));
  // Dividing by the font scale turns the room into units of normal type, in which the limits are
  // given. In the example above about 404 remain in normal type, so only the call goes into the
  // foot; at a scale of 1.5 about 329 remain, and the start goes there too.
  const room = (clearHeight - heroHeight) / fontScale - (width < NARROW_BELOW ? LOWER_WHEN_NARROW : 0);
  const hasCallInFoot = !isLow && room < WITH_NUMBER;
  // WITH_START must stay below WITH_NUMBER. The foot exists only if the call is in it, so a start
  // meant for the foot without a call there would be shown nowhere.
  const hasStartInFoot = !isLow && room < WITH_START;
  const needsPromise = landingNeedsPrivacyPromise(privacyNotice);

  // The promise comes before every way in, the start without an account included. The intent goes
  // along as a parameter, so the next screen knows what was wanted.
  function enter(intent: 'guest' | 'sign-in' | 'sign-up') {
    if (needsPromise) navigation.navigate('PrivacyPromise', { intent });
    else if (intent === 'guest') void startGuest();
    else navigation.navigate('Auth', { action: intent });
  }

  // Made once and placed either in the foot or in the sheet, never in both. It is smaller in the
  // foot, which takes its height from what scrolls.
  const wayIn = (
    <Button
      title={LANDING_COPY.continueWithoutAccount}
      size={hasStartInFoot ? 'md' : 'lg'}
      fullWidth
      loading={isGuestStarting}
      disabled={isLoading}
      onPress={() => enter('guest')}
    />
  );
  // Without the picture the sheet must also lose overHero, or its negative margin would pull it up
  // over what stands above. The picture tells nothing that the texts don't, so screen readers skip
  // it.
  return (
    <Screen
      scrollable
      brandHeader
      footer={
        hasCallInFoot && (
          <View style={styles.ways}>
            <Button
              title={LANDING_COPY.call(PRIMARY_KENYA_GBV_CONTACT.displayPhone)}
              variant="outline"
              fullWidth
              onPress={() => void call(PRIMARY_KENYA_GBV_CONTACT)}
            />
            {hasStartInFoot && wayIn}
          </View>
        )
      }
    >
      {!isLow && (
        <Image
          source={colorScheme === 'dark' ? night : day}
          resizeMode="cover"
          aria-hidden
          importantForAccessibility="no-hide-descendants"
          style={[styles.hero, { height: heroHeight }]}
        />
      )}
      <View style={[styles.sheet, !isLow && styles.overHero, { backgroundColor: colors.background }]}>
        <View style={styles.texts}>
          <AppText type="overline" tone="primary" style={styles.capitals}>
            {LANDING_COPY.eyebrow}
          </AppText>
          <AppText accessibilityRole="header" type="displaySmall">
            {LANDING_COPY.title}
          </AppText>
          <AppText type="bodyMedium" tone="textSecondary">
            {LANDING_COPY.body}
          </AppText>
        </View>
        <View style={styles.ways}>
          {!hasStartInFoot && wayIn}
          <View style={styles.beside}>
            <Button
              title={LANDING_COPY.signIn}
              variant="secondary"
              style={styles.half}
              onPress={() => enter('sign-in')}
            />
            <Button
              title={LANDING_COPY.createAccount}
              variant="outline"
              style={styles.half}
              onPress={() => enter('sign-up')}
            />
          </View>
        </View>
        <View style={styles.texts}>
          <AppText accessibilityRole="header" type="titleMedium">
            {LANDING_COPY.helpTitle}
          </AppText>
          <AppText type="bodySmall" tone="textSecondary">
            {LANDING_COPY.helpNote}
          </AppText>
        </View>
        <HelpNumbers />
      </View>
    </Screen>
  );
}

/**
 * overHero pulls the sheet up by exactly its corner radius, so the picture shows behind the
 * rounded corners. Two halves need 280 and the gap between them; with less they wrap, and each
 * grows to the full width of its line.
 */
const styles = StyleSheet.create({
  hero: { width: '100%' },
  sheet: {
    flexGrow: 1,
    width: '100%',
    maxWidth: 600,
    alignSelf: 'center',
    paddingHorizontal: layout.screenGutter,
    paddingVertical: spacing.lg,
    gap: spacing.lg,
  },
  overHero: { marginTop: -radii.sheet, borderTopLeftRadius: radii.sheet, borderTopRightRadius: radii.sheet },
  texts: { gap: spacing.xxs },
  capitals: { textTransform: 'uppercase' },
  ways: { gap: spacing.sm },
  beside: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  half: { flexGrow: 1, minWidth: 140 },
});
