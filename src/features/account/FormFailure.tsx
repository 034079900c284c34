import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { type ComponentProps, useEffect } from 'react';
import { isMendedBySignIn } from '~/features/session/accountFlows';
import { ACCOUNT_COPY } from '~/i18n/accountCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { FormMessage } from './FormMessage';

/** Why a change to the account did not work, with the way to sign in where only that helps. */
export function FormFailure(props: Omit<ComponentProps<typeof FormMessage>, 'isError'>) {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const offersSignIn = props.children !== null && isMendedBySignIn(props.children);
  useEffect(() => {
    if (offersSignIn) shieldForAMoment();
  }, [offersSignIn]);
  return (
    <>
      <FormMessage isError {...props} />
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
