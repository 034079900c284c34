import { useAuth } from '~/features/session/AuthProvider';
import { isAnonymousAccountUser } from '~/features/session/sessionChange';
import { ACCOUNT_COPY } from '~/i18n/accountCopy';
import { AccountFormScreen } from './AccountFormScreen';
import { SignInNextScreen } from './SignInNextScreen';

export function InvalidLinkScreen({ noLink }: { noLink: boolean }) {
  const { session, user } = useAuth();
  const title = ACCOUNT_COPY.linkInvalidTitle;
  if (noLink) return <AccountFormScreen title={title} text={ACCOUNT_COPY.noLinkBody} isOutcome />;
  const hasName = session !== null && !isAnonymousAccountUser(user);
  const text = ACCOUNT_COPY.linkInvalidBody;
  return hasName ? (
    <AccountFormScreen title={title} text={text} isOutcome />
  ) : (
    <SignInNextScreen title={title} text={text} />
  );
}
