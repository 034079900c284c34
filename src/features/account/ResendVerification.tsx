import { useState } from 'react';
import { ACCOUNT_COPY } from '../../i18n/productCopy';
import { Button } from '../../ui';
import type { ButtonProps } from '../../ui/Button';
import { type ResendLimiter, resendCheckMessage } from '../session/accountFlows';
import { authClient } from '../session/authClient';
import { FormMessage } from './FormMessage';

/** Asks for another confirmation link. Its answer never tells whether the address has an account. */
export function ResendVerification({
  email,
  limiter,
  ...button
}: { email: string; limiter: ResendLimiter } & Pick<ButtonProps, 'title' | 'size' | 'fullWidth'>) {
  const [message, setMessage] = useState<string | null>(null);

  async function resend() {
    const refusal = resendCheckMessage(limiter.check());
    if (refusal) return setMessage(refusal);
    limiter.record();
    await authClient.resendVerification(email);
    setMessage(ACCOUNT_COPY.resentNotice);
  }

  return (
    <>
      <Button {...button} variant="outline" onPress={() => void resend()} />
      <FormMessage>{message}</FormMessage>
    </>
  );
}
