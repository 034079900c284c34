// A titled block of a screen, plain, boxed, or as part of a form.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { AppText } from '../text/AppText';
import { StatePill } from '../text/Badge';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, typography } from '../theme/tokens';
import { getTonePalette, type SemanticTone } from '../theme/tonePalette';

/**
 * The texts a header can show, shared by SectionHeader and Section so that Section can pass them
 * on unchanged. The tone colours only the eyebrow; title and description look the same in every
 * tone.
 */
type SectionTexts = {
  eyebrow?: string;
  title?: string;
  description?: string;
  action?: ReactNode;
  tone?: SemanticTone;
};

export type SectionHeaderProps = SectionTexts & { style?: StyleProp<ViewStyle> };

export function SectionHeader({ eyebrow, title, description, action, tone = 'neutral', style }: SectionHeaderProps) {
  const { colors } = useTheme();
  // With nothing to show, the header renders null rather than an empty view. An empty view would
  // still count as a child of the section or form around it and add that container's gap above the
  // content. The check comes after useTheme because hooks must run on every render.
  if (!eyebrow && !title && !description && !action) return null;
  return (
    <View style={[styles.header, style]}>
      <View style={styles.titleRow}>
        <View style={styles.titles}>
          {eyebrow && (
            <AppText style={[styles.eyebrow, { color: getTonePalette(colors, tone).color }]}>{eyebrow}</AppText>
          )}
          {title && (
            <AppText accessibilityRole="header" type="titleMedium">
              {title}
            </AppText>
          )}
        </View>
        {action && <View style={styles.action}>{action}</View>}
      </View>
      {description && (
        <AppText type="bodyS" tone="textSecondary">
          {description}
        </AppText>
      )}
    </View>
  );
}

export type SectionProps = SectionTexts & {
  children?: ReactNode;
  /**
   * 'plain' has neither padding nor rounded corners. The other two share both: 'surface' adds a
   * background and no border, 'outlined' a border and no background.
   */
  variant?: 'plain' | 'surface' | 'outlined';
  style?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
};

/**
 * Whatever is not named here is collected in header and goes to SectionHeader, so a new field in
 * SectionTexts arrives there without a change to this function. The caller's style stays on the
 * outer view, where it comes last and overrides the variant; contentStyle reaches only the wrapper
 * around the children.
 */
export function Section({ children, variant = 'plain', style, contentStyle, ...header }: SectionProps) {
  const { colors } = useTheme();
  return (
    <View
      style={[
        styles.section,
        variant !== 'plain' && styles.box,
        variant === 'surface' && { backgroundColor: colors.surface },
        variant === 'outlined' && { borderWidth: borders.standard, borderColor: colors.divider },
        style,
      ]}
    >
      <SectionHeader {...header} />
      <View style={contentStyle}>{children}</View>
    </View>
  );
}

export type FormSectionProps = {
  children?: ReactNode;
  title?: string;
  description?: string;
  /**
   * Shown last, below the error message, and set off by a hairline.
   */
  footer?: ReactNode;
  errorMessage?: string;
  required?: boolean;
  tone?: SemanticTone;
  style?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
};

/**
 * Always boxed, unlike Section, and takes no eyebrow or action: the header's action place is used
 * for the "required" pill. Validation is left to the caller, who passes errorMessage while there
 * is something to report and leaves it out otherwise.
 */
export function FormSection({
  children,
  title,
  description,
  footer,
  errorMessage,
  required = false,
  tone = 'neutral',
  style,
  contentStyle,
}: FormSectionProps) {
  const { colors } = useTheme();
  // An error message overrides the caller's tone. With tone 'neutral' and a message, the border
  // turns to the 'destructive' palette; once the message is gone, it returns to 'neutral'.
  const shownTone = errorMessage ? 'destructive' : tone;
  // When required is false, the header receives false as its action and treats it as none. A form
  // section without title, description and pill therefore has no header at all. The error text has
  // the alert role, which marks it as important for screen readers.
  return (
    <View
      style={[
        styles.form,
        { backgroundColor: colors.surface, borderColor: getTonePalette(colors, shownTone).border },
        style,
      ]}
    >
      <SectionHeader
        title={title}
        description={description}
        tone={shownTone}
        action={required && <StatePill label={KIT_COPY.required} tone="warning" size="sm" />}
      />
      <View style={[styles.fields, contentStyle]}>{children}</View>
      {errorMessage && (
        <AppText accessibilityRole="alert" tone="destructive" style={styles.error}>
          {errorMessage}
        </AppText>
      )}
      {footer && <View style={[styles.footer, { borderTopColor: colors.divider }]}>{footer}</View>}
    </View>
  );
}

/**
 * The action does not shrink, so in a narrow row the titles give way first, down to the point
 * where the row wraps.
 */
const styles = StyleSheet.create({
  header: { gap: spacing.xxs },
  titleRow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: spacing.sm },
  // With less room than this beside it, the action moves below.
  titles: { flexGrow: 1, flexShrink: 1, flexBasis: 140, gap: spacing.xxs },
  eyebrow: { ...typography.caption, fontWeight: '700', textTransform: 'uppercase' },
  action: { flexShrink: 0 },
  section: { gap: spacing.sm },
  box: { borderRadius: radii.card, padding: spacing.md },
  form: { borderRadius: radii.card, borderWidth: borders.standard, padding: spacing.lg, gap: spacing.md },
  fields: { gap: spacing.sm },
  error: { ...typography.caption, fontWeight: '700' },
  footer: { borderTopWidth: borders.hairline, paddingTop: spacing.sm },
});
