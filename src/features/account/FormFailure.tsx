/*
 * Shows a failure and, where a new sign-in would mend it, a button that leads there. It remembers
 * the session in which the message came and compares it with the current one, so a changed session
 * takes both away without the parent doing anything.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { type ComponentProps, useEffect, useState } from 'react';
import { useAuth } from '~/features/session/AuthProvider';
import { isMendedBySignIn } from '~/features/session/accountFlows';
import { ACCOUNT_COPY } from '~/i18n/accountCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { FormMessage } from './FormMessage';

type FormFailureProps = Omit<ComponentProps<typeof FormMessage>, 'isError'>;

/**
 * Why a change to the account did not work. Where only signing in helps, the way there stands below it, and both go once
 * that was done.
 */
export function FormFailure({ children: message, ...room }: FormFailureProps) {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { session } = useAuth();
  const [shown, setShown] = useState({ message, session });
  // Setting state while rendering makes React render again at once, and the condition ends that.
  // Only a new message takes the current session along; a new session alone must not, or the
  // comparison below would never differ.
  if (shown.message !== message) setShown({ message, session });
  const wantsSignIn = message !== null && isMendedBySignIn(message);
  const isMended = wantsSignIn && shown.session !== session;
  const offersSignIn = wantsSignIn && !isMended;
  // Runs when the button appears, not at each render, because it comes up where a finger may still
  // be tapping.
  useEffect(() => {
    if (offersSignIn) shieldForAMoment();
  }, [offersSignIn]);
  return (
    <>
      <FormMessage isError {...room}>
        {isMended ? null : message}
      </FormMessage>
      {offersSignIn && (
        <Button
          title={ACCOUNT_COPY.signIn}
          variant="secondary"
          fullWidth
          onPress={() => navigation.navigate('Auth', { action: 'sign-in' })}
        />
      )}
    </>
  );
}
