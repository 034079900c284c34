import { useState } from 'react';
import { BACKUP_COPY as COPY } from '~/i18n/privacyCopy';
import { Input } from '~/ui';
import type { InputProps } from '~/ui/fields/Input';
import { SecretEye } from '~/ui/fields/SecretEye';

type PassphraseFieldProps = Pick<InputProps, 'placeholder' | 'value' | 'onChangeText' | 'disabled'>;

export function PassphraseField(props: PassphraseFieldProps) {
  const [isVisible, setVisible] = useState(false);
  return (
    <Input
      {...props}
      label={COPY.passphrase}
      secureTextEntry={!isVisible}
      autoCapitalize="none"
      autoCorrect={false}
      endAdornment={<SecretEye isOpen={isVisible} onPress={() => setVisible(!isVisible)} labels={COPY.passphraseEye} />}
    />
  );
}
