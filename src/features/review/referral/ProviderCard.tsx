/*
 * Draws one listing as a card whose upper part selects the provider and whose lower part shows
 * badges and actions. The picker holds the selection, so a press goes to it and the card is drawn
 * anew from what it reports. A selected card puts SelectedProvider in its lower part, with contact
 * channels and the choice about the brief; other cards offer only the details. A listing that
 * cannot be chosen stays pressable and says why.
 */
import { StyleSheet, View } from 'react-native';
import { notify } from '~/core/dialogs/dialogs';
import type { ReferralChannel } from '~/features/drafts/record/draftRecord';
import { iconOf } from '~/features/support/directory/kindsOfHelp';
import { getProviderCoverageLabel } from '~/features/support/directory/listingLabels';
import { getAvailableReferralChannels } from '~/features/support/directory/referralContact';
import type { SupportProvider } from '~/features/support/directory/supportProvider';
import { CHANNEL_LABELS } from '~/i18n/referralCopy';
import { PROVIDER_CARD_COPY as COPY } from '~/i18n/referralPickerCopy';
import { SUPPORT_CONTENT_COPY } from '~/i18n/supportCopy';
import { Badge, Button, Card, CardContent, Chip, IconButton, Switch } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, touchTargets } from '~/ui/theme/tokens';
import type { ReferralPicker } from './useReferralPicker';

/**
 * The order of these keys is also the order of the chips on a selected card, since CHANNELS is
 * derived from them.
 */
const CHANNEL_ICONS: Record<ReferralChannel, IconName> = {
  call: 'call-outline',
  whatsapp: 'logo-whatsapp',
  sms: 'chatbubble-outline',
};
/**
 * Object.keys returns plain strings. The cast holds because the Record type above allows exactly
 * the channel names as keys.
 */
export const CHANNELS = Object.keys(CHANNEL_ICONS) as ReferralChannel[];

/**
 * Shortens a label for the narrow chip: "WhatsApp message" becomes "WhatsApp", while "Phone call"
 * has no such ending and stays whole. It depends on the English wording of the labels. The spoken
 * label of the chip still uses the full text.
 */
export const shortChannelLabel = (channel: ReferralChannel) => CHANNEL_LABELS[channel].replace(' message', '');

export function ProviderCard({
  listing,
  picker,
  onDetails,
}: {
  listing: SupportProvider;
  picker: ReferralPicker;
  onDetails: () => void;
}) {
  const { colors } = useTheme();
  // Without room only the leading icon goes. The one at the end stays, so a selected card still
  // shows its check mark.
  const hasRoom = useRoomForPictures();
  // Compared by id, so the card stays selected when a refresh brings a new object for the same
  // provider.
  const isSelected = picker.provider?.id === listing.id;
  // Being not choosable only changes tone, label and accessibility state. The press still reaches
  // picker.selectProvider, which lets the picker answer it.
  const isChoosable = picker.isChoosable(listing);
  // Left undefined for the selected card, which drops the coverage line there; the details sheet
  // still has it.
  const coverage = isSelected ? undefined : getProviderCoverageLabel(listing);
  // Only "cache" and "rollback" earn a badge of their own below, as a warning that the list is a
  // kept one. Other sources add nothing.
  const source = picker.catalog.source;
  const isVerified = listing.contactStatus === 'verified';
  // The spoken name joins name and type, as in "Centre a, GBV center". For a listing that cannot
  // be chosen the reason follows it, so a screen reader gives it without a press.
  const name = `${listing.name}, ${listing.type}`;
  return (
    <Card variant="outlined" selected={isSelected}>
      <Touchable
        onPress={() => picker.selectProvider(listing)}
        accessibilityLabel={isChoosable ? name : `${name}. ${picker.whyNotChoosable(listing)}`}
        accessibilityHint={isChoosable ? COPY.selectHint : undefined}
        accessibilityState={{ selected: isSelected, disabled: !isChoosable }}
        style={styles.header}
      >
        {hasRoom && (
          <Icon
            name={isSelected ? 'checkmark-circle' : iconOf(listing.type)}
            size={24}
            color={isSelected ? colors.primary : isChoosable ? colors.support : colors.textTertiary}
          />
        )}
        <View style={styles.texts}>
          <AppText type="titleSmall" tone={!isChoosable ? 'textSecondary' : undefined}>
            {listing.name}
          </AppText>
          <AppText type="bodySmall" tone="textSecondary">
            {listing.services.slice(0, 2).join(' / ') || listing.type}
          </AppText>
          {!isChoosable && (
            <AppText type="bodySmall" tone="warning">
              {picker.whyNotChoosable(listing)}
            </AppText>
          )}
          {coverage && (
            <AppText type="caption" tone="textSecondary">
              {coverage}
            </AppText>
          )}
        </View>
        <Icon name={isSelected ? 'checkmark' : 'chevron-forward'} size={18} color={colors.textSecondary} />
      </Touchable>
      <CardContent style={styles.content}>
        <View style={styles.line}>
          <Badge variant="secondary">{listing.type}</Badge>
          <Badge variant={isVerified ? 'success' : 'warning'}>{COPY.status[listing.contactStatus]}</Badge>
          {(source === 'cache' || source === 'rollback') && <Badge variant="warning">{COPY.source[source]}</Badge>}
        </View>
        {isSelected ? (
          <SelectedProvider listing={listing} picker={picker} onDetails={onDetails} />
        ) : (
          <DetailsButton name={listing.name} onPress={onDetails} />
        )}
      </CardContent>
    </Card>
  );
}

