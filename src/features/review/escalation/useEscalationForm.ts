import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useCallback, useEffect, useRef, useState } from 'react';
import { isDecoyHeld } from '~/core/decoyHold';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { useKeptWords } from '~/core/useKeptWords';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { getEditedDraft, keepEdits } from '~/features/drafts/open/unsavedEdits';
import { useCompletedReportRedirect } from '~/features/drafts/open/useCompletedReportRedirect';
import { useReportDraftIdentity } from '~/features/drafts/open/useReportDraftIdentity';
import type { EscalationData, ReportDraft } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { getCompletedStepsBeforeConsent } from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { useReportWizardBack } from '~/features/report/useReportWizardBack';
import { getDefaultEscalationPartner, getPartnerAvailabilityFor } from '~/features/support/partners/offeredPartners';
import { buildPartnerSharingChoice, getPartnerSharingFormState } from '~/features/support/partners/partnerChoice';
import { useOfferedPartners } from '~/features/support/partners/useOfferedPartners';
import { ESCALATION_FORM_COPY as COPY } from '~/i18n/escalationCopy';
import { navigateToReportRoute } from '~/navigation/reportNavigation';
import type { ReportStackParamList } from '~/navigation/routes';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { useCorrectionNotice } from '~/ui/states/useCorrectionNotice';
import { hasArrived } from '../consent/consentSending';
import { releaseReplacedConsents } from '../releaseReplacedConsents';
import { useIsMounted } from '../useIsMounted';
import { getValidationRules } from './escalationRules';
import { formValidator } from './formValidator';

export type EscalationFormValues = Required<EscalationData>;
type FormNavigation = NativeStackNavigationProp<ReportStackParamList, 'EscalationForm'>;

const DEFAULTS: EscalationFormValues = {
  redactionLevel: 'light',
  vehiclePlate: '',
  saccoOperator: '',
  contactPreference: 'none',
  alias: '',
};

function toFormValues(stored: EscalationData = {}): EscalationFormValues {
  const given = Object.entries(stored).filter(([, value]) => value);
  return { ...DEFAULTS, ...Object.fromEntries(given) };
}

export function toEscalationData(values: EscalationFormValues): EscalationFormValues {
  const { vehiclePlate, saccoOperator, alias } = values;
  return {
    ...values,
    vehiclePlate: vehiclePlate.trim(),
    saccoOperator: saccoOperator.trim(),
    alias: alias.trim(),
  };
}

