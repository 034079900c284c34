/*
 * Runs the escalation form: it takes in a stored report, holds what is typed, and either saves the
 * choices or saves them and moves on to consent. Stored changes come in through `followStored`,
 * which merges them with the edits made here; edits go out through `describeUnsaved` as text that
 * is kept with the draft until a save clears it. `usePartnerChoice` matches the partner half of
 * the form against the partners offered now. Saving and reviewing share `save`, but only reviewing
 * validates the fields first.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useState } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { useIsHere } from '~/core/useIsHere';
import { useKeptWords } from '~/core/useKeptWords';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { keepEdits } from '~/features/drafts/open/unsavedEdits';
import { useCompletedReportRedirect } from '~/features/drafts/open/useCompletedReportRedirect';
import { staysAgreedTo } from '~/features/drafts/record/consentedReport';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { getCompletedStepsBeforeConsent } from '~/features/drafts/record/wizardSteps';
import { useReportWizardBack } from '~/features/report/useReportWizardBack';
import { getDefaultEscalationPartner, getPartnerAvailabilityFor } from '~/features/support/partners/offeredPartners';
import {
  buildPartnerSharingChoice,
  getPartnerSharingFormState,
  isSameDecision,
} from '~/features/support/partners/partnerChoice';
import { CONSENT_GATE_COPY } from '~/i18n/consentCopy';
import { ESCALATION_FORM_COPY as COPY } from '~/i18n/escalationCopy';
import { navigateToReportRoute } from '~/navigation/reportNavigation';
import type { ReportStackParamList } from '~/navigation/routes';
import { useUnsavedWorkGuard } from '~/navigation/useUnsavedWorkGuard';
import { accessibility } from '~/phone/accessibility';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { useCorrectionNotice } from '~/ui/states/useCorrectionNotice';
import { hasArrivedAs, isSharingSettled } from '../consent/consentSending';
import { saveChoices } from '../saveChoices';
import { usePartnersNow } from '../usePartnersNow';
import { useStoredReport } from '../useStoredReport';
import { useTakeBack } from '../useTakeBack';
import { getValidationRules } from './escalationRules';
import { formValidator } from './formValidator';
import {
  describeUnsaved,
  type EscalationFormState,
  type EscalationFormValues,
  openEscalationForm,
  type PartnerFormValues,
  toEscalationData,
  toFormValues,
  toPartnerForm,
} from './unsavedEscalation';

type FormNavigation = NativeStackNavigationProp<ReportStackParamList, 'EscalationForm'>;

export function useEscalationForm() {
  const navigation = useNavigation<FormNavigation>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'EscalationForm'>>();
  const { show } = useToast();
  const correction = useCorrectionNotice();
  const isHere = useIsHere();
  const editCompleted = params?.editCompleted === true;
  // An id of nothing but spaces counts as no id.
  const report = useStoredReport(params?.draftId?.trim() ? params.draftId : undefined, 'EscalationForm');
  const { draft, draftId, isReading, hasFailed, missing, readAgain, hold } = report;
  const [state, setState] = useState<EscalationFormState | null>(null);
  const [errors, setErrors] = useState<Record<string, string[]>>({});
  const [savingStep, setSavingStep] = useState<'EscalationForm' | 'ConsentGate' | null>(null);
  const [isSaving, run] = useBusy();
  useCompletedReportRedirect(navigation, draft, { enabled: !editCompleted });

  // What is stored is taken over when the form opens, and again where it was changed on another page.
  const [shown, setShown] = useState<ReportDraft | null>(null);
  // State is set while rendering, so React renders again at once with the merged values. Recording
  // the draft in `shown` ends the loop, and `followStored` still gets the previous draft, because
  // `shown` changes only with the next render.
  if (draft && draft !== shown) {
    setShown(draft);
    setState((before) => followStored(before, shown, draft));
  }
  // Until a draft has come in, the defaults are shown; edits are dropped as long as `state` is
  // null.
  const { values, partner: partnerValues } = state ?? openEscalationForm({});
  const takeBack = useTakeBack(draft, 'escalate', hold);
  const partner = usePartnerChoice(draft, partnerValues, (next) => {
    setState((before) => before && { ...before, partner: next });
    if (next.pickedId) void takeBack(next.pickedId, next.form);
  });

  // Empty when the form says what is stored. The same text decides what is kept, what the guard is
  // told and whether `save` may skip writing.
  const unsavedText = draft && state ? describeUnsaved(draft, state) : '';
  const forget = useKeptWords(draft && unsavedText, async (words) => {
    if (draft) await keepEdits(draft.id, { unsavedEscalation: words || undefined });
  });
  useUnsavedWorkGuard(navigation, { unsavedText }, forget);

  const stepParams = (id: string) => ({ draftId: id, ...(editCompleted && { editCompleted }) });
  const back = useReportWizardBack(
    navigation,
    draftId ? { route: 'ConsentGate', params: stepParams(draftId) } : undefined,
  );

  async function save(currentStep: 'EscalationForm' | 'ConsentGate'): Promise<boolean> {
    if (!draft) {
      show({ ...COPY.unavailable, message: missing ?? COPY.unavailable.message, variant: 'warning' });
      return false;
    }
    // Asked before the shortcut below, so an invalid phone number stops the save even where
    // nothing else was changed.
    const sharing = partner.getPartnerSharingUpdate();
    if (sharing === 'invalid') {
      correction.ask({ title: partner.invalidNumber });
      return false;
    }
    // Whoever only looked at what they agreed to hasn't changed it.
    if (!unsavedText && staysAgreedTo(draft)) return true;
    setSavingStep(currentStep);
    try {
      // When `sharing` is null its key is left out, rather than handing over a null as if it were
      // a decision. The unsaved text is cleared in the same call that stores the values it
      // described.
      const saved = await saveChoices(draft.id, 'escalate', {
        ...(sharing && { partnerSharing: sharing }),
        escalationData: toEscalationData(values),
        unsavedEscalation: undefined,
        selectedPathway: 'escalate',
        completedSteps: getCompletedStepsBeforeConsent('escalate'),
        currentStep,
      });
      // A missing result is thrown so that it takes the path of a failed write: it is noted, told
      // in a toast and answered with `false`.
      if (!saved) throw new Error('Local draft missing for escalation save');
      hold(saved);
      return true;
    } catch (error) {
      noteFailure('escalation form save failed', error);
      show({ ...(currentStep === 'ConsentGate' ? COPY.prepareFailed : COPY.saveFailed), variant: 'error' });
      return false;
    } finally {
      setSavingStep(null);
    }
  }

  return {
    missing,
    draft,
    isReading,
    hasFailed,
    readAgain,
    values,
    errors,
    change(next: Partial<EscalationFormValues>) {
      correction.clear();
      // Only the errors of the fields being edited go away; the others stand until the next
      // validation.
      setErrors((before) => Object.fromEntries(Object.entries(before).filter(([field]) => !(field in next))));
      setState((before) => before && { ...before, values: { ...before.values, ...next } });
    },
    partner,
    savingStep: isSaving ? savingStep : null,
    back,
    saveFormData: () =>
      run(async () => {
        // The fields aren't validated here, so a half-filled form can be saved; among the inputs,
        // only an invalid partner phone number stops it.
        if (await save('EscalationForm')) show({ title: COPY.savedToast, variant: 'success' });
      }),
    reviewConsent: () =>
      run(async () => {
        const validation = formValidator.validateForm(values, getValidationRules(values));
        setErrors(validation.errors);
        if (!validation.isValid) {
          correction.ask({ title: validation.firstError ?? COPY.fixErrors });
          return;
        }
        // `isHere` is asked after the save has ended, as the page may have been left meanwhile.
        // The choices stay saved, and only the move to consent is dropped.
        if (!(await save('ConsentGate')) || !draftId || !isHere()) return;
        navigateToReportRoute(navigation, 'ConsentGate', stepParams(draftId));
        accessibility.announce(CONSENT_GATE_COPY.title);
      }),
  };
}

/** What was decided on another page counts; what was typed here and isn't touched by that stays. */
function followStored(
  state: EscalationFormState | null,
  before: ReportDraft | null,
  now: ReportDraft,
): EscalationFormState {
  // On the first draft, or on another report, there are no edits here to merge, so the form opens
  // from the draft and its kept unsaved text.
  if (!state || before?.id !== now.id) return openEscalationForm(now);
  // Compared by content, because a draft that was read again can hold equal data in new objects.
  const isSame = (field: 'escalationData' | 'partnerSharing') =>
    JSON.stringify(before[field]) === JSON.stringify(now[field]);
  const stored = toPartnerForm(now);
  // If the stored decision is unchanged or agrees with the form, the partner form stays as it was
  // typed; otherwise the stored one replaces it.
  const isDecided = isSame('partnerSharing') || isSameDecision(state.partner.form, stored.form);
  // Saving stores whose switch it was, also where nobody was picked here.
  const isPicked = state.partner.pickedId !== toPartnerForm(before).pickedId;
  // With nobody picked, `pickedId` is null on both sides, so the id that a save stored is taken
  // over. If `a` was picked here while `b` was stored before, `a` stays as long as the decision is
  // the same.
  return {
    values: isSame('escalationData') ? state.values : toFormValues(now),
    partner: isDecided ? { ...state.partner, pickedId: (isPicked ? state.partner : stored).pickedId } : stored,
  };
}

