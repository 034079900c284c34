import { useNavigation } from '@react-navigation/native';
import { SHELL_COPY } from '../i18n/shellCopy';
import { EmptyState, ShellScreen } from '../ui';

/** Says plainly that this part of the app is still to come. */
export function PendingScreen() {
  const navigation = useNavigation();
  const { title, message, back } = SHELL_COPY.pending;
  return (
    <ShellScreen>
      <EmptyState
        icon="construct-outline"
        title={title}
        message={message}
        actionLabel={navigation.canGoBack() ? back : undefined}
        onAction={navigation.goBack}
      />
    </ShellScreen>
  );
}
