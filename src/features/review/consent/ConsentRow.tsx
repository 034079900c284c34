/*
 * Draws one labelled line of the consent summary and lets a person unfold further details below
 * its value. The row gets its content through props and keeps just one thing itself, whether it is
 * open. The toggle appears only if there are details, and the same flag drives the text, the
 * button's wording, its arrow and the state told to screen readers.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CONSENT_GATE_COPY as COPY } from '~/i18n/consentCopy';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, touchTargets } from '~/ui/theme/tokens';
import type { ConsentSummaryRow } from './consentRow';

/**
 * Minimum height of the toggle. SLOP and styles.toggle both use it, so the visible height and the
 * extra touch area stay in step.
 */
const LINE = 32;
/**
 * Fills the toggle up to the minimum touch height, half above and half below. If the minimum were
 * 48, each side would get (48 - 32) / 2 = 8, and 8 + 32 + 8 = 48.
 */
const SLOP = { top: (touchTargets.minimum - LINE) / 2, bottom: (touchTargets.minimum - LINE) / 2 };

/**
 * The icon comes without its '-outline' ending, which is added below. The cast there hides a wrong
 * name from the type checker, so a new icon must exist in its outline form.
 */
export function ConsentRow({ icon, label, value, details }: ConsentSummaryRow) {
  const { colors } = useTheme();
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={styles.row}>
      <View style={styles.icon}>
        <Icon name={`${icon}-outline` as IconName} size={20} color={colors.primary} />
      </View>
      <View style={styles.texts}>
        <AppText type="labelMedium" tone="textSecondary">
          {label}
        </AppText>
        <AppText type="bodyMedium">{value}</AppText>
        {isOpen && (
          <AppText type="bodySmall" tone="textSecondary">
            {details?.join('\n')}
          </AppText>
        )}
        {details && details.length > 0 && (
          <Touchable
            accessibilityLabel={COPY.detailsLabel(isOpen, label)}
            accessibilityHint={COPY.detailsHint}
            accessibilityState={{ expanded: isOpen }}
            hitSlop={SLOP}
            onPress={() => setOpen(!isOpen)}
            style={styles.toggle}
          >
            <AppText type="labelMedium" tone="primary">
              {isOpen ? COPY.hideDetails : COPY.viewDetails}
            </AppText>
            <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={16} color={colors.primary} />
          </Touchable>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: spacing.sm },
  icon: { paddingTop: 2 },
  texts: { flex: 1, gap: 2 },
  toggle: { alignSelf: 'flex-start', flexDirection: 'row', alignItems: 'center', gap: spacing.xxs, minHeight: LINE },
});
