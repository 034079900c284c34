// ProgressStepper.tsx: a short list of steps as markers: done ones ticked, the current one filled.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AppText } from './AppText';
import { Icon, type IconName } from './Icon';
import { type ProgressStep, type StepStatus, stepStatuses } from './stepStatuses';
import { Touchable } from './Touchable';
import { useTheme } from './theme/ThemeProvider';
import { borders, spacing, type ThemeColorSet, touchTargets, typography } from './tokens';

export type { ProgressStep };

export type ProgressStepperProps = {
  steps: readonly ProgressStep[];
  currentStepId?: string;
  orientation?: 'horizontal' | 'vertical';
  /**
   * Without it the steps are read as text and can't be pressed.
   */
  onStepPress?: (step: ProgressStep) => void;
  style?: StyleProp<ViewStyle>;
};

export function ProgressStepper({
  steps,
  currentStepId,
  orientation = 'horizontal',
  onStepPress,
  style,
}: ProgressStepperProps) {
  const { colors } = useTheme();
  // Runs parallel to the steps: the status at index 2 belongs to the step at index 2.
  const statuses = stepStatuses(steps, currentStepId);
  const layout = orientation === 'vertical' ? vertical : horizontal;
  // Counts from 1: with the current step at index 1 of four, this is 2 and is read as "Step 2 of
  // 4". If no step is current, indexOf gives -1 and the position is 0, the lowest value of the
  // progress bar.
  const position = statuses.indexOf('current') + 1;

  return (
    <View
      accessibilityRole="progressbar"
      accessibilityLabel={`Step ${position} of ${steps.length}`}
      aria-valuemin={0}
      aria-valuemax={steps.length}
      aria-valuenow={position}
      style={[layout.stepper, style]}
    >
      {steps.map((step, index) => {
        // A step for which the list holds no status is drawn as upcoming.
        const status = statuses[index] ?? 'upcoming';
        const isLast = index === steps.length - 1;
        // A step gives its frame and, unless it is the last, the connector that follows: three
        // steps make three frames and two connectors. Both need a key because they stand in an
        // array, and the suffix keeps the two keys apart. The connector takes its colour from the
        // step before it, so it turns to the success colour once that step is complete.
        return [
          <StepFrame
            key={step.id}
            label={`${step.label}, ${status}`}
            isCurrent={status === 'current'}
            onPress={onStepPress && (() => onStepPress(step))}
            style={layout.step}
          >
            <StepMarker status={status} />
            <View style={layout.texts}>
              <AppText
                numberOfLines={2}
                style={[
                  styles.label,
                  layout.label,
                  { color: status === 'upcoming' || status === 'skipped' ? colors.textSecondary : colors.foreground },
                ]}
              >
                {step.label}
              </AppText>
              {orientation === 'vertical' && step.description && (
                <AppText numberOfLines={3} style={[typography.caption, { color: colors.textSecondary }]}>
                  {step.description}
                </AppText>
              )}
            </View>
          </StepFrame>,
          !isLast && (
            <View
              key={`${step.id} connector`}
              style={[layout.connector, { backgroundColor: status === 'complete' ? colors.success : colors.divider }]}
            />
          ),
        ];
      })}
    </View>
  );
}

type StepFrameProps = {
  /**
   * Carries the status in words, as in "Address, complete", because the marker shows it only by
   * colour and glyph.
   */
  label: string;
  isCurrent: boolean;
  onPress?: () => void;
  style: ViewStyle;
  children: ReactNode;
};

function StepFrame({ label, isCurrent, onPress, style, children }: StepFrameProps) {
  // Shared by both forms, so that a step has the same label, selected state and layout whether or
  // not it can be pressed.
  const shared = { accessibilityLabel: label, accessibilityState: { selected: isCurrent }, style };
  // "accessible" joins the marker and the texts into one element for screen readers, which then
  // read the label once.
  if (!onPress) {
    return (
      <View accessible accessibilityRole="text" {...shared}>
        {children}
      </View>
    );
  }
  return (
    <Touchable onPress={onPress} pressedStyle={null} {...shared}>
      {children}
    </Touchable>
  );
}

/**
 * An upcoming step is an outlined circle with a small dot in the border's colour. The others are
 * filled with their status colour and carry a larger glyph in primaryForeground.
 */
function StepMarker({ status }: { status: StepStatus }) {
  const { colors } = useTheme();
  const color = colors[STATUS_COLORS[status]];
  const isUpcoming = status === 'upcoming';
  return (
    <View style={[styles.marker, { borderColor: color, backgroundColor: isUpcoming ? colors.surface : color }]}>
      <Icon
        name={STATUS_GLYPHS[status]}
        size={isUpcoming ? 8 : 14}
        color={isUpcoming ? color : colors.primaryForeground}
      />
    </View>
  );
}

/**
 * Holds names of theme colours instead of values, so StepMarker looks them up in the theme in use.
 * The Record type makes the compiler ask for an entry when a status is added.
 */
const STATUS_COLORS: Record<StepStatus, keyof ThemeColorSet> = {
  complete: 'success',
  current: 'primary',
  error: 'destructive',
  skipped: 'textSecondary',
  upcoming: 'border',
};

/**
 * "current" and "upcoming" share a glyph: StepMarker tells them apart by size, fill and colour.
 */
const STATUS_GLYPHS: Record<StepStatus, IconName> = {
  complete: 'checkmark',
  current: 'ellipse',
  error: 'alert',
  skipped: 'remove',
  upcoming: 'ellipse',
};

/**
 * The connectors are placed from this size. Half of 28 less half of the 2 wide line is 13, so the
 * line runs from 13 to 15, around the marker's centre at 14.
 */
const MARKER_SIZE = 28;

/**
 * The steps share the width equally through flex: 1, while the connectors keep their own width.
 */
const horizontal = StyleSheet.create({
  stepper: { flexDirection: 'row', alignItems: 'flex-start' },
  step: { flex: 1, minHeight: touchTargets.minimum, alignItems: 'center', gap: spacing.xs },
  texts: { alignSelf: 'stretch' },
  label: { textAlign: 'center' },
  // Level with the markers' centres, and reaching into both neighbours.
  connector: { width: spacing.lg, height: 2, marginTop: MARKER_SIZE / 2 - 1, marginHorizontal: -spacing.xs },
});

/**
 * The connector stands below the step, under its marker. The texts take the rest of the row, so a
 * long description wraps beside the marker and not below it.
 */
const vertical = StyleSheet.create({
  stepper: {},
  step: { minHeight: touchTargets.minimum, flexDirection: 'row', alignItems: 'flex-start', gap: spacing.xs },
  texts: { flex: 1, gap: spacing.xxs },
  label: {},
  connector: { width: 2, height: 20, marginLeft: MARKER_SIZE / 2 - 1 },
});

const styles = StyleSheet.create({
  label: { ...typography.caption, fontWeight: '700' },
  marker: {
    width: MARKER_SIZE,
    height: MARKER_SIZE,
    borderRadius: MARKER_SIZE / 2,
    borderWidth: borders.emphasized,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
