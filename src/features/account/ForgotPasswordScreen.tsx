/*
 * Asks for an address and has a mail sent to it for a new password. The button and the keyboard's
 * send key both go through run(send), which also gives the button its busy state. A wrong address
 * is told at the field, a failed request below the button, and a success replaces the whole form
 * with the outcome.
 */
import { useState } from 'react';
import { useOnline } from '~/core/onlineStatus';
import { useAuth } from '~/features/session/AuthProvider';
import { accountErrorMessage, EMAIL_PATTERN } from '~/features/session/accountFlows';
import { ACCOUNT_COPY, AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import { Button, Input } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { AppText } from '~/ui/text/AppText';
import { AccountFormScreen } from './AccountFormScreen';
import { FormMessage } from './FormMessage';
import { mailedAddress, noteMailedAddress } from './mailedAddress';

export function ForgotPasswordScreen() {
  const { sendPasswordReset } = useAuth();
  const { isOnline } = useOnline();
  const [email, setEmail] = useState(mailedAddress);
  const [fieldError, setFieldError] = useState<string>();
  const [failure, setFailure] = useState<string | null>(null);
  const [isSent, setSent] = useState(false);
  const [isSending, run] = useBusy();

  async function send() {
    // The check, the request and the noted address all use this cleaned form, while the field
    // keeps what was typed.
    const address = email.trim().toLowerCase();
    // This clears the message on the screen, but failure in this closure keeps the value from the
    // render the press came from. The catch below relies on that to know how the earlier try
    // ended.
    setFailure(null);
    // Ends before the request, so the server isn't asked for a malformed address.
    if (!EMAIL_PATTERN.test(address)) return setFieldError(ACCOUNT_COPY.invalidEmail);
    try {
      await sendPasswordReset(address);
      noteMailedAddress(address);
      setSent(true);
    } catch (error) {
      // An earlier try may have left the phone.
      setFailure(accountErrorMessage(error, isOnline || failure === AUTH_ERROR_COPY.offlineChange));
    }
  }

  // Nothing sets isSent back, so the form returns only when the screen is mounted anew.
  if (isSent) {
    return (
      <AccountFormScreen title={ACCOUNT_COPY.forgotTitle} text={ACCOUNT_COPY.forgotSent} isOutcome>
        <AppText type="bodySmall" tone="textSecondary">
          {ACCOUNT_COPY.forgotMailNote}
        </AppText>
      </AccountFormScreen>
    );
  }
  return (
    <AccountFormScreen title={ACCOUNT_COPY.forgotTitle} text={ACCOUNT_COPY.forgotBody}>
      <Input
        label={ACCOUNT_COPY.emailLabel}
        value={email}
        onChangeText={(text) => {
          setEmail(text);
          setFieldError(undefined);
        }}
        error={fieldError}
        keyboardType="email-address"
        autoComplete="email"
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="send"
        onSubmitEditing={() => void run(send)}
      />
      <Button title={ACCOUNT_COPY.forgotSend} fullWidth loading={isSending} onPress={() => void run(send)} />
      <FormMessage isError>{failure}</FormMessage>
    </AccountFormScreen>
  );
}
