/*
 * Starts somebody without an account and tells how it went. runGuestEntry does the work and may
 * ask questions on the way; its outcome becomes a toast or a call to the parent. A failure goes up
 * through onFailure and comes back as the failure prop, so the parent owns the text shown above
 * the button.
 */
import { View } from 'react-native';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { useAuth } from '~/features/session/AuthProvider';
import { getAuthErrorMessage, isAuthServiceMisconfigured } from '~/features/session/authErrors';
import { runGuestEntry } from '~/features/session/guestPrompts';
import { AUTH_COPY } from '~/i18n/accountCopy';
import { REPORT_OFFLINE_COPY } from '~/i18n/reportOfflineCopy';
import { Button, useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { spacing } from '~/ui/theme/tokens';
import { FormMessage } from './FormMessage';

/**
 * Keeps room for two lines of text or more, so the button doesn't move under a finger when a
 * failure comes. FormMessage makes more room if a message is longer still.
 */
const LONGEST_FAILURE = `${AUTH_COPY.guestFailedTitle}\n${REPORT_OFFLINE_COPY.authUnavailableBody}`;

/** Lets people who have no session start without an account. */
export function NoAccountStart({
  disabled,
  failure,
  onStart,
  onSignInInstead,
  onFailure,
}: {
  disabled: boolean;
  /** Why signing in or starting did not work: it takes the place of the question above the button. */
  failure: string | null;
  /**
   * Called at each start before anything is awaited, so the parent can clear an earlier failure.
   */
  onStart: () => void;
  onSignInInstead: () => void;
  onFailure: (message: string) => void;
}) {
  const { signInAnonymously, startLocalGuestOnly, isConnecting } = useAuth();
  const { show } = useToast();
  const [isStarting, run] = useBusy();

  async function start() {
    onStart();
    try {
      // runGuestEntry gets the method by itself, so it must be bound or it would lose its
      // confirmCenter.
      const ask = confirmCenter.request.bind(confirmCenter);
      const outcome = await runGuestEntry({ signInAnonymously, startLocalGuestOnly, ask });
      // An outcome other than the three tested here passes without a word.
      if (outcome === 'sign-in-instead') onSignInInstead();
      if (outcome === 'owned-auth') {
        show({ title: AUTH_COPY.guestTitle, message: AUTH_COPY.guestOnlineMessage, variant: 'success' });
      }
      if (outcome === 'local-guest') {
        const message = AUTH_COPY.guestLocalMessage;
        show({ title: AUTH_COPY.guestTitle, message, variant: 'warning', endsWithScreen: true });
      }
    } catch (error) {
      // A misconfigured service has a text of its own; other errors are put into words by
      // getAuthErrorMessage.
      onFailure(
        isAuthServiceMisconfigured(error) ? REPORT_OFFLINE_COPY.authUnavailableBody : getAuthErrorMessage(error),
      );
    }
  }

  return (
    <View style={{ gap: spacing.xs }}>
      <FormMessage isError atEnd longest={LONGEST_FAILURE} meanwhile={AUTH_COPY.noAccountPrompt}>
        {failure}
      </FormMessage>
      <Button
        title={AUTH_COPY.continueWithoutAccount}
        variant="outline"
        fullWidth
        loading={isStarting || isConnecting}
        disabled={disabled}
        onPress={() => void run(start)}
      />
    </View>
  );
}
