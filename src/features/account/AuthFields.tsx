/*
 * Renders the text fields for signing in or creating an account, without holding any of their
 * text. Values, errors and focus properties come from the parent, and each keystroke goes back to
 * it together with the field's name. The mode decides which fields exist: signing in shows two,
 * signing up four.
 */
import { newPasswordHint } from '~/features/session/passwordPolicy';
import { AUTH_COPY, PASSWORD_EYE } from '~/i18n/accountCopy';
import { Input } from '~/ui';
import type { InputProps } from '~/ui/fields/Input';
import { useSecretEye } from '~/ui/fields/useSecretEye';
import { type AuthForm, type AuthFormErrors, type AuthMode, toAddress } from './authForm';

/**
 * Keeps the keyboard from altering addresses and passwords. The const assertion preserves the
 * literal 'none', which a plain string type would lose.
 */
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
  // Both password fields follow one eye, but only the first one carries the button for it.
  const { secureTextEntry, endAdornment } = useSecretEye(PASSWORD_EYE);
  const isSignUp = mode === 'sign-up';

  // The focus properties are spread first, so the value, change handler and error set here win
  // over anything of the same name in them.
  const bind = (name: keyof AuthForm): InputProps => ({
    ...field(name),
    value: form[name],
    onChangeText: (text) => onChange(name, text),
    error: errors[name],
  });
  // The autofill hint differs by mode: a new password may be suggested when signing up, while a
  // stored one is offered when signing in.
  const secret: InputProps = {
    ...AS_TYPED,
    secureTextEntry,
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
        endAdornment={endAdornment}
      />
      {isSignUp && <Input {...bind('confirmPassword')} {...secret} label={AUTH_COPY.confirmPassword} />}
    </>
  );
}
