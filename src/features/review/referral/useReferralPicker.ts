// The logic for choosing a support provider. What the person has set on the screen is kept; everything else follows the
// stored draft and the directory.

import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import {
  isRuntimeConfigHydrated,
  isRuntimeConfigUnanswered,
  subscribeToRuntimeConfig,
  subscribeToRuntimeConfigHydrated,
} from '~/core/config/runtimeConfig';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { useOnline } from '~/core/onlineStatus';
import { useIsHere } from '~/core/useIsHere';
import { getPartnerConsentEntry, getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { useCompletedReportRedirect } from '~/features/drafts/open/useCompletedReportRedirect';
import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import { staysAgreedTo } from '~/features/drafts/record/consentedReport';
import type { ReferralChannel, ReportDraft } from '~/features/drafts/record/draftRecord';
import { isCallWanted, type PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { isUntouchedReferral, REPORT_STEPS_BEFORE_CONSENT } from '~/features/drafts/record/wizardSteps';
import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { useReportWizardBack } from '~/features/report/useReportWizardBack';
import {
  getAvailableReferralChannels,
  isProviderContactActionable,
} from '~/features/support/directory/referralContact';
import { buildReferralDraftUpdate } from '~/features/support/directory/referralSelection';
import type { SupportProvider } from '~/features/support/directory/supportProvider';
import {
  getPartnerAvailabilityFor,
  shouldOfferPartnerSharingForProvider,
} from '~/features/support/partners/offeredPartners';
import {
  buildPartnerSharingChoice,
  getPartnerSharingFormState,
  isSameDecision,
  type PartnerSharingFormState,
} from '~/features/support/partners/partnerChoice';
import { getPartnerDisplayName } from '~/features/support/partners/partnerTimeline';
import { PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import { PARTNER_NOT_KNOWN_YET_COPY, PARTNER_PROVIDER_NOT_READY_COPY } from '~/i18n/partnerCopy';
import { CHANNEL_LABELS } from '~/i18n/referralCopy';
import { REFERRAL_PICKER_COPY } from '~/i18n/referralPickerCopy';
import { SUPPORT_CONTENT_COPY } from '~/i18n/supportCopy';
import { navigateToReportRoute } from '~/navigation/reportNavigation';
import type { ReportStackParamList } from '~/navigation/routes';
import { useUnsavedWorkGuard } from '~/navigation/useUnsavedWorkGuard';
import { useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { useBusy } from '~/ui/actions/useBusy';
import { useCorrectionNotice } from '~/ui/states/useCorrectionNotice';
import { isSharingSettled } from '../consent/consentSending';
import { saveChoices } from '../saveChoices';
import { usePartnersNow } from '../usePartnersNow';
import { useRuntimeConfigHydrated } from '../useRuntimeConfigHydrated';
import { useStoredReport } from '../useStoredReport';
import { useTakeBack } from '../useTakeBack';
import { buildPrivateReferralSaveUpdate, getReferralFallbackReason, isContactNumber } from './referralFallback';
import { useProviderCatalog } from './useProviderCatalog';

const COPY = REFERRAL_PICKER_COPY.toasts;
type PickerNavigation = NativeStackNavigationProp<ReportStackParamList, 'ReferralPicker'>;

/** What the person has chosen since the screen opened. */
type Picked = {
  /**
   * A key that is missing or undefined falls back to the stored draft; false and an empty text are
   * real choices and win over it.
   */
  providerId?: string;
  channel?: ReferralChannel;
  includeBrief?: boolean;
  fallbackNumber?: string;
  /** Valid only for the chosen provider. */
  form?: PartnerSharingFormState;
};

/** A provider whose contact details are still being reviewed is saved without a contact channel. */
export function canSaveProviderWithoutChannel({ contactStatus }: Pick<SupportProvider, 'contactStatus'>): boolean {
  return contactStatus === 'pending';
}

/**
 * Works out provider, channel, brief and sharing on each render from the stored draft, the
 * directory, the partners on offer and picked, so nothing derived has to be kept in step.
 * Selecting a provider or channel only fills picked; the three handlers at the end write to the
 * draft through store.
 */
export function useReferralPicker() {
  const navigation = useNavigation<PickerNavigation>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'ReferralPicker'>>();
  const { show, dismiss } = useToast();
  const choiceNotice = useRef<string>(null);
  const correction = useCorrectionNotice();
  const { isOnline } = useOnline();
  const isHere = useIsHere();
  const offered = usePartnersNow();
  const isRoutingDecided = useRuntimeConfigHydrated();
  const isFirstQuestionOver = useSyncExternalStore(subscribeToRuntimeConfigHydrated, isRuntimeConfigHydrated);
  const isServerSilent = useSyncExternalStore(subscribeToRuntimeConfig, isRuntimeConfigUnanswered);
  const shownPartners = useRef(offered);
  // The ref starts with the first list, so the shield isn't raised on mount, only after the list
  // has changed.
  useEffect(() => {
    // A listing that can be chosen now comes first, and the others move.
    if (shownPartners.current !== offered) shieldForAMoment();
    shownPartners.current = offered;
  }, [offered]);
  const listings = useProviderCatalog();
  const mayCallInstead = !listings.isLoading && (isRoutingDecided || isFirstQuestionOver);
  useEffect(() => {
    // The button that leads on may have become the one that calls.
    if (mayCallInstead) shieldForAMoment();
  }, [mayCallInstead]);
  const { items, source, lastUpdated } = listings.catalog;

  const editCompleted = params?.editCompleted === true;
  const report = useStoredReport(params?.draftId?.trim() ? params.draftId : undefined, 'ReferralPicker');
  const { draft, draftId } = report;
  const [picked, setPicked] = useState<Picked>({});
  const [phoneError, setPhoneError] = useState<string>();
  const [numberError, setNumberError] = useState<string>();
  const [isSaving, run] = useBusy();
  const takeBack = useTakeBack(draft, 'referral', report.hold);
  useCompletedReportRedirect(navigation, draft, { enabled: !editCompleted });

  // What was decided about the partner on a later page counts.
  const [shown, setShown] = useState(draft);
  // State is set while rendering, and shown takes the new draft first, so the next pass doesn't
  // come here again. The first draft to arrive drops nothing, because shown was still empty. Later
  // ones drop the form only if the stored sharing changed and the form holds another decision.
  if (draft !== shown) {
    setShown(draft);
    const isSame = JSON.stringify(shown?.partnerSharing) === JSON.stringify(draft?.partnerSharing);
    const stored = getPartnerSharingFormState(draft?.partnerSharing);
    if (shown && !isSame && !(picked.form && isSameDecision(picked.form, stored))) {
      // Removes the key and doesn't set it to undefined: continueToReview counts the keys of
      // picked to see whether anything was changed.
      setPicked(({ form: _, ...others }) => others);
    }
  }

  const isPartner = (provider: SupportProvider | null) => shouldOfferPartnerSharingForProvider(provider, offered);
  // An offered partner can be chosen even if its own contact isn't actionable; sharing then has to
  // reach it.
  const isChoosable = (provider: SupportProvider) => isPartner(provider) || isProviderContactActionable(provider);
  const whyNotChoosable = ({ id }: SupportProvider) =>
    isServerSilent && getPartnerConsentEntry(id) ? PARTNER_NOT_KNOWN_YET_COPY : PARTNER_PROVIDER_NOT_READY_COPY;
  // WhatsApp needs a connection; the other listed channels stay usable offline.
  const isUsable = (provider: SupportProvider, channel: ReferralChannel) =>
    getAvailableReferralChannels(provider).includes(channel) && (isOnline || channel !== 'whatsapp');

  const storedId = draft?.referralSelection?.providerId ?? draft?.selectedProvider;
  // A stored provider that can't be chosen any more gives null, the same as no choice. So does a
  // catalogue that is still empty while loading.
  const provider =
    items.find((listing) => listing.id === (picked.providerId ?? storedId) && isChoosable(listing)) ?? null;
  const storedChannel = draft ? chosenChannel(draft) : undefined;
  // The stored channel belongs to the stored provider. With A and WhatsApp stored, picking B gives
  // undefined and not WhatsApp, even if B lists it too.
  const wantedChannel = picked.channel ?? (provider?.id === storedId ? storedChannel : undefined);
  const listedChannel =
    provider && wantedChannel && getAvailableReferralChannels(provider).includes(wantedChannel)
      ? wantedChannel
      : undefined;
  // Empty while the chosen channel can't be used; listedChannel keeps it, so it comes back with
  // the connection.
  const channel = provider && listedChannel && isUsable(provider, listedChannel) ? listedChannel : undefined;
  const canTakeBrief = provider !== null && isChoosable(provider);
  // Taking the brief out gives false, which ?? keeps; a stored true counts only while there is a
  // provider to take it.
  const includeBrief = picked.includeBrief ?? (canTakeBrief && draft?.includeBrief === true);
  // Clearing the field gives an empty text, which ?? keeps, so the stored number doesn't come back
  // while typing.
  const fallbackNumber = picked.fallbackNumber ?? draft?.fallbackNumber ?? '';
  const storedSharing = draft?.partnerSharing;
  // An agreement is read only for the partner it was given to; for another provider the form
  // starts without the stored answers.
  const storedForm = getPartnerSharingFormState(
    storedSharing?.partnerStableId === provider?.id ? storedSharing : undefined,
  );
  const form = picked.form ?? storedForm;
  // Only numbers that differ from the stored ones would be lost on leaving. A stored 1195 left as
  // it is adds nothing to the guard's text; changed to 1196, it adds '1196'. A callback number
  // counts only while a callback is requested.
  const typedNumbers = [
    form.callbackRequested && form.phoneInput !== storedForm.phoneInput && form.phoneInput,
    fallbackNumber !== (draft?.fallbackNumber ?? '') && fallbackNumber,
  ];
  useUnsavedWorkGuard(navigation, { unsavedText: typedNumbers.filter(Boolean).join() });

  const isPartnerChosen = isPartner(provider);
  const maySetSharing = draft !== null && !isSharingSettled(draft, 'referral');
  const availability = getPartnerAvailabilityFor(offered, provider?.id, 'referral');
  // A stored provider that can't be chosen arrives here as null, so noProviderCanBeChosen decides:
  // with three listings of which none is choosable it is true, with an empty or loading catalogue
  // it is false.
  const fallbackReason = getReferralFallbackReason({
    provider,
    hasUsableChannel:
      provider !== null && getAvailableReferralChannels(provider).some((each) => isUsable(provider, each)),
    partnerRoutingAvailable: availability.routing,
    partnerRoutingPending: !isRoutingDecided,
    providerIsOfferedPartner: isPartnerChosen,
    noProviderCanBeChosen: !listings.isLoading && items.length > 0 && !items.some(isChoosable),
  });
  // A pending provider is ready without a channel. If it is a partner and sharing can still be
  // set, chooseSharing then insists on a request before going on.
  const isReady =
    provider !== null && !fallbackReason && (canSaveProviderWithoutChannel(provider) || channel !== undefined);

  const stepParams = (id: string) => ({ draftId: id, ...(editCompleted && { editCompleted }) });
  const back = useReportWizardBack(
    navigation,
    draft && draftId && !isUntouchedReferral(draft) ? { route: 'ConsentGate', params: stepParams(draftId) } : undefined,
  );
  /** Only the last choice is told, or the notices would cover what is to be chosen next. */
  function tellChoice(title: string, message: string) {
    if (choiceNotice.current) dismiss(choiceNotice.current);
    choiceNotice.current = show({ title, message, variant: 'info' });
  }

  function change(next: Picked) {
    correction.clear();
    setNumberError(undefined);
    // An undefined in next overwrites the earlier pick; selectProvider uses that to clear channel
    // and form.
    setPicked((before) => ({ ...before, ...next }));
  }

  /** Stores the choice in the current draft, and shows an error if that fails. */
  async function store({ id, ...choices }: Partial<ReportDraft> & { id: string }): Promise<boolean> {
    try {
      // A missing draft is turned into an error so that it takes the same path as a failed write:
      // noted, told to the person, and false returned.
      const saved = await saveChoices(id, 'referral', choices);
      if (!saved) throw new Error('The draft of this referral is gone.');
      // The write counts even if the person has left; only the state of the screen is left alone.
      if (isHere()) report.hold(saved);
      return true;
    } catch (error) {
      noteFailure('referral choice could not be saved', error);
      show({ ...COPY.saveFailed, variant: 'error' });
      return false;
    }
  }

  /** `undefined` keeps the stored value. */
  function chooseSharing(): PartnerSharing | null | undefined | 'refused' {
    // Without a provider, or once sharing is settled, the stored agreement isn't touched.
    if (!provider || !maySetSharing) return undefined;
    if (!isPartnerChosen) {
      // null clears an agreement that can't belong to this provider. If the stored partner itself
      // is merely not on offer now, undefined keeps what was agreed.
      const isOfAnother =
        getPartnerConsentEntry(provider.id) === null || storedSharing?.partnerStableId !== provider.id;
      return storedSharing && isOfAnother ? null : undefined;
    }
    const choice = buildPartnerSharingChoice(storedSharing, form, availability, provider.id);
    if (!choice.ok) {
      const { invalidNumber } = getPartnerSharingCopyFor(provider.id).callback;
      setPhoneError(invalidNumber);
      correction.ask({ title: invalidNumber });
      return 'refused';
    }
    // With a channel the person may decline sharing, since they can make contact themselves.
    // Without one, sharing is the only way to the partner, so a form without a request is refused
    // and asked about.
    if (channel || choice.sharing.requested) return choice.sharing;
    correction.ask(COPY.sharingNeeded(getPartnerDisplayName(provider.id) ?? provider.name));
    return 'refused';
  }

  async function continueToReview() {
    if (!draftId || !provider || !isReady) return;
    // Whoever only looked at what they agreed to hasn't changed it.
    if (draft && Object.keys(picked).length === 0 && staysAgreedTo(draft)) {
      return navigateToReportRoute(navigation, 'ConsentGate', stepParams(draftId));
    }
    // Comes before the write, so a refusal stores nothing, neither the provider nor the number.
    const choice = chooseSharing();
    if (choice === 'refused') return;
    // choice has three meanings here: an object is written, null becomes a partnerSharing key
    // holding undefined, and undefined leaves the key out so the stored value stays.
    const isStored = await store({
      ...buildReferralDraftUpdate(draftId, {
        provider,
        channel,
        includeBrief,
        catalogSource: source,
        catalogLastUpdated: lastUpdated,
      }),
      ...(fallbackNumber.trim() && { fallbackNumber: fallbackNumber.trim() }),
      ...(choice !== undefined && { partnerSharing: choice ?? undefined }),
    });
    // The save may end after the person left; then no toast or change of page may follow.
    if (!isStored || !isHere()) return;
    const selected = isCallWanted(choice ?? storedSharing) ? COPY.selectedForCall : COPY.selectedWithout;
    show({
      title: COPY.selected,
      message: channel ? COPY.selectedWith(provider.name, CHANNEL_LABELS[channel]) : selected(provider.name),
      variant: 'success',
    });
    captureMeasurementEvent({
      name: 'referral_select',
      screenId: 'referral-picker',
      taskId: 'referral-selection',
      outcome: 'completed',
    });
    navigateToReportRoute(navigation, 'ConsentGate', stepParams(draftId));
  }

  async function saveNumber() {
    if (!draftId) return;
    if (!isContactNumber(fallbackNumber)) {
      setNumberError(COPY.invalidNumber.message);
      correction.ask(COPY.invalidNumber);
      return;
    }
    const isStored = await store({
      id: draftId,
      selectedPathway: 'referral',
      fallbackNumber: fallbackNumber.trim(),
      includeBrief,
      completedSteps: [...REPORT_STEPS_BEFORE_CONSENT],
      currentStep: 'ReferralPicker',
    });
    if (isStored) show({ ...COPY.numberSaved, variant: 'success' });
  }

  async function savePrivately() {
    if (!draftId) return;
    // partnerSharing is taken out because its undefined stands for cancelling the agreement; it is
    // put back only while sharing may still be set.
    const { partnerSharing, ...update } = buildPrivateReferralSaveUpdate({
      draftId,
      providerId: provider?.id,
      fallbackNumber,
    });
    if (!(await store({ ...update, ...(maySetSharing && { partnerSharing }) }))) return;
    // picked wins over the draft, so a ticked brief or an agreed form would still show after the
    // save if it weren't reset here.
    change({ includeBrief: false, form: getPartnerSharingFormState(null) });
    const { savedTitle: title, savedMessage: message } = SUPPORT_CONTENT_COPY.referral;
    show({ title, message, variant: 'success' });
  }

  function selectProvider(next: SupportProvider) {
    if (!isChoosable(next)) {
      const { message } = REFERRAL_PICKER_COPY.callInstead(PRIMARY_KENYA_GBV_CONTACT.displayPhone);
      tellChoice(whyNotChoosable(next), `${next.name}. ${message}`);
      return;
    }
    // One partner's agreement must never be used for another partner.
    if (next.id !== provider?.id) {
      // Decides about the brief: a partner without an actionable contact starts with the brief
      // off, and other providers keep what was picked.
      const isReachable = isProviderContactActionable(next);
      change({
        providerId: next.id,
        channel: undefined,
        form: undefined,
        ...(!isReachable && { includeBrief: false }),
      });
    }
    setPhoneError(undefined);
    tellChoice(COPY.selected, next.name);
  }

  // null means there is nothing to ask: sharing is settled, there is no draft, or the chosen
  // provider isn't a partner on offer.
  const sharing =
    maySetSharing && isPartnerChosen && provider
      ? {
          partnerStableId: provider.id,
          form,
          callbackAvailable: availability.callback,
          phoneError,
          /** Without a channel to contact, nothing else reaches the partner. */
          isNeeded: !isProviderContactActionable(provider),
          isJustChosen: picked.providerId !== undefined,
          // Shows the new answer at once and passes next to takeBack, because form still holds the
          // old answer in this render.
          changeForm(next: PartnerSharingFormState) {
            change({ form: next });
            setPhoneError(undefined);
            void takeBack(provider.id, next);
          },
        }
      : null;

  return {
    ...listings,
    missing: report.missing,
    draft,
    isSaving,
    isOpening: report.isReading && !draft,
    canSave: draft !== null && !report.isReading,
    hasFailed: report.hasFailed,
    readAgain: report.readAgain,
    isOnline,
    provider,
    channel,
    /** The chosen way of contact, also while it lacks a connection. */
    listedChannel,
    includeBrief,
    fallbackNumber,
    numberError,
    fallbackReason,
    /** The app has asked the server once since it was opened, whatever came of it. */
    isFirstQuestionOver,
    isReady,
    isChoosable,
    whyNotChoosable,
    isUsable,
    selectProvider,
    chooseChannel(next: SupportProvider, nextChannel: ReferralChannel) {
      // Choosing a channel on another listing chooses that provider too, so one tap is enough; the
      // form is dropped then, as it spoke of the former partner.
      change({
        providerId: next.id,
        channel: nextChannel,
        ...(next.id !== provider?.id && { form: undefined }),
      });
      tellChoice(COPY.channel, CHANNEL_LABELS[nextChannel]);
    },
    change,
    sharing,
    isContactReady: params?.contactReady === true,
    back,
    // The three handlers share one run from useBusy, which comes with the isSaving that the button
    // shows as loading.
    handleContinue: () => run(continueToReview),
    handleSaveFallback: () => run(saveNumber),
    handleSavePrivately: () => run(savePrivately),
  };
}

export type ReferralPicker = ReturnType<typeof useReferralPicker>;