/** Who else may see the report: one partner, if the person wants that. */
function usePartnerChoice(
  draft: ReportDraft | null,
  { pickedId, form: chosen }: PartnerFormValues,
  change: (next: PartnerFormValues) => void,
) {
  const stored = draft?.partnerSharing;
  const allOffered = usePartnersNow();
  // Once sharing is settled nobody is offered, and the default partner and the availability below
  // are worked out from that empty list too.
  const offered = draft && isSharingSettled(draft, 'escalate') ? [] : allOffered;
  const partners = offered.filter(({ pathways }) => pathways.includes('escalate'));
  const [phoneError, setPhoneError] = useState<string>();

  const isPickedOffered = partners.some(({ stableId }) => stableId === pickedId);
  // A pick that is no longer offered gives way to the default, but `pickedId` keeps the old id,
  // which is how `isOfAnother` notices the switch.
  const partnerId = isPickedOffered ? pickedId : getDefaultEscalationPartner(offered, stored?.partnerStableId);
  const availability = getPartnerAvailabilityFor(offered, partnerId, 'escalate');
  const { invalidNumber } = getPartnerSharingCopyFor(partnerId).callback;
  // What one partner was to get is no wish for another.
  const isOfAnother = partnerId !== null && pickedId !== null && pickedId !== partnerId;
  // Stored sharing belongs to one partner; for any other id the form starts from `null`.
  const storedFor = (id: string) => getPartnerSharingFormState(stored?.partnerStableId === id ? stored : null);
  const form = isOfAnother ? storedFor(partnerId) : chosen;

  return {
    partners,
    partnerId,
    availability,
    form,
    /** A report that was sent has no switch any more, and keeps what was chosen. */
    isCallChosen:
      form.callbackRequested && (availability.callback || (draft !== null && hasArrivedAs(draft, 'escalate'))),
    phoneError,
    invalidNumber,
    // Picking the partner already shown does nothing, so what was typed for them isn't replaced by
    // what is stored.
    pick(id: string) {
      if (id === partnerId) return;
      change({ pickedId: id, form: storedFor(id) });
      setPhoneError(undefined);
    },
    // The id of the partner shown goes along with the edit, which makes `isOfAnother` false from
    // then on and lets the choice be stored.
    changeForm(next: typeof form) {
      change({ pickedId: partnerId, form: next });
      setPhoneError(undefined);
    },
    /** The value to store; `null` while no partner accepts reports, or nothing was chosen for the one shown. */
    getPartnerSharingUpdate(): PartnerSharing | null | 'invalid' {
      if (!partnerId || !availability.routing || isOfAnother) return null;
      const choice = buildPartnerSharingChoice(stored, form, availability, partnerId);
      // Each attempt that gets this far sets or clears the message, so a corrected number also
      // removes the old error.
      setPhoneError(choice.ok ? undefined : invalidNumber);
      return choice.ok ? choice.sharing : 'invalid';
    },
  };
}

export type EscalationForm = ReturnType<typeof useEscalationForm>;
