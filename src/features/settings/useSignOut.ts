/*
 * Runs the two ways of signing out, on this phone and everywhere, behind one busy flag. Both first
 * make sure that pending consent withdrawals have reached the server, or that the person accepts
 * leaving without that. The local sign-out comes with a question of its own when something would
 * be lost or turned off; the other leaves its questions to the shared flow. Results come back as
 * toasts, or as an offer to sign in where that would help.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { confirm } from '~/core/dialogs/dialogs';
import { useOnline } from '~/core/onlineStatus';
import { withStartupFallback } from '~/core/startupTiming';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { Storage } from '~/core/storage/settingsStore';
import { NAVIGATION_STATE_KEY } from '~/core/storage/storageKeys';
import { sendLastWithdrawals } from '~/features/consents/partnerConsents';
import { useAuth } from '~/features/session/AuthProvider';
import { isMendedBySignIn, runSignOutEverywhere } from '~/features/session/accountFlows';
import { isAnonymousAccountUser } from '~/features/session/sessionChange';
import {
  ACCOUNT_COPY,
  SIGN_IN_FIRST_QUESTION,
  SIGN_OUT_FOR_GOOD_QUESTION,
  SIGN_OUT_QUESTION,
  WITHDRAWAL_UNHEARD_QUESTION,
} from '~/i18n/accountCopy';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { useLanguage } from '~/i18n/LanguageProvider';
import { getSettingsCopy } from '~/i18n/settingsCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';

/**
 * The longest that a sign-out waits to learn about the Decoy PIN and the recording setting.
 */
const PATIENCE_MS = 1000;

export function useSignOut() {
  const { hasWords, user, signOut, signOutEverywhere } = useAuth();
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { isOnline } = useOnline();
  const { languageCode } = useLanguage();
  const { show } = useToast();
  const [isLeaving, run] = useBusy();
  const copy = getSettingsCopy(languageCode);

  const handleSignOut = () =>
    run(async () => {
      const isForGood = isAnonymousAccountUser(user);
      const { title, message, cancelLabel, confirmLabel } = isForGood ? SIGN_OUT_FOR_GOOD_QUESTION : SIGN_OUT_QUESTION;
      // The checks run from left to right and stop at the first true one, so an anonymous account
      // is asked without any reading. A signed-in person with no words, no Decoy PIN and gesture
      // recording off makes all three false and isn't asked here at all.
      if (
        (isForGood || (await hasWords()) || (await isProtected())) &&
        !(await confirm({ title, message, cancelLabel, confirmLabel, destructive: true }))
      ) {
        return;
      }
      // Comes after the question, so that cancelling sends nothing, and before the sign-out, while
      // the account can still deliver the withdrawals.
      if (!(await mayLeave())) return;
      try {
        // Removed first: if this fails, `signOut` isn't reached and the person stays signed in.
        // The other way round, the saved place in the app could outlast the account.
        await encryptedKeyValueStore.removeItem(NAVIGATION_STATE_KEY);
        await signOut();
        show({ title: copy.signedOut, variant: 'info' });
      } catch (error) {
        // A full phone gets an explanation of its own, as it is something the person can change;
        // other errors show just the title.
        const message = isPhoneFull(error) ? DRAFT_COPY.phoneFull : undefined;
        show({ title: copy.signOutFailed, message, variant: 'error' });
      }
    });

  const handleSignOutEverywhere = () =>
    run(async () => {
      if (!(await mayLeave())) return;
      // The method is handed over as a bare function and would lose its `this` without the
      // binding.
      const ask = confirmCenter.request.bind(confirmCenter);
      const result = await runSignOutEverywhere({ ask, signOutEverywhere, hadSignal: isOnline });
      // When signing in again would solve the problem, a question takes the place of the error
      // toast, and declining it ends quietly. Other errors show their message, and a result that
      // is neither an error nor 'signed-out' says nothing.
      if (result.state === 'error' && isMendedBySignIn(result.message)) {
        if (await confirm(SIGN_IN_FIRST_QUESTION)) navigation.navigate('Auth', { action: 'sign-in' });
      } else if (result.state === 'error') show({ title: result.message, variant: 'error' });
      if (result.state === 'signed-out') show({ title: ACCOUNT_COPY.signOutEverywhereDone, variant: 'info' });
    });

  return { isLeaving, handleSignOut, handleSignOutEverywhere };
}

/** Whether signing out turns off a Decoy PIN or recording with a gesture. What can't be told soon counts as on. */
function isProtected(): Promise<boolean> {
  // Both reads start together, so they share the one waiting time.
  const reading = Promise.all([DecoyPinManager.getInstance().getPinConfig(), Storage.readSettings()]);
  const answer = reading.then(([pin, settings]) => pin !== null || settings.stealthAutoRecordEnabled);
  // A failed read counts as protected, just like a slow one. If the settings take 1500 ms, the
  // answer is true after 1000 ms and the question is asked: one question too many costs less than
  // turning a protection off unannounced.
  return withStartupFallback(answer, PATIENCE_MS, true).catch(() => true);
}

/** Asks only if the server has not heard of a withdrawal, because nobody could tell it afterwards. */
async function mayLeave(): Promise<boolean> {
  // The number is what is still undelivered after this last attempt; at 0 the sign-out goes on
  // without a question.
  if ((await sendLastWithdrawals()) === 0) return true;
  const { title, message, cancelLabel, confirmLabel } = WITHDRAWAL_UNHEARD_QUESTION;
  return confirm({ title, message, cancelLabel, confirmLabel, destructive: true });
}
