/*
 * Shows one listing in full in a bottom sheet, with buttons to close, call or select. The listing
 * is turned into label and value pairs, which Part prints in three sections, followed by the
 * titles of the sources if there are any. Selecting goes through the picker, which also says
 * whether the listing may be chosen and where the catalog came from. The sheet is open for as long
 * as it is mounted, so the caller has to remove it when onClose runs.
 */
import { StyleSheet, View } from 'react-native';
import { formatCatalogTimestamp } from '~/features/support/directory/formatCatalogTimestamp';
import {
  getProviderAvailabilityLabel,
  getProviderCoverageLabel,
  getProviderReviewLabel,
} from '~/features/support/directory/listingLabels';
import type { SupportProvider } from '~/features/support/directory/supportProvider';
import { PROVIDER_DETAILS_COPY as COPY } from '~/i18n/referralPickerCopy';
import { Button, Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { useCall } from './useCall';
import type { ReferralPicker } from './useReferralPicker';

/**
 * A value may be one text, a list or nothing. Callers can pass a field as it is, since Part joins
 * lists and drops empty values.
 */
type Line = [label: string, value: string | readonly string[] | undefined];

/** Everything the directory knows about one provider. */
export function ProviderDetails({
  listing,
  picker,
  onClose,
}: {
  listing: SupportProvider;
  picker: ReferralPicker;
  onClose: () => void;
}) {
  const { colors } = useTheme();
  const call = useCall();
  const { source, lastUpdated } = picker.catalog;
  const { scope, coverage, privacy } = COPY;
  const { metadata, phone } = listing;
  // Only the title of the button depends on this. Pressing it for a provider already selected
  // selects it again and closes the sheet.
  const isSelected = picker.provider?.id === listing.id;
  // Names the origin of the catalog. The privacy section adds the time of the last update after a
  // dot if one is known, and shows the origin alone if lastUpdated is null.
  const from = privacy.sources[source];
  // Built apart from the content because SheetContent takes it as a prop. The call button needs
  // both a phone number and a verified contact status; a pending listing with a number gets none.
  const footer = (
    <SheetFooter>
      <Button title={COPY.close} variant="outline" size="sm" onPress={onClose} />
      {phone && listing.contactStatus === 'verified' && (
        <Button
          title={COPY.call}
          variant="outline"
          size="sm"
          icon={<Icon name="call-outline" size={18} color={colors.foreground} />}
          onPress={() => void call(phone)}
        />
      )}
      <Button
        title={isSelected ? COPY.selected : COPY.select}
        size="sm"
        disabled={!picker.isChoosable(listing)}
        onPress={() => {
          // The choice is passed on before the sheet closes. Unlike the card, this button is
          // disabled for a listing that cannot be chosen, so no explanation is needed here.
          picker.selectProvider(listing);
          onClose();
        }}
      />
    </SheetFooter>
  );
  // There is no open state in here: when the sheet reports that it was closed, for example by a
  // gesture, that is passed on as onClose, just like the button in the footer.
  return (
    <Sheet open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <SheetContent snapPoints={SNAP_POINTS} footer={footer}>
        <SheetHeader>
          <SheetTitle>{listing.name}</SheetTitle>
          <SheetDescription>{getProviderReviewLabel(listing)}</SheetDescription>
        </SheetHeader>
        <View style={styles.sections}>
          <Part
            title={scope.title}
            lines={[
              [scope.services, listing.services],
              [scope.languages, listing.languages],
              [scope.safetyPhrase, listing.safetyPhrase],
            ]}
          />
          <Part
            title={coverage.title}
            lines={[
              [coverage.location, getProviderCoverageLabel(listing)],
              [coverage.hours, getProviderAvailabilityLabel(listing)],
              [coverage.eligibility, listing.eligibility],
              [coverage.phone, phone],
            ]}
            note={phone ? undefined : coverage.noPhone}
          />
          <Part
            title={privacy.title}
            note={privacy.note}
            lines={[
              [privacy.review, metadata.reviewStatus],
              [privacy.catalogNote, metadata.notes],
              [privacy.pack, listing.packVersion],
              [privacy.expires, formatCatalogTimestamp(listing.expiresAt)],
              [privacy.source, lastUpdated ? `${from} • ${formatCatalogTimestamp(lastUpdated)}` : from],
            ]}
          />
          {metadata.sources.length > 0 && (
            <View style={styles.part}>
              <AppText accessibilityRole="header" type="titleSmall">
                {COPY.sources}
              </AppText>
              {metadata.sources.map(({ title }) => (
                <View key={title} style={styles.source}>
                  <Icon name="link-outline" size={16} color={colors.textSecondary} />
                  <AppText type="bodySmall" style={styles.grow}>
                    {title}
                  </AppText>
                </View>
              ))}
            </View>
          )}
        </View>
      </SheetContent>
    </Sheet>
  );
}

/**
 * Kept outside the component so that each render passes the same array. Standing below its use
 * does no harm, as it is read only when the component renders, after the module has loaded.
 */
const SNAP_POINTS = [0.9];

/**
 * Prints a heading, then the note if there is one, then the lines. Labels serve as keys, so they
 * have to differ within one part.
 */
function Part({ title, lines, note }: { title: string; lines: readonly Line[]; note?: string }) {
  return (
    <View style={styles.part}>
      <AppText accessibilityRole="header" type="titleSmall">
        {title}
      </AppText>
      {note && (
        <AppText type="bodySmall" tone="textSecondary">
          {note}
        </AppText>
      )}
      {lines.map(([label, value]) => {
        // Brings all forms of a value to one text: "Nairobi" stays "Nairobi", ["EN", "SW"] becomes
        // "EN, SW", and undefined or an empty list becomes "". An empty text yields no row, so no
        // label stands without a value.
        const text = [value ?? []].flat().join(', ');
        return (
          text && (
            <AppText key={label} type="bodySmall">
              <AppText style={styles.label}>{`${label}: `}</AppText>
              {text}
            </AppText>
          )
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  sections: { gap: spacing.md },
  part: { gap: spacing.xxs },
  source: { flexDirection: 'row', gap: spacing.xs },
  grow: { flex: 1 },
  label: { fontWeight: '700' },
});
