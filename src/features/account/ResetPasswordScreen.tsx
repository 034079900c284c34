/*
 * Lets the person choose a new password with the held reset link, then gives way to a screen that
 * tells the outcome. `reset` passes the typed values to `runResetPassword`, which checks them,
 * asks the person and only then uses the link. Its answer lands in `result`, and that alone
 * decides what is rendered: the form for no result, an error or a cancelled question, otherwise an
 * outcome. The button and the fields start the same `reset` through `run`.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { useOnline } from '~/core/onlineStatus';
import { useOnboarding } from '~/features/onboarding/OnboardingProvider';
import { hasAcceptedPrivacyNotice } from '~/features/onboarding/privacyPromise';
import { useAuth } from '~/features/session/AuthProvider';
import { authClient, valueOrThrow } from '~/features/session/authClient';
import { onAuthLinkHeld } from '~/features/session/authLinks';
import { newPasswordHint } from '~/features/session/passwordPolicy';
import { ACCOUNT_COPY, AUTH_ERROR_COPY, LOST_ANSWER_COPY, PASSWORD_EYE } from '~/i18n/accountCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button, Input } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { useSecretEye } from '~/ui/fields/useSecretEye';
import { AccountFormScreen } from './AccountFormScreen';
import { type AuthLinkFlowResult, runResetPassword } from './authLinkFlows';
import { closeWaitingForms } from './closeWaitingForms';
import { FormMessage } from './FormMessage';
import { InvalidLinkScreen } from './InvalidLinkScreen';
import { noteUsedLink } from './mailedAddress';
import { SignInNextScreen } from './SignInNextScreen';
import { useFieldOrder } from './useFieldOrder';

/**
 * The link's token never enters this component's state. It is only passed through the callback
 * given to the flow.
 */
export function ResetPasswordScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { privacyNotice } = useOnboarding();
  const { session } = useAuth();
  const { isOnline } = useOnline();
  const [password, setPassword] = useState('');
  const [confirmPassword, setConfirmPassword] = useState('');
  const [result, setResult] = useState<AuthLinkFlowResult | null>(null);
  // Only an error has a text. After a cancelled question this is null, so the form stands there
  // without a message. `reset` also reads it to learn how the last try ended.
  const failure = result?.state === 'error' ? result.message : null;
  const [isRunning, run] = useBusy();
  const secret = useSecretEye(PASSWORD_EYE);
  const order = useFieldOrder(['password', 'confirm']);

  // Another link that comes while the screen tells how the last one ended brings the form back.
  useEffect(() => onAuthLinkHeld(() => setResult(null)), []);

  async function reset() {
    // This comes before the flow, so the held link is neither checked nor used up while the person
    // is sent to the promise.
    if (!hasAcceptedPrivacyNotice(privacyNotice)) {
      return navigation.navigate('PrivacyPromise', { intent: 'link' });
    }
    const next = await runResetPassword({
      password,
      confirmPassword,
      ask: (question) => confirmCenter.request(question),
      // The flow expects a rejected promise when the server refuses, but the client returns its
      // error as a value, so it has to be thrown here.
      reset: async (token, next) => valueOrThrow(await authClient.resetPassword(token, next)),
      // An earlier try may have left the phone.
      hadSignal: isOnline || failure === AUTH_ERROR_COPY.offlineChange,
    });
    setResult(next);
    // After an error or a cancelled question the typed passwords stay, so that another try needs
    // no retyping. A result that is only probable counts as a used link too.
    if (next.state !== 'done' && next.state !== 'maybe-done') return;
    noteUsedLink();
    // With a session the waiting sign-in forms go away entirely; without one they are replaced by
    // fresh ones.
    closeWaitingForms(navigation, session !== null);
    // Another link brings the form back, perhaps for somebody else.
    setPassword('');
    setConfirmPassword('');
  }
  const field = order.endingWith(() => void run(reset));

  if (result?.state === 'done') {
    return <SignInNextScreen title={ACCOUNT_COPY.resetDoneTitle} text={ACCOUNT_COPY.resetDoneBody} />;
  }
  // Comes up when an earlier answer got lost and the server then refuses the link: the first try
  // has probably changed the password, so the text promises less.
  if (result?.state === 'maybe-done') {
    return <SignInNextScreen title={LOST_ANSWER_COPY.reset.title} text={LOST_ANSWER_COPY.reset.body} />;
  }
  // `noLink` is true when no reset link was held, even if one of another kind was; it is false
  // when the held link turned out to be useless.
  if (result?.state === 'link-invalid') return <InvalidLinkScreen reason={result.noLink ? 'none' : 'old'} />;
  if (result?.state === 'no-account') return <InvalidLinkScreen reason="noAccount" />;

  return (
    <AccountFormScreen title={ACCOUNT_COPY.resetTitle} text={ACCOUNT_COPY.resetBody}>
      <Input
        {...field('password')}
        label={ACCOUNT_COPY.newPassword}
        value={password}
        onChangeText={setPassword}
        helperText={newPasswordHint(password, null).message}
        {...secret}
        autoComplete="new-password"
      />
      <Input
        {...field('confirm')}
        label={ACCOUNT_COPY.confirmNewPassword}
        value={confirmPassword}
        onChangeText={setConfirmPassword}
        secureTextEntry={secret.secureTextEntry}
        autoComplete="new-password"
      />
      <Button title={ACCOUNT_COPY.resetSubmit} fullWidth loading={isRunning} onPress={() => void run(reset)} />
      <FormMessage isError>{failure}</FormMessage>
    </AccountFormScreen>
  );
}
