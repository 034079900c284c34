/*
 * Turns a tap on a learning entry into an opened link or a toast. The network snapshot is read
 * first, then `decideLearnOpen` picks the outcome; a kind other than unavailable, offline or open
 * must pass a confirmation before the link opens. One ref guards the whole way, so a tap during
 * the check or the question is dropped, not queued.
 */
import { useRef } from 'react';
import { isDecoyHeld } from '~/core/decoyHold';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { LEARN_COPY as COPY } from '~/i18n/learnCopy';
import { links } from '~/phone/links';
import { useToast } from '~/ui';
import { decideLearnOpen, type LearningEntry, readNetworkSnapshot } from './learningEntries';

/** Opens one entry at a time; taps that come meanwhile do nothing. */
export function useOpenLearnEntry(): (entry: LearningEntry) => Promise<void> {
  const { show } = useToast();
  // A ref changes at once and without a render, so a second tap before the next render already
  // sees it.
  const isOpening = useRef(false);

  async function open(entry: LearningEntry) {
    const decision = decideLearnOpen(entry, await readNetworkSnapshot());
    if (decision.kind === 'unavailable') {
      show({ variant: 'error', title: COPY.unavailableTitle, message: COPY.unavailableMessage });
    } else if (decision.kind === 'offline') {
      show({ variant: 'info', title: COPY.offlineTitle, message: COPY.offlineMessage });
    } else if (decision.kind === 'open' || (await wantsToLeave())) {
      // The steps above are awaited, so the decoy may have come up meanwhile; then neither the
      // link nor a toast appears.
      if (isDecoyHeld()) return;
      await links
        .open(decision.url)
        .catch(() => show({ variant: 'info', title: COPY.openFailedTitle, message: COPY.openFailedMessage }));
    }
  }

  return async (entry) => {
    if (isOpening.current) return;
    isOpening.current = true;
    try {
      await open(entry);
    } finally {
      // Runs after a rejection too, or one failed snapshot would block every later tap.
      isOpening.current = false;
    }
  };
}

/** Watching a video leaves traces on the phone, so "stay" is the emphasised answer. */
async function wantsToLeave(): Promise<boolean> {
  const answer = await confirmCenter.request({
    title: COPY.leaveConfirmTitle,
    message: COPY.leaveConfirmMessage,
    actions: [
      { id: 'cancel', label: COPY.leaveConfirmCancel, role: 'primary' },
      { id: 'open', label: COPY.leaveConfirmOpen, role: 'secondary' },
    ],
    cancelActionId: 'cancel',
  });
  return answer === 'open';
}
