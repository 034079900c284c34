// Signing in, creating an account, or starting without one.
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { useOnline } from '~/core/onlineStatus';
import { AppLogo } from '~/features/safety/AppLogo';
import { LeaveButton } from '~/features/safety/LeaveButton';
import { useAuth } from '~/features/session/AuthProvider';
import {
  accountErrorMessage,
  createResendLimiter,
  isEmailUnconfirmedError,
  signUpOutcome,
} from '~/features/session/accountFlows';
import { getAuthErrorMessage, isAuthNetworkError } from '~/features/session/authErrors';
import { ACCOUNT_COPY, AUTH_COPY, LOST_ANSWER_COPY, SIGN_UP_UNCLEAR } from '~/i18n/accountCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button, ShellScreen, useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { BrandBar } from '~/ui/brand/BrandBar';
import { SafetyIllustration } from '~/ui/brand/SafetyIllustration';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { Alert, AlertTitle } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { AuthFields } from './AuthFields';
import { type AuthForm, findAuthFormErrors, toAddress } from './authForm';
import { FormMessage } from './FormMessage';
import { HelpNumbersLink } from './HelpNumbersLink';
import { addressToSignIn, forgetMailedAddress, noteMailedAddress } from './mailedAddress';
import { NoAccountStart } from './NoAccountStart';
import { ResendVerification } from './ResendVerification';
import { useAuthPage } from './useAuthPage';
import { useFieldOrder } from './useFieldOrder';
import { WayBack } from './WayBack';

/**
 * Holds the typed form, while useAuthPage holds the mode, the errors and the messages. A submit
 * checks the form, then signs in or up; every failure ends in explain, and success ends in welcome
 * or in the request to check the mail. The screen itself navigates only for people who came from
 * inside the app.
 */
