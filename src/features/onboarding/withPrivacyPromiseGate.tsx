/*
 * Renders a screen only once the current privacy notice is accepted, and otherwise sends the
 * person to the promise with the intent that leads onward. The intent is worked out on each
 * render, so both the empty output and the redirect follow from one value.
 */
import { useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { type ComponentType, useEffect } from 'react';
import type { RootStackParamList } from '~/navigation/routes';
import { useOnboarding } from './OnboardingProvider';
import { privacyPromiseRedirectFor } from './privacyPromise';

/** The screen, or the privacy promise in its place until that is accepted. */
export function withPrivacyPromiseGate<Props extends object>(
  screenName: keyof RootStackParamList,
  Screen: ComponentType<Props>,
): ComponentType<Props> {
  function PrivacyPromiseGate(props: Props) {
    const { params } = useRoute();
    const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
    const { privacyNotice } = useOnboarding();
    const intent = privacyPromiseRedirectFor(screenName, params, privacyNotice);
    useEffect(() => {
      // Replacing keeps the gated screen out of the history, so going back doesn't meet the gate
      // again.
      if (intent) navigation.replace('PrivacyPromise', { intent });
    }, [intent, navigation]);
    return intent ? null : <Screen {...props} />;
  }
  PrivacyPromiseGate.displayName = `PrivacyPromiseGate(${screenName})`;
  return PrivacyPromiseGate;
}
