import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { newPasswordHint } from '~/features/session/passwordPolicy';
import { AUTH_COPY } from '~/i18n/accountCopy';
import { Input } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import type { InputProps } from '~/ui/fields/Input';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, touchTargets } from '~/ui/theme/tokens';
import { type AuthForm, type AuthFormErrors, type AuthMode, toAddress } from './authForm';

const AS_TYPED = { autoCapitalize: 'none', autoCorrect: false } as const;

export function AuthFields({
  mode,
  form,
  errors,
  field,
  onChange,
}: {
  mode: AuthMode;
  form: AuthForm;
  errors: AuthFormErrors;
  /** The properties that move the focus from field to field. */
  field: (name: keyof AuthForm) => InputProps;
  onChange: (name: keyof AuthForm, text: string) => void;
}) {
  const [isPasswordVisible, setPasswordVisible] = useState(false);
  const isSignUp = mode === 'sign-up';

  const bind = (name: keyof AuthForm): InputProps => ({
    ...field(name),
    value: form[name],
    onChangeText: (text) => onChange(name, text),
    error: errors[name],
  });
  const secret: InputProps = {
    ...AS_TYPED,
    secureTextEntry: !isPasswordVisible,
    autoComplete: isSignUp ? 'new-password' : 'current-password',
  };

  return (
    <>
      {isSignUp && (
        <Input
          {...bind('fullName')}
          label={AUTH_COPY.fullName}
          helperText={AUTH_COPY.fullNameHint}
          autoCapitalize="words"
          autoComplete="name"
        />
      )}
      <Input
        {...bind('email')}
        {...AS_TYPED}
        label={AUTH_COPY.email}
        keyboardType="email-address"
        autoComplete="email"
      />
      <Input
        {...bind('password')}
        {...secret}
        label={AUTH_COPY.password}
        helperText={isSignUp ? newPasswordHint(form.password, toAddress(form.email)).message : undefined}
        endAdornment={<PasswordEye isOpen={isPasswordVisible} onPress={() => setPasswordVisible(!isPasswordVisible)} />}
      />
      {isSignUp && <Input {...bind('confirmPassword')} {...secret} label={AUTH_COPY.confirmPassword} />}
    </>
  );
}

function PasswordEye({ isOpen, onPress }: { isOpen: boolean; onPress: () => void }) {
  const { colors } = useTheme();
  return (
    <Touchable
      onPress={onPress}
      accessibilityLabel={isOpen ? AUTH_COPY.hidePassword : AUTH_COPY.showPassword}
      accessibilityState={{ checked: isOpen }}
      style={styles.eye}
    >
      <Icon name={isOpen ? 'eye-off-outline' : 'eye-outline'} size={20} color={colors.textSecondary} />
    </Touchable>
  );
}

const styles = StyleSheet.create({
  eye: {
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.button,
  },
});
