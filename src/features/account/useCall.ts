/*
 * Hands a screen a function that dials a support contact only after the person has agreed in a
 * dialog. A refusal ends it quietly.
 */
import { confirm } from '~/core/dialogs/dialogs';
import { LANDING_COPY } from '~/i18n/accountCopy';
import type { KenyaSupportContact } from '~/i18n/helpLines';
import { useDial } from '~/ui/actions/useDial';

/** Asks once, then opens the phone's dialler with the contact's first number. */
export function useCall(): (contact: KenyaSupportContact) => Promise<void> {
  const dial = useDial();
  return async ({ displayPhone, shortLabel, phoneNumbers }) => {
    const isMeant = await confirm({
      title: LANDING_COPY.call(displayPhone),
      message: LANDING_COPY.dialMessage(shortLabel),
      cancelLabel: LANDING_COPY.dialCancel,
      confirmLabel: LANDING_COPY.dialOpen,
    });
    // The dialog shows `displayPhone`, but this first entry is what gets dialled, so the contact's
    // data must keep both in step.
    if (isMeant) await dial(phoneNumbers[0]);
  };
}
