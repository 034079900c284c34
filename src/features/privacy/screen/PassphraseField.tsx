/*
 * A passphrase input with an eye to show the text. What the hook returns overrides the caller's
 * props, and the label, capitalisation and correction set here override both.
 */
import { BACKUP_COPY as COPY } from '~/i18n/privacyCopy';
import { Input } from '~/ui';
import type { InputProps } from '~/ui/fields/Input';
import { useSecretEye } from '~/ui/fields/useSecretEye';

type PassphraseFieldProps = Pick<InputProps, 'placeholder' | 'value' | 'onChangeText' | 'disabled'>;

export function PassphraseField(props: PassphraseFieldProps) {
  const secret = useSecretEye(COPY.passphraseEye);
  return <Input {...props} {...secret} label={COPY.passphrase} autoCapitalize="none" autoCorrect={false} />;
}
