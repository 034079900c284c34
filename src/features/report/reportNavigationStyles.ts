import { StyleSheet } from 'react-native';
import { borders, layout, spacing, type ThemeColorSet } from '~/ui/theme/tokens';

/** The dock below every step of the report, and the row of buttons in it. */
export function getReportNavigationStyles(colors: ThemeColorSet) {
  return StyleSheet.create({
    navigationDock: {
      backgroundColor: colors.background,
      borderTopWidth: borders.hairline,
      borderTopColor: colors.divider,
      paddingVertical: spacing.xs,
      paddingHorizontal: layout.screenGutter,
    },
    navigationButtons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  });
}
