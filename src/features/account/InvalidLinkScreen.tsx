import { ACCOUNT_COPY } from '~/i18n/accountCopy';
import { AccountFormScreen } from './AccountFormScreen';

export function InvalidLinkScreen({ noLink }: { noLink: boolean }) {
  const text = noLink ? ACCOUNT_COPY.noLinkBody : ACCOUNT_COPY.linkInvalidBody;
  return <AccountFormScreen title={ACCOUNT_COPY.linkInvalidTitle} text={text} isOutcome />;
}
