// The address and the password of a named account.
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useOnline } from '~/core/onlineStatus';
import { useAuth } from '~/features/session/AuthProvider';
import { createResendLimiter, runChangeEmail, runChangePassword } from '~/features/session/accountFlows';
import { authClient, valueOrThrow } from '~/features/session/authClient';
import { newPasswordHint } from '~/features/session/passwordPolicy';
import { ACCOUNT_COPY, ACCOUNT_HINTS, CURRENT_PASSWORD_EYE, LOST_ANSWER_COPY, PASSWORD_EYE } from '~/i18n/accountCopy';
import { Button, Card, CardContent, CardTitle, Input, ShellScreen, useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { useSecretEye } from '~/ui/fields/useSecretEye';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { Alert, AlertDescription, AlertTitle } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { breakAddress } from '~/ui/text/breakAddress';
import { spacing } from '~/ui/theme/tokens';
import { FormFailure } from './FormFailure';
import { ResendVerification } from './ResendVerification';
import { useFieldOrder } from './useFieldOrder';

/**
 * Shows three independent cards: each keeps its own fields, busy state and result, so a failure in
 * one leaves the others as they are. They draw on the same signed-in user only through the props
 * passed here.
 */
export function AccountScreen() {
  const { user } = useAuth();
  // An empty address becomes null as well, so the cards have just one form of "no address" to deal
  // with.
  const email = user?.email || null;
  return (
    <ShellScreen keyboardSafe contentStyle={styles.column}>
      <AddressCard email={email} isConfirmed={Boolean(user?.email_confirmed_at)} />
      <PasswordCard email={email} />
      <EmailCard />
    </ShellScreen>
  );
}

/**
 * The button for another link appears only when there is an address and it is still unconfirmed;
 * without an address a dash stands in its place.
 */
function AddressCard({ email, isConfirmed }: { email: string | null; isConfirmed: boolean }) {
  // Created once, on the first render, and kept in this card and not in the button. A limiter made
  // anew on each render would forget when the last link was asked for.
  const [limiter] = useState(() => createResendLimiter());
  return (
    <FormCard>
      <View>
        <AppText type="label" tone="textSecondary">
          {ACCOUNT_COPY.emailLabel}
        </AppText>
        <AppText type="bodyLarge">{email ? breakAddress(email) : '-'}</AppText>
        <AppText type="bodySmall" tone={isConfirmed ? 'success' : 'warning'}>
          {isConfirmed ? ACCOUNT_COPY.emailConfirmed : ACCOUNT_COPY.emailNotConfirmed}
        </AppText>
      </View>
      {email && !isConfirmed && (
        <ResendVerification email={email} limiter={limiter} title={ACCOUNT_COPY.resendVerificationSubmit} fullWidth />
      )}
    </FormCard>
  );
}

/**
 * Changes the password of the signed-in account. The fields, the signal and the memory of an
 * unanswered try go to runChangePassword, which hands back a state and not an exception; this card
 * only turns that state into a message, emptied fields or a toast.
 */
function PasswordCard({ email }: { email: string | null }) {
  const { changePassword } = useAuth();
  const { isOnline } = useOnline();
  const { show } = useToast();
  const [current, setCurrent] = useState('');
  const [next, setNext] = useState('');
  const [confirm, setConfirm] = useState('');
  const [failure, setFailure] = useState<string | null>(null);
  /** An earlier try has left the phone, and no answer came. */
  const [mayBeSet, setMayBeSet] = useState(false);
  // The button and the keyboard's submit key on the last field both go through this same run, so
  // they share one busy state.
  const [isRunning, run] = useBusy();
  // One eye serves all three fields: the current password gets the whole set of properties, the
  // other two take only secureTextEntry and so show and hide along with it.
  const secret = useSecretEye(PASSWORD_EYE);
  // The names stand in the order in which the fields appear below, and each has to match the name
  // passed to field().
  const order = useFieldOrder(['current', 'next', 'confirm']);

  async function change() {
    setFailure(null);
    // An unanswered earlier try counts as a signal. Even if the phone is offline now, the new
    // password may already be in force on the server, so the flow must not report that nothing
    // happened.
    const hadSignal = isOnline || mayBeSet;
    const result = await runChangePassword({ current, next, confirm, email, change: changePassword, hadSignal });
    // Once true, this stays true through any later error and falls back to false only on success.
    // Example: a lost answer sets it; a mismatch afterwards is an error with another message, yet
    // mayBeSet keeps it true; a change that goes through clears it. A first try that fails offline
    // leaves it false, because its message is not the lost-answer one.
    setMayBeSet(result.state === 'error' && (mayBeSet || result.message === LOST_ANSWER_COPY.newPassword));
    // Returning here keeps all three fields as typed, so the person can try again without filling
    // them in anew. Only a success empties them.
    if (result.state === 'error') return setFailure(result.message);
    setCurrent('');
    setNext('');
    setConfirm('');
    show({
      title: ACCOUNT_COPY.passwordChangedTitle,
      message: ACCOUNT_COPY.passwordChangedBody,
      variant: 'success',
    });
  }
  // Gives each field its focus properties; submitting the last one starts the change, just as the
  // button does.
  const field = order.endingWith(() => void run(change));

  return (
    <FormCard title={ACCOUNT_COPY.changePasswordTitle}>
      <Input
        {...field('current')}
        label={ACCOUNT_COPY.currentPassword}
        value={current}
        onChangeText={setCurrent}
        {...secret}
        autoComplete="current-password"
      />
      <Input
        {...field('next')}
        label={ACCOUNT_COPY.newPassword}
        value={next}
        onChangeText={setNext}
        helperText={newPasswordHint(next, email).message}
        secureTextEntry={secret.secureTextEntry}
        autoComplete="new-password"
      />
      <Input
        {...field('confirm')}
        label={ACCOUNT_COPY.confirmNewPassword}
        value={confirm}
        onChangeText={setConfirm}
        secureTextEntry={secret.secureTextEntry}
        autoComplete="new-password"
      />
      <Button
        title={ACCOUNT_COPY.changePasswordSubmit}
        fullWidth
        loading={isRunning}
        onPress={() => void run(change)}
      />
      <FormFailure longest={LOST_ANSWER_COPY.newPassword} meanwhile={ACCOUNT_HINTS.changePassword}>
        {failure}
      </FormFailure>
    </FormCard>
  );
}

/**
 * Keyed by the states of runChangeEmail that are not errors. The card looks its notice up here by
 * state, so a new state of that kind needs an entry as well.
 */
const EMAIL_NOTICES = {
  'check-new-address': { title: ACCOUNT_COPY.changeEmailSentTitle, text: ACCOUNT_COPY.changeEmailSentBody },
  'mail-unavailable': { title: ACCOUNT_COPY.mailUnavailableTitle, text: ACCOUNT_COPY.mailUnavailableBody },
};

/**
 * Asks for a new address, confirmed with the current password. One result state drives both
 * outcomes: an error goes to the failure line under the button, every other state becomes a
 * notice.
 */
function EmailCard() {
  const [newEmail, setNewEmail] = useState('');
  const [password, setPassword] = useState('');
  const [result, setResult] = useState<Awaited<ReturnType<typeof runChangeEmail>> | null>(null);
  const [isRunning, run] = useBusy();
  const secret = useSecretEye(CURRENT_PASSWORD_EYE);
  const order = useFieldOrder(['email', 'password']);

  // The old result is cleared first, so that no earlier failure or notice stands there while the
  // new request runs.
  async function change() {
    setResult(null);
    const answer = await runChangeEmail({
      password,
      newEmail,
      // The client answers with an object that may hold an error; valueOrThrow turns that into an
      // exception, so runChangeEmail learns of a refusal from a rejected promise.
      change: async (current, address) => valueOrThrow(await authClient.changeEmail(current, address)),
    });
    setResult(answer);
    // The password is dropped only once the request was accepted. After an error or when mail is
    // unavailable it stays for another try, and the new address stays in every case.
    if (answer.state === 'check-new-address') setPassword('');
  }
  const field = order.endingWith(() => void run(change));

  // Null while nothing was asked, while a request runs and after an error. The notice below is
  // keyed by its title, so a different notice mounts afresh and is brought into view again.
  const notice = result && result.state !== 'error' ? EMAIL_NOTICES[result.state] : null;
  return (
    <FormCard title={ACCOUNT_COPY.changeEmailTitle}>
      <Input
        {...field('email')}
        label={ACCOUNT_COPY.newEmail}
        value={newEmail}
        onChangeText={setNewEmail}
        keyboardType="email-address"
        autoComplete="email"
        autoCapitalize="none"
        autoCorrect={false}
      />
      <Input
        {...field('password')}
        label={ACCOUNT_COPY.currentPassword}
        value={password}
        onChangeText={setPassword}
        {...secret}
        autoComplete="current-password"
      />
      <Button title={ACCOUNT_COPY.changeEmailSubmit} fullWidth loading={isRunning} onPress={() => void run(change)} />
      <FormFailure>{result?.state === 'error' ? result.message : null}</FormFailure>
      {notice && (
        <BroughtIntoView key={notice.title}>
          <View role="alert" accessibilityLiveRegion="polite">
            <Alert variant="info">
              <AlertTitle>{notice.title}</AlertTitle>
              <AlertDescription>{notice.text}</AlertDescription>
            </Alert>
          </View>
        </BroughtIntoView>
      )}
    </FormCard>
  );
}

/**
 * The shared frame of the cards. The title may be left out, as the address card does, and then no
 * empty heading is rendered.
 */
function FormCard({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <Card>
      <CardContent style={styles.card}>
        {title && <CardTitle>{title}</CardTitle>}
        {children}
      </CardContent>
    </Card>
  );
}

const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 560, alignSelf: 'center' },
  card: { gap: spacing.sm, paddingVertical: spacing.md },
});
