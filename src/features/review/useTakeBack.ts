/*
 * Gives a form a function that stores withdrawn choices at once. It compares the form with the
 * stored sharing inside the `saveChoices` callback, where `whatIsLeft` works out the reduced
 * record or `null`. A saved draft goes on to `hold`; a failure is noted and shown as a toast, so
 * callers get no rejection from the saving.
 */
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { isSharingWanted, type PartnerSharing } from '~/features/drafts/record/partnerSharing';
import type { PartnerSharingFormState } from '~/features/support/partners/partnerChoice';
import { CONSENT_GATE_COPY } from '~/i18n/consentCopy';
import { useToast } from '~/ui';
import { confirmAgainIfAsked } from './refuseSharing';
import { saveChoices } from './saveChoices';

/** What is switched off on a form counts at once, without saving the form: the report may already be waiting to be sent. */
export function useTakeBack(
  draft: ReportDraft | null,
  pathway: 'referral' | 'escalate',
  hold: (saved: ReportDraft) => void,
) {
  const { show } = useToast();
  return async (partnerStableId: string, form: PartnerSharingFormState): Promise<void> => {
    // With both switches on, nothing can have been taken back, so the storage is left alone.
    if (!draft || (form.requested && form.callbackRequested)) return;
    try {
      const saved = await saveChoices(draft.id, pathway, (report) => {
        const { partnerSharing: stored } = report;
        const left = stored?.partnerStableId === partnerStableId && whatIsLeft(stored, form);
        // Dropping just the callback skips `confirmAgainIfAsked`. A stored choice for another
        // partner gives `null` too.
        return left ? { partnerSharing: left, ...(!left.requested && confirmAgainIfAsked(report)) } : null;
      });
      if (saved) hold(saved);
    } catch (error) {
      noteFailure('what was taken back on a form could not be stored', error);
      show({ ...CONSENT_GATE_COPY.toasts.choiceFailed, variant: 'error' });
    }
  };
}

/** `null` when nothing was taken back. */
function whatIsLeft(stored: PartnerSharing, form: PartnerSharingFormState): PartnerSharing | null {
  if (!isSharingWanted(stored)) return null;
  if (!form.requested) return { partnerStableId: stored.partnerStableId, requested: false };
  const { callback, ...withoutCall } = stored;
  return callback?.requested && !form.callbackRequested ? withoutCall : null;
}
