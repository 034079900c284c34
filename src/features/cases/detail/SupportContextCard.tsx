/*
 * Shows which support provider a report names and, while its listing is current, offers to contact
 * it. The provider comes from the full referral if there is one, or else from the bare name, so
 * the two provider groups exclude each other. `contactLink` decides whether the contact button
 * appears, and the link is opened only after the person confirms a dialog.
 */
import { showAlert } from '~/core/dialogs/dialogs';
import type { ReferralSelection } from '~/features/drafts/record/draftRecord';
import { buildReferralContactUrl } from '~/features/support/directory/referralContact';
import { buildReferralCaseSupportDetails } from '~/features/support/directory/referralDetails';
import { CASE_SUPPORT_COPY as COPY } from '~/i18n/casesCopy';
import { CHANNEL_LABELS } from '~/i18n/referralCopy';
import { Button } from '~/ui';
import { useContactLink } from '~/ui/actions/useContactLink';
import type { CaseValues } from './caseValues';
import { DetailCard, Group, Note } from './DetailCard';

/** `null` also for an expired listing: its number may belong to somebody else by now. */
function contactLink({ selectedChannel, phone, listingExpiresAt }: ReferralSelection): string | null {
  // A listing without an expiry date counts as current. A date that can't be parsed gives NaN, the
  // comparison is then false, and the listing counts as expired.
  const isCurrent = !listingExpiresAt || Date.parse(listingExpiresAt) > Date.now();
  return selectedChannel && isCurrent ? buildReferralContactUrl(selectedChannel, phone) : null;
}

type Props = {
  values: CaseValues;
  /** The provider named here has it. */
  isReceived: boolean;
  onOpenTips: () => void;
};

export function SupportContextCard({ values, isReceived, onOpenTips }: Props) {
  const contact = useContactLink();
  const { source, referral, providerName, channel, immediateHelp } = values;
  // A channel alone isn't enough to show the card; it needs a referral, a provider's name or a
  // "yes" to immediate help.
  if (source.isAnonymousMapRecord || !(referral || providerName || immediateHelp)) return null;
  const link = referral && contactLink(referral);
  // The empty label never reaches the button, because without a selected channel there is no link
  // either.
  const channelLabel = referral?.selectedChannel ? CHANNEL_LABELS[referral.selectedChannel] : '';

  // The "no receipt" note is filtered out by its exact text, so the referral details must use this
  // same copy string, or the note would stay after the provider has the report.
  return (
    <DetailCard
      title={COPY.title}
      icon="heart-outline"
      action={<Button title={COPY.tips} variant="ghost" size="sm" flush onPress={onOpenTips} />}
    >
      {referral && (
        <Group
          label={COPY.provider}
          notes={buildReferralCaseSupportDetails(referral).filter((note) => !isReceived || note !== COPY.noReceipt)}
        />
      )}
      {link && (
        <Button
          title={COPY.open(channelLabel)}
          variant="outline"
          onPress={() =>
            showAlert(COPY.openQuestion(channelLabel), COPY.openMessage, [
              { text: COPY.cancel, style: 'cancel' },
              { text: COPY.openAction, onPress: () => void contact(link, { ...COPY.openFailed, variant: 'error' }) },
            ])
          }
        />
      )}
      {!referral && providerName && (
        <Group
          label={COPY.provider}
          value={providerName}
          notes={[channel && COPY.channel(channel), !isReceived && COPY.noReceipt]}
        />
      )}
      {immediateHelp && <Note text={COPY.immediateHelp} />}
      {!isReceived && <Note text={COPY.reviewOnly} />}
    </DetailCard>
  );
}
