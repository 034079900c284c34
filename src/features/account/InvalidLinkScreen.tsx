import { useAuth } from '~/features/session/AuthProvider';
import { isAnonymousAccountUser } from '~/features/session/sessionChange';
import { ACCOUNT_COPY, NO_USE_OF_LINK } from '~/i18n/accountCopy';
import { AccountFormScreen } from './AccountFormScreen';
import { SignInNextScreen } from './SignInNextScreen';

const TEXTS = {
  ...NO_USE_OF_LINK,
  old: { title: ACCOUNT_COPY.linkInvalidTitle, body: ACCOUNT_COPY.linkInvalidBody },
  none: { title: ACCOUNT_COPY.linkInvalidTitle, body: ACCOUNT_COPY.noLinkBody },
};

/** Why a link from a mail came to nothing, and the way to sign in or to ask for a new one. */
export function InvalidLinkScreen({ reason = 'unusable' }: { reason?: keyof typeof TEXTS }) {
  const { session, user } = useAuth();
  const { title, body } = TEXTS[reason];
  const hasName = session !== null && !isAnonymousAccountUser(user);
  return hasName || reason === 'none' ? (
    <AccountFormScreen title={title} text={body} isOutcome />
  ) : (
    <SignInNextScreen title={title} text={body} />
  );
}
