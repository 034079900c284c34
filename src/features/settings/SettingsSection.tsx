/*
 * Draws a labelled card of rows from plain data, with a hairline above each row but the first. Row
 * decides from the data whether it is pressable, which title shows and what a screen reader says.
 * Colours come from the theme, and the pictures give way when useRoomForPictures finds no room for
 * them.
 */
import { StyleSheet, View } from 'react-native';
import { Card } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { AppText } from '~/ui/text/AppText';
import { breakAddress } from '~/ui/text/breakAddress';
import { Icon, type IconName } from '~/ui/text/Icon';
import { SteadyText } from '~/ui/text/SteadyText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, spacing, touchTargets, typography } from '~/ui/theme/tokens';

export type SettingsRow = {
  /**
   * Also the React key of the row, so titles must differ within one section.
   */
  title: string;
  /** Stands in the title's room while the row is busy. */
  busyTitle?: string;
  meta?: string;
  icon: IconName;
  /** A row without an action only shows information. */
  onPress?: () => void;
  disabled?: boolean;
  busy?: boolean;
};

/** Rows in one card under their common name; without rows it doesn't show. */
export function SettingsSection({ label, rows }: { label: string; rows: readonly SettingsRow[] }) {
  const { colors } = useTheme();
  // Stands after useTheme because hooks must run in the same order on every render, even when the
  // rows come and go.
  if (rows.length === 0) return null;
  return (
    <View>
      <AppText accessibilityRole="header" tone="textSecondary" style={styles.label}>
        {label}
      </AppText>
      <Card>
        {rows.map((row, index) => (
          <View key={row.title} style={index > 0 && [styles.divided, { borderTopColor: colors.divider }]}>
            <Row {...row} />
          </View>
        ))}
      </Card>
    </View>
  );
}

function Row({ title, busyTitle = title, meta, icon, onPress, disabled = false, busy = false }: SettingsRow) {
  const { colors } = useTheme();
  const hasRoom = useRoomForPictures();
  const shownTitle = busy ? busyTitle : title;
  // Built from the meta as given, not from the form that breakAddress returns for display.
  // "Account" with the meta "Sign in" is read as "Account. Sign in".
  const label = meta ? `${shownTitle}. ${meta}` : shownTitle;
  // With two titles, SteadyText also gets the one with more characters, so the row can keep its
  // room when they swap. Without a busyTitle both are equal, and plain text is enough.
  const content = (
    <>
      {hasRoom && <Icon name={icon} size={24} color={colors.primary} />}
      <View style={styles.texts}>
        {busyTitle === title ? (
          <AppText type="titleSmall">{title}</AppText>
        ) : (
          <SteadyText type="titleSmall" longest={title.length > busyTitle.length ? title : busyTitle}>
            {shownTitle}
          </SteadyText>
        )}
        {meta && (
          <AppText type="bodyS" tone="textSecondary">
            {breakAddress(meta)}
          </AppText>
        )}
      </View>
      {onPress && hasRoom && <Icon name="chevron-forward" size={18} color={colors.textTertiary} />}
    </>
  );
  // accessible joins the texts into one element for a screen reader. disabled and busy have no
  // effect on such a row.
  if (!onPress) {
    return (
      <View accessible accessibilityLabel={label} accessibilityState={{ disabled: true }} style={styles.row}>
        {content}
      </View>
    );
  }
  // disabled blocks the press, while the accessibility state announces it; busy is only announced,
  // so a caller that wants to block presses must set disabled too.
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      accessibilityLabel={label}
      accessibilityState={{ disabled, busy }}
      pressedStyle={{ backgroundColor: colors.surfaceAlt }}
      style={[styles.row, disabled && styles.disabled]}
    >
      {content}
    </Touchable>
  );
}

const styles = StyleSheet.create({
  label: { ...typography.overline, textTransform: 'uppercase', marginBottom: spacing.xs },
  divided: { borderTopWidth: borders.hairline },
  row: {
    minHeight: touchTargets.row,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.sm,
  },
  texts: { flex: 1 },
  disabled: { opacity: 0.6 },
});
