// Lets a person choose a provider from the directory, and shows a helpline that needs no choice.
import { useState } from 'react';
import { DraftUnavailable } from '~/features/report/DraftUnavailable';
import { ReportStepFrame } from '~/features/report/ReportStepFrame';
import { ReportWizardProgress } from '~/features/report/ReportWizardProgress';
import { filterReferralProviders } from '~/features/support/directory/filterReferralProviders';
import { buildProviderCatalogStatus } from '~/features/support/directory/providerCatalogStatus';
import type { SupportProvider } from '~/features/support/directory/supportProvider';
import { PartnerSharingOptIn } from '~/features/support/partners/PartnerSharingOptIn';
import { PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import { REFERRAL_PICKER_COPY as COPY } from '~/i18n/referralPickerCopy';
import { FeatureHeader, Input, StatusBanner, TitledCard } from '~/ui';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { Alert, AlertDescription } from '~/ui/states/Alert';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { ReportNotOpened } from '../ReportNotOpened';
import { SendingSoFar } from '../SendingSoFar';
import { ContactReady } from './ContactReady';
import { FallbackCard } from './FallbackCard';
import { FindProvider, NO_CHIPS } from './FindProvider';
import { ProviderCard, shortChannelLabel } from './ProviderCard';
import { ProviderDetails } from './ProviderDetails';
import { useCall } from './useCall';
import { canSaveProviderWithoutChannel, type ReferralPicker, useReferralPicker } from './useReferralPicker';

/**
 * Both the text shown and the number dialled are taken from this one contact record.
 */
const { displayPhone, phoneNumbers } = PRIMARY_KENYA_GBV_CONTACT;

/**
 * Everything about the draft and the choice comes from useReferralPicker; kept here are the
 * search, the open details, the closed notice and how often a listing was pointed to. From these,
 * one button gets four outcomes: call the helpline, save a typed number, continue, or lead the
 * person to a listing that still needs a choice.
 */
export function ReferralPickerScreen() {
  const call = useCall();
  const { colors } = useTheme();
  const picker = useReferralPicker();
  const { catalog, isLoading, isOnline, missing, provider, sharing, draft } = picker;
  const [query, setQuery] = useState('');
  const [chips, setChips] = useState(NO_CHIPS);
  // Holds the listing itself, not its id, so open details keep showing the same data when a
  // refresh replaces the catalogue.
  const [detailed, setDetailed] = useState<SupportProvider | null>(null);
  /** How often somebody wanted to go on and was led to this listing. */
  const [timesLedTo, setTimesLedTo] = useState<Readonly<Record<string, number>>>({});
  const [isOfflineNoticeClosed, setOfflineNoticeClosed] = useState(false);
  // Setting state while rendering doesn't loop here, because the condition is false on the next
  // pass. Being online again forgets the dismissal, so the next loss of connection shows the
  // notice once more.
  if (isOnline && isOfflineNoticeClosed) setOfflineNoticeClosed(false);

  const { isChoosable } = picker;
  const found = filterReferralProviders(catalog.items, query, chips);
  // filter keeps the order, so this moves choosable listings to the front and changes nothing
  // else: A (no), B (yes), C (no), D (yes) becomes B, D, A, C.
  const visible = [...found.filter(isChoosable), ...found.filter((listing) => !isChoosable(listing))];
  const isEmpty = !isLoading && visible.length === 0;
  // An empty list can mean a search without matches as well as an empty catalogue. In both cases a
  // number in the field turns the button into a save, unless the choice is already ready; spaces
  // alone don't count.
  const savesNumber = isEmpty && !picker.isReady && picker.fallbackNumber.trim() !== '';
  const status = isLoading
    ? COPY.find.loadingListings
    : buildProviderCatalogStatus({ ...catalog, isOnline, providerCount: catalog.items.length });

  // Looks at the whole catalogue, not at the search result, so a search without matches doesn't
  // replace choosing by calling.
  const canChoose = !picker.fallbackReason && catalog.items.length > 0;
  // Whether there are listings is still being asked: the button must not become another one under the finger.
  const isChecking = isLoading || (picker.fallbackReason === 'routing-checking' && !picker.isFirstQuestionOver);
  // Calling is what remains when nothing else is possible. With a loaded but empty catalogue and
  // no number typed, fallbackReason is null, canChoose and isChecking are false, and the button
  // calls; once a number is typed, savesNumber takes over.
  const callsInstead = !canChoose && !isChecking && !picker.isReady && !savesNumber;
  // The person's own choice wins while the search still shows it; otherwise it is the first
  // choosable listing, which the sorting above put on top.
  const toChoose = visible.find(({ id }) => id === provider?.id) ?? visible.find(isChoosable);
  // Undefined once the choice is ready, which is how onPress tells leading to a listing from going
  // on.
  const leadsTo = canChoose && !picker.isReady ? toChoose?.id : undefined;
  // True when the chosen channel is on the listing but can't be used now. With WhatsApp chosen and
  // the phone offline, listedChannel is set and channel is undefined, so the reason speaks of the
  // channel and not of a missing choice.
  const lacksConnection = picker.listedChannel !== undefined && !picker.channel;
  const toChooseFirst = lacksConnection ? COPY.channelUnavailable : COPY.chooseFirst;
  const reason = canChoose ? toChooseFirst : COPY.callInstead(displayPhone);

  return (
    <ReportStepFrame
      onBack={picker.back}
      forward={
        callsInstead
          ? {
              title: COPY.callNow(displayPhone),
              onPress: () => void call(phoneNumbers[0]),
            }
          : {
              title: savesNumber ? COPY.saveNumber : COPY.continue,
              // Once the choice was confirmed, the next thing is to contact the provider.
              ...(picker.isContactReady && { variant: 'outline' }),
              loading: picker.isSaving || picker.isOpening,
              disabled: !picker.canSave || (!savesNumber && (isLoading || !(picker.isReady || leadsTo))),
              // leadsTo comes from a visible listing and savesNumber needs an empty list, so the
              // two can't both apply.
              onPress() {
                // A count and not a flag, because a second press for the same listing has to
                // differ from the first: 0, 1, 2.
                if (leadsTo) setTimesLedTo({ ...timesLedTo, [leadsTo]: (timesLedTo[leadsTo] ?? 0) + 1 });
                else void (savesNumber ? picker.handleSaveFallback() : picker.handleContinue());
              },
            }
      }
      reason={picker.isReady || savesNumber || isLoading ? null : reason}
      notices={
        <>
          {draft && <SendingSoFar draftId={draft.id} />}
          {!isOnline && !isOfflineNoticeClosed && (
            <Alert
              variant="warning"
              icon={<Icon name="cloud-offline-outline" size={20} color={colors.warning} />}
              dismissible
              onDismiss={() => setOfflineNoticeClosed(true)}
            >
              <AlertDescription>{status}</AlertDescription>
            </Alert>
          )}
          {picker.notice && (
            <Alert variant="info" dismissible onDismiss={picker.dismissNotice}>
              <AlertDescription>{picker.notice}</AlertDescription>
            </Alert>
          )}
        </>
      }
    >
      <ReportWizardProgress
        draft={draft}
        currentStep="ReferralPicker"
        isSaving={picker.isSaving}
        lastSaved={draft?.updatedAt}
        error={missing}
      />
      {missing && <DraftUnavailable reason={missing} />}
      {picker.hasFailed && <ReportNotOpened onAgain={picker.readAgain} />}
      <Header picker={picker} />
      {picker.isContactReady && provider && <ContactReady provider={provider} channel={picker.listedChannel} />}
      <FindProvider picker={picker} status={status} query={query} onQuery={setQuery} chips={chips} onChips={setChips} />
      {isLoading && catalog.items.length === 0 && (
        <TitledCard variant="outlined" title={COPY.list.loadingTitle} description={COPY.list.loading} />
      )}
      {isEmpty && <EmptyList picker={picker} />}
      {visible.map((listing) => (
        <BroughtIntoView key={listing.id} asked={timesLedTo[listing.id] ?? 0} says={reason.message}>
          <ProviderCard listing={listing} picker={picker} onDetails={() => setDetailed(listing)} />
        </BroughtIntoView>
      ))}
      {!isLoading && picker.fallbackReason && <FallbackCard reason={picker.fallbackReason} picker={picker} />}
      {sharing && <Sharing key={sharing.partnerStableId} sharing={sharing} picker={picker} />}
      <StatusBanner title={COPY.reviewNext} icon="shield-checkmark-outline" tone="consent" />
      {detailed && <ProviderDetails listing={detailed} picker={picker} onClose={() => setDetailed(null)} />}
    </ReportStepFrame>
  );
}

function Sharing({
  sharing,
  picker: { includeBrief, change },
}: {
  sharing: NonNullable<ReferralPicker['sharing']>;
  picker: ReferralPicker;
}) {
  const card = (
    <PartnerSharingOptIn
      pathway="referral"
      partnerStableId={sharing.partnerStableId}
      value={sharing.form}
      onChange={sharing.changeForm}
      callbackAvailable={sharing.callbackAvailable}
      phoneError={sharing.phoneError}
      isNeeded={sharing.isNeeded}
      details={{ included: includeBrief, onChange: (included) => change({ includeBrief: included }) }}
    />
  );
  // Wrapped only for a provider picked on this screen; with a stored choice the card is drawn in
  // place.
  return sharing.isJustChosen ? <BroughtIntoView>{card}</BroughtIntoView> : card;
}

function Header({ picker: { provider, channel, isLoading, catalog } }: { picker: ReferralPicker }) {
  const { eyebrow, title, ...copy } = COPY.header;
  // Without a channel, a provider whose contact details are pending shows as under review;
  // otherwise the header says that a channel is still needed.
  const withoutChannel = provider && canSaveProviderWithoutChannel(provider) ? copy.review : copy.need;
  return (
    <FeatureHeader
      eyebrow={eyebrow}
      title={title}
      description=""
      icon="headset-outline"
      tone="support"
      stats={[
        { label: copy.provider, value: provider ? copy.set : copy.need, icon: 'business-outline' },
        {
          label: copy.channel,
          value: channel ? shortChannelLabel(channel) : withoutChannel,
          icon: 'chatbubble-outline',
        },
        { label: copy.catalog, value: isLoading ? copy.loading : String(catalog.items.length), icon: 'list-outline' },
      ]}
    />
  );
}

/**
 * The title tells a search without matches from a catalogue that has nothing. Typing goes through
 * change, which also clears the number error, so the message goes away at the first edit.
 */
function EmptyList({ picker: { catalog, fallbackNumber, numberError, change } }: { picker: ReferralPicker }) {
  return (
    <TitledCard
      variant="outlined"
      title={catalog.items.length > 0 ? COPY.list.noMatch : COPY.list.unavailable}
      description={COPY.list.fallback}
    >
      <Input
        accessibilityLabel={COPY.list.fallbackPlaceholder}
        placeholder={COPY.list.fallbackPlaceholder}
        value={fallbackNumber}
        error={numberError}
        keyboardType="phone-pad"
        onChangeText={(text) => change({ fallbackNumber: text })}
      />
    </TitledCard>
  );
}