/**
 * Shared by the unselected card and both forms of the selected one. It passes the provider's name
 * as well, since the title is the same on every card.
 */
function DetailsButton({ name, onPress }: { name: string; onPress: () => void }) {
  const { colors } = useTheme();
  return (
    <Button
      title={COPY.details}
      about={name}
      variant="ghost"
      size="sm"
      icon={<Icon name="information-circle-outline" size={18} color={colors.primary} />}
      onPress={onPress}
      flush
    />
  );
}

/**
 * The props type is taken from ProviderCard, so the two cannot drift apart.
 */
function SelectedProvider({ listing, picker, onDetails }: Parameters<typeof ProviderCard>[0]) {
  const { contactsOffPending, contactsOffExpired, infoLabel } = SUPPORT_CONTENT_COPY.referral;
  const available = getAvailableReferralChannels(listing);
  // With no channel to offer, the chips and the switch for the brief are left out. A pending
  // listing with empty channels, for example, gets one line on why contact is off, plus the
  // details button.
  if (available.length === 0) {
    return (
      <>
        <AppText type="bodySmall" tone="warning">
          {listing.contactStatus === 'pending' ? contactsOffPending : contactsOffExpired}
        </AppText>
        <DetailsButton name={listing.name} onPress={onDetails} />
      </>
    );
  }
  // Words the state of a chip for its spoken label. A listing with call and whatsapp but no sms
  // gives "not listed" for sms, whatever the connection is. A listed channel is "available" or
  // "offline" depending on picker.isUsable, the same test that disables the chip, so label and
  // chip agree.
  const stateOf = (channel: ReferralChannel) => {
    if (!available.includes(channel)) return COPY.channelStates.notListed;
    return picker.isUsable(listing, channel) ? COPY.channelStates.available : COPY.channelStates.offline;
  };
  return (
    <>
      <AppText type="labelMedium">{COPY.chooseChannel}</AppText>
      <View style={styles.line}>
        {CHANNELS.map((channel) => (
          <Chip
            key={channel}
            label={shortChannelLabel(channel)}
            leadingIcon={CHANNEL_ICONS[channel]}
            selected={channel === picker.channel}
            disabled={!picker.isUsable(listing, channel)}
            accessibilityLabel={COPY.channelLabel(CHANNEL_LABELS[channel], stateOf(channel), listing.name)}
            onPress={() => picker.chooseChannel(listing, channel)}
          />
        ))}
      </View>
      <AppText type="caption" tone="textSecondary">
        {COPY.phoneVisible}
      </AppText>
      {/* A partner's own card asks about the details. */}
      {!picker.sharing?.form.requested && (
        <View style={styles.brief}>
          <View style={styles.texts}>
            <Switch
              value={picker.includeBrief}
              onValueChange={(includeBrief) => picker.change({ includeBrief })}
              label={COPY.brief.label}
            />
          </View>
          <IconButton
            icon="information-circle-outline"
            accessibilityLabel={infoLabel}
            variant="ghost"
            onPress={() => void notify(COPY.brief)}
          />
        </View>
      )}
      <DetailsButton name={listing.name} onPress={onDetails} />
    </>
  );
}

const styles = StyleSheet.create({
  header: {
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    paddingTop: spacing.sm,
  },
  texts: { flex: 1, gap: 2 },
  content: { gap: spacing.xs },
  line: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  brief: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
});