export function useEscalationForm() {
  const navigation = useNavigation<FormNavigation>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'EscalationForm'>>();
  const { show } = useToast();
  const correction = useCorrectionNotice();
  const isMounted = useIsMounted();
  const editCompleted = params?.editCompleted === true;
  const identity = useReportDraftIdentity(params?.draftId?.trim() ? params.draftId : undefined, {
    initialStep: 'EscalationForm',
  });
  const draftId = identity.isResolving ? null : identity.draftId;

  const [draft, setDraft] = useState<ReportDraft | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const [values, setValues] = useState(DEFAULTS);
  const [errors, setErrors] = useState<Record<string, string[]>>({});
  const partner = usePartnerChoice(draft);
  const { takeOver } = partner;
  const [savingStep, setSavingStep] = useState<'EscalationForm' | 'ConsentGate' | null>(null);
  const [isSaving, run] = useBusy();
  useCompletedReportRedirect(navigation, draft, { enabled: !editCompleted });

  // The choices are read from the draft once. Before that nothing is saved, because it could lower a stored level of
  // redaction.
  const look = useRef(0);
  const loadFormData = useCallback(async () => {
    look.current += 1;
    const mine = look.current;
    setDraft(null);
    setFailed(false);
    if (!draftId) return;
    try {
      const stored = await getEditedDraft(draftId);
      if (mine !== look.current) return;
      setDraft(stored);
      setFailed(!stored);
      setValues(toFormValues(stored?.escalationData));
      takeOver(stored?.partnerSharing);
    } catch (error) {
      noteFailure('escalation form data load failed', error);
      if (mine === look.current) setFailed(true);
    }
  }, [draftId, takeOver]);
  useEffect(() => {
    void loadFormData();
    return () => {
      look.current += 1;
    };
  }, [loadFormData]);

  // The phone keeps what the form says from the first change on, so there is never anything to remove.
  useKeptWords(draft && JSON.stringify(toEscalationData(values)), async (words) => {
    if (draft) await keepEdits(draft.id, { escalationData: JSON.parse(words) });
  });

  const stepParams = (id: string) => ({ draftId: id, ...(editCompleted && { editCompleted }) });
  const back = useReportWizardBack(
    navigation,
    draftId ? { route: 'ConsentGate', params: stepParams(draftId) } : undefined,
  );

  async function save(currentStep: 'EscalationForm' | 'ConsentGate'): Promise<boolean> {
    if (!draft) {
      show({ ...COPY.unavailable, message: identity.error ?? COPY.unavailable.message, variant: 'warning' });
      return false;
    }
    const sharing = partner.getPartnerSharingUpdate();
    if (sharing === 'invalid') {
      correction.ask({ title: partner.invalidNumber });
      return false;
    }
    setSavingStep(currentStep);
    try {
      const saved = await draftStorage.saveExistingDraft({
        id: draft.id,
        ...(sharing && { partnerSharing: sharing }),
        escalationData: toEscalationData(values),
        selectedPathway: 'escalate',
        completedSteps: getCompletedStepsBeforeConsent('escalate'),
        currentStep,
      });
      if (!saved) throw new Error('Local draft missing for escalation save');
      releaseReplacedConsents(draft.partnerSharing, saved.partnerSharing);
      setDraft(saved);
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
    identity,
    draft,
    hasFailed,
    loadFormData,
    values,
    errors,
    change(next: Partial<EscalationFormValues>) {
      correction.clear();
      setErrors((before) => Object.fromEntries(Object.entries(before).filter(([field]) => !(field in next))));
      setValues((before) => ({ ...before, ...next }));
    },
    partner,
    savingStep: isSaving ? savingStep : null,
    back,
    saveFormData: () =>
      run(async () => {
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
        if (!(await save('ConsentGate')) || !draftId || !isMounted() || isDecoyHeld()) return;
        navigateToReportRoute(navigation, 'ConsentGate', stepParams(draftId));
      }),
  };
}

/** Who else may see the report: one partner, if the person wants that. */
function usePartnerChoice(draft: ReportDraft | null) {
  const stored = draft?.partnerSharing;
  const allOffered = useOfferedPartners();
  const offered = draft && hasArrived(draft) ? [] : allOffered;
  const partners = offered.filter(({ pathways }) => pathways.includes('escalate'));
  const [pickedId, setPickedId] = useState<string | null>(null);
  const [form, setForm] = useState(() => getPartnerSharingFormState(null));
  const [phoneError, setPhoneError] = useState<string>();

  const isPickedOffered = partners.some(({ stableId }) => stableId === pickedId);
  const partnerId = isPickedOffered ? pickedId : getDefaultEscalationPartner(offered, stored?.partnerStableId);
  const availability = getPartnerAvailabilityFor(offered, partnerId, 'escalate');
  const { invalidNumber } = getPartnerSharingCopyFor(partnerId).callback;

  return {
    partners,
    partnerId,
    availability,
    form,
    phoneError,
    invalidNumber,
    takeOver: useCallback((sharing: PartnerSharing | undefined) => {
      setPickedId(sharing?.partnerStableId ?? null);
      setForm(getPartnerSharingFormState(sharing));
      setPhoneError(undefined);
    }, []),
    pick(id: string) {
      if (id === partnerId) return;
      setPickedId(id);
      setForm(getPartnerSharingFormState(stored?.partnerStableId === id ? stored : null));
      setPhoneError(undefined);
    },
    changeForm(next: typeof form) {
      setForm(next);
      setPhoneError(undefined);
    },
    /** The value to store; `null` while no partner accepts reports. */
    getPartnerSharingUpdate(): PartnerSharing | null | 'invalid' {
      if (!partnerId || !availability.routing) return null;
      const choice = buildPartnerSharingChoice(stored, form, availability, partnerId);
      setPhoneError(choice.ok ? undefined : invalidNumber);
      return choice.ok ? choice.sharing : 'invalid';
    },
  };
}

export type EscalationForm = ReturnType<typeof useEscalationForm>;
