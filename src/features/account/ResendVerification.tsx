import { useState } from 'react';
import { accountErrorMessage, type ResendLimiter, resendCheckMessage } from '~/features/session/accountFlows';
import { authClient } from '~/features/session/authClient';
import { isAuthNetworkError } from '~/features/session/authErrors';
import { ACCOUNT_COPY, ACCOUNT_HINTS } from '~/i18n/accountCopy';
import { Button } from '~/ui';
import type { ButtonProps } from '~/ui/actions/Button';
import { FormMessage } from './FormMessage';

type ResendVerificationProps = Pick<ButtonProps, 'title' | 'size' | 'fullWidth'> & {
  email: string;
  limiter: ResendLimiter;
  /** Nothing that can be pressed stands below. */
  isLast?: boolean;
};

/** Asks for another confirmation link. Its answer never tells whether the address has an account. */
export function ResendVerification({ email, limiter, isLast = false, ...button }: ResendVerificationProps) {
  const [message, setMessage] = useState<string | null>(null);

  async function resend() {
    const refusal = resendCheckMessage(limiter.check());
    if (refusal) return setMessage(refusal);
    limiter.record();
    const { error } = await authClient.resendVerification(email);
    // A refusal could reveal whether the address has an account. A missing answer can't, so only that is shown as an
    // error.
    setMessage(isAuthNetworkError(error) ? accountErrorMessage(error) : ACCOUNT_COPY.resentNotice);
  }

  return (
    <>
      <Button {...button} variant="outline" onPress={() => void resend()} />
      <FormMessage longest={isLast ? undefined : ACCOUNT_COPY.resentNotice} meanwhile={ACCOUNT_HINTS.confirmAddress}>
        {message}
      </FormMessage>
    </>
  );
}
