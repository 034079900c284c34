import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useOnboarding } from '~/features/onboarding/OnboardingProvider';
import { SHELL_COPY } from '~/i18n/shellCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { IconButton } from '~/ui';

/** For whoever came to sign in from inside the app: the form has no header of the navigator's. A link opens it with nothing below. */
export function WayBack() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { isComplete } = useOnboarding();
  if (navigation.canGoBack()) {
    return <IconButton icon="arrow-back" accessibilityLabel={SHELL_COPY.back} onPress={navigation.goBack} />;
  }
  const goHome = () => navigation.reset({ index: 0, routes: [{ name: 'MainTabs' }] });
  return isComplete && <IconButton icon="home-outline" accessibilityLabel={SHELL_COPY.toHome} onPress={goHome} />;
}