export function AuthScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { params } = useRoute<RouteProp<RootStackParamList, 'Auth'>>();
  const { isLoading, isLocalGuest, session, signInWithPassword, signUpWithPassword } = useAuth();
  const { isOnline } = useOnline();
  const { colorScheme } = useTheme();
  const { show } = useToast();
  const { mode, errors, failure, awaitsEmail, ...page } = useAuthPage(params?.action);
  // The initialiser runs once, so the noted address fills the email field only at the start and
  // never overwrites what is typed later.
  const [form, setForm] = useState<AuthForm>(() => ({
    fullName: '',
    email: addressToSignIn(),
    password: '',
    confirmPassword: '',
  }));
  // Kept by the screen and not by the notice, so the waiting time for another link survives when
  // the notice disappears and comes back.
  const [limiter] = useState(() => createResendLimiter());
  const [isSubmitting, run] = useBusy();
  const isSignUp = mode === 'sign-up';
  // Lists just the fields that AuthFields shows in this mode, in the same order; a name without a
  // field on the screen would leave the focus with nowhere to go.
  const order = useFieldOrder<keyof AuthForm>(
    isSignUp ? ['fullName', 'email', 'password', 'confirmPassword'] : ['email', 'password'],
  );
  /** The person already uses the app and came here from inside it. */
  const isReturning = isLocalGuest || session !== null;
  // Also decides where a failure is shown: inside the no-account block when that is offered,
  // otherwise at the end of the screen, so it never appears twice.
  const offersNoAccount = !isSignUp && !isReturning;

  // Runs with the values of the render in which it was started. Clearing the failure here
  // therefore doesn't hide it from explain, which still reads the message that stood there when
  // the button was pressed.
  async function submit() {
    const wrong = findAuthFormErrors(mode, form);
    page.change({ failure: null, errors: wrong });
    // The focus goes to the first key of the error object, so the order in which
    // findAuthFormErrors adds its entries decides the field. An empty object gives undefined, and
    // the form is sent.
    const [first] = Object.keys(wrong) as (keyof AuthForm)[];
    if (first) return order.focus(first);
    Keyboard.dismiss();
    // Both are async, so anything thrown inside them, even before the request, arrives at explain
    // as a rejection.
    await (isSignUp ? signUp() : signIn()).catch(explain);
  }

  // Sorts a failure, and the order matters. An unconfirmed address at sign-in is no failure and
  // leads to the mail notice. A network error at sign-up is unclear if a request may have left the
  // phone. What remains is shown under the title of its mode.
  function explain(error: unknown) {
    if (!isSignUp && isEmailUnconfirmedError(error)) return awaitEmail();
    // Without a signal nothing has left the phone, unless an earlier try did.
    const mayExist = isOnline || failure === LOST_ANSWER_COPY.signUp;
    // Example: a sign-up online loses its answer and this text is shown; the next try offline has
    // isOnline false, but the failure still holds this text, so mayExist is true and the doubt is
    // repeated. A first try offline skips this line and gets the ordinary message.
    if (isSignUp && mayExist && isAuthNetworkError(error)) return page.change({ failure: LOST_ANSWER_COPY.signUp });
    if (isSignUp) page.fail(AUTH_COPY.signUpFailedTitle, accountErrorMessage(error, isOnline));
    else page.fail(AUTH_COPY.signInFailedTitle, getAuthErrorMessage(error));
  }

  async function signIn() {
    await signInWithPassword({ email: toAddress(form.email), password: form.password });
    welcome(AUTH_COPY.signedInTitle, AUTH_COPY.signedInMessage);
  }

  async function signUp() {
    // A name of nothing but spaces becomes undefined, so it is left out and not sent as an empty
    // string.
    const fullName = form.fullName.trim() || undefined;
    // Three outcomes follow: an account that is ready is welcomed, one that needs its mail
    // confirmed shows the notice, and anything else is told as unclear, without claiming either
    // success or failure.
    const result = await signUpWithPassword({ email: toAddress(form.email), password: form.password, fullName });
    if (!result.requiresEmailConfirmation) welcome(AUTH_COPY.accountReadyTitle, AUTH_COPY.accountReadyMessage);
    else if (signUpOutcome(result) === 'check-email') awaitEmail();
    else page.change({ failure: SIGN_UP_UNCLEAR });
  }

  // Reached from both modes. The address is noted in the same tidied form that was sent, and the
  // notice then picks its text by mode.
  function awaitEmail() {
    noteMailedAddress(toAddress(form.email));
    page.change({ awaitsEmail: true });
  }

  // The address is forgotten because nothing waits for a mail any more. Stepping back needs all
  // three conditions: the person came from inside the app, this screen is still in front, and
  // there is something behind it. isReturning is the value from before the request, so a session
  // that has just begun doesn't turn a newcomer into someone returning.
  function welcome(title: string, message: string) {
    forgetMailedAddress();
    show({ title, message, variant: 'success' });
    // The person may have gone back before the answer arrived.
    if (isReturning && navigation.isFocused() && navigation.canGoBack()) navigation.goBack();
  }

  return (
    <ShellScreen
      keyboardSafe
      showNetworkStatus={false}
      edges={['top', 'bottom', 'left', 'right']}
      header={
        <BrandBar>
          <View style={styles.bar}>
            <View style={styles.start}>
              {isReturning && <WayBack />}
              <AppLogo width={168} height={40} inverted={colorScheme === 'dark'} animated={false} />
            </View>
            <LeaveButton />
          </View>
        </BrandBar>
      }
      contentStyle={styles.column}
    >
      <View style={styles.picture}>
        <SafetyIllustration kind="privacy" size={80} responsive />
      </View>
      <HelpNumbersLink />
      <AppText accessibilityRole="header" type="headlineLarge">
        {isSignUp ? AUTH_COPY.signUpTitle : AUTH_COPY.signInTitle}
      </AppText>
      <AuthFields
        mode={mode}
        form={form}
        errors={errors}
        field={order.endingWith(() => void run(submit))}
        onChange={(name, text) => {
          // Builds on the latest state, so two fields filled in before the next render, as
          // autofill may do, don't overwrite each other.
          setForm((before) => ({ ...before, [name]: text }));
          // Only this field's error goes; faults in the other fields stay visible until they are
          // typed in too.
          page.clearError(name);
        }}
      />
      {!isSignUp && (
        <Button
          title={AUTH_COPY.forgotPassword}
          variant="link"
          onPress={() => {
            // Noted before navigating, so that the address is in place by the time the next screen
            // opens.
            noteMailedAddress(form.email);
            navigation.navigate('ForgotPassword');
          }}
        />
      )}
      <Button
        title={isSignUp ? AUTH_COPY.signUpSubmit : AUTH_COPY.signInSubmit}
        size="lg"
        fullWidth
        loading={isSubmitting}
        disabled={isLoading}
        onPress={() => void run(submit)}
      />
      {offersNoAccount && (
        <NoAccountStart
          disabled={isSubmitting || isLoading}
          failure={failure}
          onStart={() => page.change({ failure: null })}
          onSignInInstead={() => page.switchMode('sign-in')}
          onFailure={(message) => page.fail(AUTH_COPY.guestFailedTitle, message)}
        />
      )}
      <Button
        title={isSignUp ? AUTH_COPY.switchToSignIn : AUTH_COPY.switchToSignUp}
        variant="link"
        style={styles.switch}
        onPress={() => page.switchMode(isSignUp ? 'sign-in' : 'sign-up')}
      />
      {/* At the end, so that nothing moves for it. */}
      {!offersNoAccount && <FormMessage isError>{failure}</FormMessage>}
      {awaitsEmail && (
        <BroughtIntoView>
          <Alert variant="info">
            <AlertTitle>{ACCOUNT_COPY.checkEmailTitle}</AlertTitle>
            <View style={styles.checkEmail}>
              <FormMessage>{isSignUp ? ACCOUNT_COPY.checkEmailBody : ACCOUNT_COPY.signInUnconfirmedBody}</FormMessage>
              <ResendVerification
                email={toAddress(form.email)}
                limiter={limiter}
                title={ACCOUNT_COPY.resend}
                size="sm"
                isLast
              />
            </View>
          </Alert>
        </BroughtIntoView>
      )}
    </ShellScreen>
  );
}

const styles = StyleSheet.create({
  bar: { alignSelf: 'stretch', flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  start: { flexDirection: 'row', alignItems: 'center' },
  column: { width: '100%', maxWidth: 560, alignSelf: 'center', gap: spacing.sm },
  checkEmail: { gap: spacing.sm },
  picture: { alignItems: 'center' },
  switch: { alignSelf: 'center' },
});
