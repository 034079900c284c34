// The person's choice where replies come from: what they see of it, and what each button does.

import { useEffect, useRef, useState } from 'react';
import { Keyboard } from 'react-native';
import { refreshRemoteRuntimeConfig } from '~/core/config/runtimeConfig';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { confirm, showAlert } from '~/core/dialogs/dialogs';
import { useAuth } from '~/features/session/AuthProvider';
import type { ChatLegalAidCopy } from '~/i18n/chatCopyEn';
import type { KenyaSupportContact } from '~/i18n/helpLines';
import type { OnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import { useToast } from '~/ui';
import { useDial } from '~/ui/actions/useDial';
import { hasOwnedApiSession } from '../online/chatApi';
import type { OnlineAssistantChatSession } from '../online/onlineAssistantChatSession';
import { getCurrentOnlineAssistantOffer, refreshOnlineAssistantOfferNow } from '../online/onlineAssistantOffer';
import {
  chooseOnlineAssistantExplicitly,
  type ExplicitOnlineChoiceOutcome,
  onlineModeForExplicitChoice,
  setAssistantReplyPreference,
  setAssistantSetupChoice,
  withdrawOnlineAssistantReplies,
} from '../online/onlineAssistantSettings';
import type { OnlineAssistantSettings } from '../online/useOnlineAssistantSettings';
import type { AssistantSetupState } from './assistantSetupState';
import { cancelLocalModelDownload, runLocalModelAction } from './prepareModel';
import type { LocalModel } from './useLocalModel';

/** Waits until the sheet has closed, so that nothing opens below it. */
const SHEET_CLOSING_MS = 50;

type Options = {
  model: LocalModel;
  settings: OnlineAssistantSettings;
  setupState: AssistantSetupState;
  onlineRequests: OnlineAssistantChatSession;
  copy: ChatLegalAidCopy;
  onlineCopy: OnlineAssistantCopy;
};

export type AssistantChooserActions = ReturnType<typeof useAssistantChooser>;

/**
 * Most choices run through `afterClosing`, which closes the sheet, does the work, reports a
 * failure and reads the settings again. The consent question crosses from that work to the screen:
 * `askOnlineConsent` hands out a promise, and `answerOnlineConsent` settles it when the person has
 * decided.
 */
export function useAssistantChooser({ model, settings, setupState, onlineRequests, copy, onlineCopy }: Options) {
  'use no memo';
  const { show, dismiss } = useToast();
  const dial = useDial();
  // What `dismiss` needs to take the "paused" notice away, or null when there is none to remove.
  const pausedNotice = useRef<string | null>(null);
  const { isLocalGuest } = useAuth();
  const [isSheetOpen, setSheetOpen] = useState(false);
  const [isAskingConsent, setAskingConsent] = useState(false);
  // Settles the consent question that is open now; null when nobody waits for an answer.
  const answer = useRef<((agreed: boolean) => void) | null>(null);
  const texts = onlineCopy.chat.model;

  // Leaving the screen counts as a refusal. Without this the work that awaits the answer would
  // hang, and the settings would not be read again after it.
  useEffect(
    () => () => {
      answer.current?.(false);
      answer.current = null;
    },
    [],
  );

  const { state } = model.status;
  // The notice is set while the state may still be 'downloading', and this doesn't run again for
  // that. It runs when the state changes, so the notice stays through 'downloading' to 'idle' and
  // goes on the way back to 'downloading'.
  useEffect(() => {
    if (state !== 'downloading' || !pausedNotice.current) return;
    dismiss(pausedNotice.current);
    pausedNotice.current = null;
  }, [state, dismiss]);

  function answerOnlineConsent(agreed: boolean) {
    setAskingConsent(false);
    answer.current?.(agreed);
    answer.current = null;
  }

  function askOnlineConsent(): Promise<boolean> {
    // A new question refuses the one before it, so at most one promise is open and no earlier
    // caller is left waiting.
    answer.current?.(false);
    setAskingConsent(true);
    return new Promise((resolve) => {
      answer.current = resolve;
    });
  }

  const refreshOffer = () =>
    refreshOnlineAssistantOfferNow({ current: getCurrentOnlineAssistantOffer, refresh: refreshRemoteRuntimeConfig });

  async function refreshSettings() {
    await refreshOffer();
    await settings.refresh();
  }

  // Looks at `isSheetOpen` as it was in the render that made the handler, and skips the wait when
  // there was no sheet to close.
  async function closeSheet() {
    if (!isSheetOpen) return;
    setSheetOpen(false);
    await new Promise((resolve) => setTimeout(resolve, SHEET_CLOSING_MS));
  }

  /** If a choice could not be stored, the person is told, and the screen shows the real state. */
  const afterClosing = (work: () => Promise<void>) => () => {
    // The refresh comes after the catch, so it runs whether the work succeeded or failed. Work
    // that handles its own failure, as `stopOnline` does, doesn't show the general error toast.
    void closeSheet()
      .then(work)
      .catch((error) => {
        noteFailure('assistant choice failed', error);
        show({ title: onlineCopy.settings.notSaved, variant: 'error' });
      })
      .then(settings.refresh);
  };

  // Other outcomes pass without a toast. For 'needs_account' a local guest reads `needsConnection`
  // and anyone else `needsAccount`; 'unavailable' has the same words for both.
  function tellOutcome(outcome: ExplicitOnlineChoiceOutcome) {
    if (outcome === 'granted') {
      show({ title: texts.onlineOnToastTitle, message: texts.onlineOnToastMessage, variant: 'info' });
    } else if (outcome === 'unavailable' || outcome === 'needs_account') {
      const account = isLocalGuest ? texts.needsConnection : texts.needsAccount;
      const message = outcome === 'unavailable' ? texts.unavailable : account;
      show({ title: texts.onlineNotOnToastTitle, message, variant: 'warning' });
    }
  }

  async function stopOnline() {
    const { settings: words } = onlineCopy;
    const isWanted = await confirm({
      title: words.withdrawConfirmTitle,
      message: words.withdrawConfirmMessage,
      cancelLabel: words.cancel,
      confirmLabel: words.withdrawConfirm,
    });
    if (!isWanted) return;
    // The failure is caught here because it needs its own words: the title still says that the
    // replies were withdrawn, and the message adds that this was not saved.
    try {
      await withdrawOnlineAssistantReplies();
      show({ title: words.withdrawnToastTitle, message: words.withdrawnToastMessage, variant: 'success' });
    } catch (error) {
      noteFailure('online assistant withdrawal failed', error);
      show({ title: words.withdrawnToastTitle, message: words.withdrawNotSavedMessage, variant: 'warning' });
    }
  }

  return {
    isSheetOpen,
    openSheet() {
      Keyboard.dismiss();
      setSheetOpen(true);
      // Not awaited, so the sheet opens at once with what is known and changes when the fresh
      // offer and settings arrive.
      void refreshSettings();
    },
    // For closing without a choice: unlike the inner function of the same name it doesn't wait, as
    // nothing opens afterwards.
    closeSheet: () => setSheetOpen(false),
    refreshSettings,
    isAskingConsent,
    answerOnlineConsent,

    chooseOnlineReplies: afterClosing(async () =>
      tellOutcome(
        await chooseOnlineAssistantExplicitly({
          getOffer: refreshOffer,
          hasOwnedApiSession,
          ask: askOnlineConsent,
          mode: onlineModeForExplicitChoice(setupState.choice),
          isClosed: onlineRequests.isClosed,
        }),
      ),
    ),
    chooseLocalModel: afterClosing(async () => {
      // During a download the button is there to pause it, so the reply preference stays as it is.
      // From 'idle' with 'online' the preference becomes 'auto' first; from 'downloading' with
      // 'online' it remains 'online'.
      const isDownloading = model.status.state === 'downloading';
      if (!isDownloading && settings.preference === 'online') await setAssistantReplyPreference('auto');
      // Fills in a missing choice only; one made earlier is kept. If either write fails, the model
      // action below is not reached.
      if (settings.setupChoice === null) await setAssistantSetupChoice('local');
      const paused = await runLocalModelAction({ model, copy, show });
      if (paused) pausedNotice.current = paused;
    }),
    cancelDownload: afterClosing(() => cancelLocalModelDownload({ copy, show })),
    chooseBasicAnswers: afterClosing(async () => {
      // The preference goes first: if it was 'online' and can't be stored, the error ends the work
      // here, and the setup choice doesn't claim basic answers.
      await setAssistantReplyPreference('phone').catch((error) => {
        // A full phone can't store it. That matters only if replies were to come online until now.
        if (settings.preference !== 'phone') throw error;
      });
      await setAssistantSetupChoice('basic');
    }),
    usePhoneReplies: afterClosing(async () => {
      // A failure is not swallowed here, so the success toast appears only after the write has
      // gone through.
      await setAssistantReplyPreference('phone');
      show({ title: texts.phoneOnToastTitle, variant: 'success' });
    }),
    chooseAlwaysOnline: afterClosing(() => setAssistantReplyPreference('online')),
    stopOnlineReplies: afterClosing(stopOnline),

    // Offers one button for each number beside the cancel button, so a contact with two numbers
    // gives three buttons. Nothing is dialled before one is pressed, and `failed` goes along as
    // the toast for `dial` to use.
    callHelpLine({ displayPhone, phoneNumbers }: KenyaSupportContact) {
      const failed = { title: texts.callFailed, variant: 'error' } as const;
      showAlert(texts.callConfirmTitle(displayPhone), texts.callConfirmMessage, [
        { text: texts.callCancel, style: 'cancel' },
        ...phoneNumbers.map((number) => ({ text: texts.callNumber(number), onPress: () => void dial(number, failed) })),
      ]);
    },
  };
}
