/*
 * Builds the assistant section of the settings from what is on offer and what was consented to.
 * One row leads to the choice of reply source in the chat, the other withdraws the consent to
 * online replies after a question. Each row appears only while it has something to act on, so the
 * list can be empty.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { withdrawOnlineAssistantReplies } from '~/features/chat/online/onlineAssistantSettings';
import { useOnlineAssistantSettings } from '~/features/chat/online/useOnlineAssistantSettings';
import { localAssistantConfig } from '~/features/localAi/localAssistantConfig';
import { useLanguage } from '~/i18n/LanguageProvider';
import { getOnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { useToast } from '~/ui';
import { confirmSettingsAction } from './confirmSettingsAction';
import type { SettingsRow } from './SettingsSection';

/** Where the assistant's replies come from, and the way to keep them off the internet. */
export function useAssistantRows(): { label: string; rows: SettingsRow[] } {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { languageCode } = useLanguage();
  const { show } = useToast();
  const { offer, consentedVersion, preference, hasAnyConsent } = useOnlineAssistantSettings();
  const copy = getOnlineAssistantCopy(languageCode).settings;

  async function handleWithdrawOnlineConsent() {
    const { withdrawConfirmTitle, withdrawConfirmMessage, cancel, withdrawConfirm } = copy;
    if (!(await confirmSettingsAction(withdrawConfirmTitle, withdrawConfirmMessage, cancel, withdrawConfirm, true))) {
      return;
    }
    try {
      await withdrawOnlineAssistantReplies();
      show({ title: copy.withdrawnToastTitle, message: copy.withdrawnToastMessage, variant: 'success' });
    } catch {
      // The title is the same as on success; the message and the warning variant carry the
      // difference.
      show({ title: copy.withdrawnToastTitle, message: copy.withdrawNotSavedMessage, variant: 'warning' });
    }
  }

  // Replies count as online only if the consent is for the version now on offer and the person
  // hasn't chosen the phone. With a consent for version 1 and an offer of version 2 this is false,
  // and the row says that replies come from the phone. The null check keeps a missing consent from
  // ever counting as a match.
  const goesOnline = consentedVersion !== null && consentedVersion === offer.consentVersion && preference !== 'phone';
  const rows: SettingsRow[] = [];
  // With neither source there would be nothing to choose between, so the row is left out.
  if (offer.available || localAssistantConfig.enabled) {
    rows.push({
      title: copy.replyModeTitle,
      meta: goesOnline ? (preference === 'auto' ? copy.autoMeta : copy.onlineMeta) : copy.phoneMeta,
      icon: 'chatbubbles-outline',
      // The time makes the parameter differ from one visit to the next. A constant would look
      // unchanged to a chat screen that is still mounted.
      onPress: () => navigation.popTo('MainTabs', { screen: 'Support', params: { openModelChooser: Date.now() } }),
    });
  }
  // Looks at whether there is any consent, not at `goesOnline`, so an outdated one, or one unused
  // because of the 'phone' preference, can still be withdrawn.
  if (hasAnyConsent) {
    rows.push({
      title: copy.withdrawTitle,
      meta: copy.withdrawMeta,
      icon: 'close-circle-outline',
      onPress: () => void handleWithdrawOnlineConsent(),
    });
  }
  return { label: copy.sectionLabel, rows };
}
