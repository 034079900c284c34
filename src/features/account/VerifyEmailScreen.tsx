/*
 * Confirms an e-mail address with the held link and asks for the chosen password only if the link
 * is of the kind that needs it. Three sources write to one state object: the link watcher restarts
 * it, the field edits the password, and `verify` stores the flow's answer. After a sure or
 * probable success the account is refreshed before the answer is stored, because the outcome
 * screen depends on who is signed in by then. Signed-in people go back to where they were, the
 * others go on to signing in.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { withStartupFallback } from '~/core/startupTiming';
import { useOnboarding } from '~/features/onboarding/OnboardingProvider';
import { hasAcceptedPrivacyNotice } from '~/features/onboarding/privacyPromise';
import { useAuth } from '~/features/session/AuthProvider';
import { authClient, valueOrThrow } from '~/features/session/authClient';
import { isAnonymousAccountUser } from '~/features/session/sessionChange';
import { ACCOUNT_COPY, CONFIRMED_CONTINUE, LOST_ANSWER_COPY, PASSWORD_EYE } from '~/i18n/accountCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button, Input } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { useSecretEye } from '~/ui/fields/useSecretEye';
import { AppText } from '~/ui/text/AppText';
import { AccountFormScreen } from './AccountFormScreen';
import { type AuthLinkFlowResult, runVerifyEmail, watchLinkNeedsPassword } from './authLinkFlows';
import { closeWaitingForms } from './closeWaitingForms';
import { FormMessage } from './FormMessage';
import { InvalidLinkScreen } from './InvalidLinkScreen';
import { noteUsedLink } from './mailedAddress';
import { SignInNextScreen } from './SignInNextScreen';

/** For what the server now says of the account. */
const PATIENCE_MS = 4000;

/**
 * Kept together so that a new link changes all three in one update. No render can then pair the
 * old result or password with the new link.
 */
type Link = { needsPassword: boolean; password: string; result: AuthLinkFlowResult | null };

export function VerifyEmailScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { privacyNotice } = useOnboarding();
  const { session, user, refreshAccount } = useAuth();
  // An anonymous account has a session as well, but whoever uses it still has to sign in with the
  // confirmed address.
  const isSignedIn = session !== null && !isAnonymousAccountUser(user);
  // These values hold only for the first render. The watcher below calls back at once when it
  // starts and puts in what the held link really needs.
  const [{ needsPassword, password, result }, setLink] = useState<Link>({
    needsPassword: false,
    password: '',
    result: null,
  });
  const [isRunning, run] = useBusy();
  const secret = useSecretEye(PASSWORD_EYE);

  // A new link restarts the screen. The typed password stays, because it may fit the new link too.
  useEffect(
    () =>
      watchLinkNeedsPassword((needed) =>
        setLink((before) => ({
          needsPassword: needed,
          password: needed === before.needsPassword ? before.password : '',
          result: null,
        })),
      ),
    [],
  );

  async function verify() {
    // Checked before the flow starts, so the link is still held when the person comes back from
    // the promise.
    if (!hasAcceptedPrivacyNotice(privacyNotice)) {
      return navigation.navigate('PrivacyPromise', { intent: 'link' });
    }
    // The password is passed along in any case; the flow hands it on only for a link that needs
    // one, and answers with an error if it is missing then.
    const next = await runVerifyEmail({
      password,
      ask: (question) => confirmCenter.request(question),
      verify: async (token, chosen) => valueOrThrow(await authClient.verifyEmail(token, chosen)),
    });
    // A probable success may have changed the account on the server too, so both cases refresh it.
    if (next.state === 'done' || next.state === 'maybe-done') {
      noteUsedLink();
      // Awaited before the result is stored. Otherwise the outcome could first offer signing in
      // and then switch once the refreshed account arrives.
      await withStartupFallback(refreshAccount(), PATIENCE_MS, undefined);
    }
    // Builds on the latest state, not on the one this call started with, since the person may have
    // typed during the waiting. Only the result is replaced.
    setLink((before) => ({ ...before, result: next }));
    // Only a sure success rewrites the stack. After a probable one the form that waits for the
    // mail stays below, in case the address isn't confirmed yet.
    if (next.state === 'done') closeWaitingForms(navigation, session !== null);
  }

  if (result?.state === 'done' || result?.state === 'maybe-done') {
    const isSure = result.state === 'done';
    const title = isSure ? ACCOUNT_COPY.verifyDoneTitle : LOST_ANSWER_COPY.verify.title;
    const text = isSure ? ACCOUNT_COPY.verifyDoneBody : LOST_ANSWER_COPY.verify.body;
    // Going back makes no sense for somebody who isn't signed in, so their way on is the sign-in
    // form.
    if (!isSignedIn) return <SignInNextScreen title={title} text={text} />;
    return (
      <AccountFormScreen
        title={title}
        text={text}
        isOutcome
        next={<Button title={CONFIRMED_CONTINUE} fullWidth onPress={() => navigation.goBack()} />}
      />
    );
  }
  if (result?.state === 'link-invalid') return <InvalidLinkScreen reason={result.noLink ? 'none' : 'old'} />;
  // The link was met by an answer that there is no such account, which gets its own explanation
  // instead of the one for an old link.
  if (result?.state === 'no-account') return <InvalidLinkScreen reason="noAccount" />;

  // Reached with no result yet, after a cancelled question and after an error; only the error puts
  // a message under the button.
  return (
    <AccountFormScreen title={ACCOUNT_COPY.verifyTitle} text={ACCOUNT_COPY.verifyBody}>
      {needsPassword && (
        <>
          <AppText type="bodyMedium">{ACCOUNT_COPY.verifyPasswordBody}</AppText>
          <Input
            label={ACCOUNT_COPY.verifyPasswordLabel}
            value={password}
            onChangeText={(text) => setLink((before) => ({ ...before, password: text }))}
            {...secret}
            autoComplete="current-password"
            returnKeyType="done"
            onSubmitEditing={() => void run(verify)}
          />
        </>
      )}
      <AppText type="bodySmall" tone="textSecondary">
        {ACCOUNT_COPY.verifyIgnoreLine}
      </AppText>
      <Button title={ACCOUNT_COPY.verifyConfirm} fullWidth loading={isRunning} onPress={() => void run(verify)} />
      <FormMessage isError>{result?.state === 'error' ? result.message : null}</FormMessage>
    </AccountFormScreen>
  );
}
