import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { ACCOUNT_COPY } from '~/i18n/accountCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button } from '~/ui';
import { AccountFormScreen } from './AccountFormScreen';

/** What came of a link, and the way to sign in. That takes this screen's place, so that it leads back to where the person was. */
export function SignInNextScreen({ title, text }: { title: string; text: string }) {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const signIn = () => navigation.popTo('Auth', { action: 'sign-in' });
  return (
    <AccountFormScreen
      title={title}
      text={text}
      isOutcome
      next={<Button title={ACCOUNT_COPY.signIn} fullWidth onPress={signIn} />}
    />
  );
}
