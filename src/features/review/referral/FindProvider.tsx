/*
 * Draws the search part of the picker: status line, badge for the provider pack, search field,
 * filter chips and refresh button. Query and chips belong to the caller; each change goes out
 * through onQuery or onChips and comes back as props. Catalog, loading state and refresh come from
 * the picker, and refreshing is disabled without a connection.
 */
import { StyleSheet, View } from 'react-native';
import { LISTING_FILTERS, type ReferralFilterChip } from '~/features/support/directory/filterReferralProviders';
import { REFERRAL_PICKER_COPY } from '~/i18n/referralPickerCopy';
import { Badge, Button, Chip, SearchInput, TitledCard } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import type { ProviderCatalog } from './useProviderCatalog';
import type { ReferralPicker } from './useReferralPicker';

const COPY = REFERRAL_PICKER_COPY.find;

/**
 * The starting state needs one entry for each filter, because a press only flips entries that
 * exist. A filter missing from the array could never be switched on.
 */
export const NO_CHIPS: readonly ReferralFilterChip[] = LISTING_FILTERS.map(({ id }) => ({ id, active: false }));

export function FindProvider({
  picker: { catalog, isLoading, isOnline, refresh },
  status,
  query,
  onQuery,
  chips,
  onChips,
}: {
  picker: ReferralPicker;
  status: string;
  query: string;
  onQuery: (query: string) => void;
  chips: readonly ReferralFilterChip[];
  onChips: (chips: readonly ReferralFilterChip[]) => void;
}) {
  const pack = packBadge(catalog);
  const isOn = (filter: string) => chips.some(({ id, active }) => id === filter && active);
  const isAnyOpen = catalog.items.some(({ isOpen }) => isOpen);
  // "open" is offered only if some listing is open, or if it is already on. Without the second
  // case, a refresh that leaves nothing open would hide the chip while its filter still empties
  // the list.
  const offered = LISTING_FILTERS.filter(({ id }) => id !== 'open' || isAnyOpen || isOn(id));
  return (
    <TitledCard variant="outlined" title={COPY.title} contentStyle={styles.content}>
      <AppText type="bodySmall" tone="textSecondary">
        {status}
      </AppText>
      <Badge variant={pack.isSound ? 'success' : 'warning'}>{pack.label}</Badge>
      <SearchInput
        placeholder={COPY.placeholder}
        value={query}
        autoCorrect={false}
        onChangeText={onQuery}
        clearLabel={COPY.clear}
        onClear={() => onQuery('')}
      />
      <View style={styles.chips}>
        {offered.map(({ id, label }) => (
          <Chip
            key={id}
            label={label}
            selected={isOn(id)}
            onPress={() => onChips(chips.map((chip) => (chip.id === id ? { id, active: !chip.active } : chip)))}
          />
        ))}
      </View>
      <Button
        title={isLoading ? COPY.loading : COPY.refresh}
        variant="outline"
        size="sm"
        loading={isLoading}
        disabled={!isOnline}
        onPress={() => void refresh()}
      />
    </TitledCard>
  );
}

/**
 * Expiry is checked first, so an approved but expired pack reads as expired. Without a pack, trust
 * is undefined and the result is pending.
 */
function packBadge({ providerPack: pack, source }: ProviderCatalog): { label: string; isSound: boolean } {
  if (pack?.freshness === 'expired') return { label: COPY.pack.expired, isSound: false };
  if (pack?.trust !== 'approved') return { label: COPY.pack.pending, isSound: false };
  return { label: source === 'rollback' ? COPY.pack.previous : COPY.pack.verified, isSound: true };
}

const styles = StyleSheet.create({
  content: { gap: spacing.sm },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
});
