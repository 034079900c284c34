// A choice that needs a sentence of explanation, large enough to hit without aiming.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Touchable } from '../actions/Touchable';
import { useRoomForPictures } from '../hooks/useRoomForPictures';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, feedback, radii, spacing } from '../theme/tokens';

export type ChoiceCardProps = {
  title: string;
  description?: string;
  icon?: IconName;
  selected: boolean;
  /**
   * Decides the shape of the mark and, on a pressable card, the role told to screen readers. It
   * does not enforce a single choice; keeping one radio card selected at a time is up to the
   * parent.
   */
  kind?: 'radio' | 'checkbox';
  onPress?: () => void;
  disabled?: boolean;
  /** A short line under the title. */
  meta?: string;
  /**
   * Used only when the card can be pressed, like accessibilityHint.
   */
  accessibilityLabel?: string;
  accessibilityHint?: string;
  testID?: string;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/**
 * Keeps no state: selected comes from the parent, and a press only calls onPress. The same content
 * goes into a pressable or a plain frame, depending on whether onPress is given.
 */
export function ChoiceCard({
  title,
  description,
  icon,
  selected,
  kind = 'radio',
  onPress,
  disabled = false,
  meta,
  accessibilityLabel,
  accessibilityHint,
  testID,
  style,
  children,
}: ChoiceCardProps) {
  const { colors } = useTheme();
  const hasRoom = useRoomForPictures();
  const borderWidth = selected ? borders.emphasized : borders.hairline;
  // Padding and border add up to spacing.sm plus a hairline in both states. With 12, a hairline of
  // 0.5 and an emphasized border of 2, that is 12 + 0.5 unselected and 10.5 + 2 selected.
  const cardStyle = [
    styles.card,
    // The padding shrinks as the border grows, so that nothing moves.
    { borderWidth, padding: spacing.sm + borders.hairline - borderWidth },
    selected
      ? { backgroundColor: colors.primaryMuted, borderColor: colors.primary }
      : { backgroundColor: colors.surface, borderColor: colors.border },
    disabled && styles.disabled,
    style,
  ];

  // Built once and placed in one of two spots below. With room it stands under the title, beside
  // the mark; without room it moves under the whole row and gets the full width of the card.
  const explanation = description && (
    <AppText type="bodySmall" tone="textSecondary">
      {description}
    </AppText>
  );
  // The title has its own spoken label only on a card that cannot be pressed. There no control
  // announces the checked state, so the words for "selected" must be part of the title. On a
  // pressable card the surrounding Touchable carries both label and state.
  const content = (
    <>
      <View style={styles.row}>
        {icon && hasRoom && (
          <View style={[styles.tile, { backgroundColor: selected ? colors.surface : colors.surfaceAlt }]}>
            <Icon name={icon} size={20} color={selected ? colors.primary : colors.textSecondary} />
          </View>
        )}
        <View style={styles.texts}>
          <AppText
            accessibilityLabel={onPress ? undefined : selected ? KIT_COPY.selected(title) : title}
            type="labelLarge"
            tone={disabled ? 'textSecondary' : 'foreground'}
          >
            {title}
          </AppText>
          {meta && (
            <AppText type="labelSmall" tone="textSecondary">
              {meta}
            </AppText>
          )}
          {hasRoom && explanation}
        </View>
        <ChoiceMark kind={kind} selected={selected} />
      </View>
      {!hasRoom && explanation}
      {children && <View style={styles.nested}>{children}</View>}
    </>
  );

  // A read-only card has no role, hint or label of its own, so its texts remain separate for
  // screen readers.
  if (!onPress) {
    return (
      <View testID={testID} style={cardStyle}>
        {content}
      </View>
    );
  }
  // Unless the caller gives a label, title and description are joined: "Email" and "Once a week"
  // become "Email. Once a week". The meta line is not included, so a caller who wants it heard
  // passes a full label. The pressed background applies only to unselected cards; a selected one
  // keeps its tinted fill while pressed.
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      accessibilityRole={kind}
      accessibilityLabel={accessibilityLabel ?? (description ? `${title}. ${description}` : title)}
      accessibilityHint={accessibilityHint}
      accessibilityState={{ checked: selected }}
      testID={testID}
      pressedStyle={!selected && { backgroundColor: colors.surfaceAlt }}
      style={cardStyle}
    >
      {content}
    </Touchable>
  );
}

/**
 * Only a picture of the state; the press belongs to the whole card. A selected checkbox is filled
 * and ticked, a selected radio keeps an open ring with a dot in it.
 */
function ChoiceMark({ kind, selected }: { kind: 'radio' | 'checkbox'; selected: boolean }) {
  const { colors } = useTheme();
  const isBox = kind === 'checkbox';
  // Order matters in this list: box replaces the circle's radius of 12 with 6, so it has to follow
  // mark.
  return (
    <View
      style={[
        styles.mark,
        isBox && styles.box,
        { borderColor: selected ? colors.primary : colors.input },
        isBox && selected && { backgroundColor: colors.primary },
      ]}
    >
      {selected &&
        (isBox ? (
          <Icon name="checkmark" size={16} color={colors.primaryForeground} />
        ) : (
          <View style={[styles.dot, { backgroundColor: colors.primary }]} />
        ))}
    </View>
  );
}

/**
 * The row centres its parts, but the tile holds to the top, so beside a long description the icon
 * stays level with the title while the mark sits in the middle.
 */
const styles = StyleSheet.create({
  card: { minHeight: 56, justifyContent: 'center', borderRadius: radii.card },
  disabled: { opacity: feedback.opacity.subtleDisabled },
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  tile: {
    alignSelf: 'flex-start',
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, gap: 2 },
  mark: {
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: borders.emphasized,
    alignItems: 'center',
    justifyContent: 'center',
  },
  box: { borderRadius: 6 },
  dot: { width: 12, height: 12, borderRadius: 6 },
  nested: { marginTop: spacing.sm },
});
