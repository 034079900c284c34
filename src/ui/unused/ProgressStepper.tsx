// Nothing in the app uses this at present.
// A short list of steps as markers: done ones ticked, the current one filled.
import { Fragment, type ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { appearance } from '~/phone/appearance';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, spacing, type ThemeColorSet, touchTargets, typography } from '../theme/tokens';
import { type ProgressStep, type StepStatus, stepStatuses } from './stepStatuses';

/**
 * Draws steps as markers joined by connectors, in a row or a column. stepStatuses turns the steps
 * and the current id into statuses, read by index, from which follow the position told to screen
 * readers, the colours and the glyphs. Each step is a StepFrame around a StepMarker and, unless
 * large type in a row forbids it, a StepLabel. The steps and the current id belong to the caller,
 * and a press is only reported through onStepPress.
 */
export type { ProgressStep };

export type ProgressStepperProps = {
  steps: readonly ProgressStep[];
  currentStepId?: string;
  orientation?: 'horizontal' | 'vertical';
  /**
   * Without it the steps are plain views and can't be pressed.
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
  const { fontScale } = appearance.useWindow();
  const isVertical = orientation === 'vertical';
  // Both sheets must have the same keys, as the markup below uses either one; that's why vertical
  // has an empty stepper and label.
  const layout = isVertical ? vertical : horizontal;
  const statuses = stepStatuses(steps, currentStepId);
  // Counts from 1 up to the last step that isn't upcoming, skipped and failed ones included. For
  // complete, skipped, current, upcoming the index is 2 and the position 3. If no step has been
  // reached, or there are none, findLastIndex gives -1 and the position is 0.
  const position = statuses.findLastIndex((status) => status !== 'upcoming') + 1;
  // In large type the labels don't fit side by side, so only the current step is named, below the markers.
  const namesEach = isVertical || fontScale < 1.3;

  // At position 0 the single label below the markers looks up steps[-1], which is undefined, so it
  // stays empty instead of failing.
  return (
    <View style={style}>
      <View
        accessibilityRole="progressbar"
        accessibilityLabel={KIT_COPY.stepOf(position, steps.length)}
        aria-valuemin={0}
        aria-valuemax={steps.length}
        aria-valuenow={position}
        style={layout.stepper}
      >
        {steps.map((step, index) => {
          // The fallback keeps the lookups by status defined even if an index has none.
          const status = statuses[index] ?? 'upcoming';
          // The key sits on the Fragment because a step after the first yields two siblings, its
          // connector and its frame. A connector takes its colour from the step before it, so it
          // turns to success only when that step is complete; four steps have three connectors.
          return (
            <Fragment key={step.id}>
              {index > 0 && (
                <View
                  style={[
                    layout.connector,
                    { backgroundColor: statuses[index - 1] === 'complete' ? colors.success : colors.divider },
                  ]}
                />
              )}
              <StepFrame
                label={`${step.label}, ${status}`}
                isCurrent={status === 'current'}
                onPress={onStepPress && (() => onStepPress(step))}
                style={layout.step}
              >
                <StepMarker status={status} />
                {namesEach && (
                  <View style={layout.texts}>
                    <StepLabel label={step.label} status={status} style={layout.label} />
                    {isVertical && step.description && (
                      <AppText type="caption" tone="textSecondary">
                        {step.description}
                      </AppText>
                    )}
                  </View>
                )}
              </StepFrame>
            </Fragment>
          );
        })}
      </View>
      {!namesEach && <StepLabel label={steps[position - 1]?.label} status="current" />}
    </View>
  );
}

type StepLabelProps = { label?: string; status: StepStatus; style?: TextStyle };

function StepLabel({ label, status, style }: StepLabelProps) {
  const { colors } = useTheme();
  // A skipped step is toned down like an upcoming one, though its marker is filled.
  const color = status === 'upcoming' || status === 'skipped' ? colors.textSecondary : colors.foreground;
  // The colour comes last, so a passed style can't override it.
  return <AppText style={[styles.label, style, { color }]}>{label}</AppText>;
}

type StepFrameProps = {
  label: string;
  isCurrent: boolean;
  onPress?: () => void;
  style: ViewStyle;
  children: ReactNode;
};

function StepFrame({ label, isCurrent, onPress, style, children }: StepFrameProps) {
  // Shared by both forms, so that a step has the same spoken label and selected state whether or
  // not it can be pressed.
  const shared = { accessibilityLabel: label, accessibilityState: { selected: isCurrent }, style };
  // Grouping the children into one accessible element makes a screen reader read the label with
  // its status once, instead of marker and texts apart.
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

function StepMarker({ status }: { status: StepStatus }) {
  const { colors } = useTheme();
  const color = colors[STATUS_COLORS[status]];
  // An upcoming step is a ring filled with the surface colour around a dot of 8; the others are
  // filled with their own colour and carry a glyph of 14 in primaryForeground.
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
 * Holds names of theme colours, looked up at render, so the markers follow a change of theme. The
 * Record type makes the compiler demand an entry for each status, here and in the glyphs.
 */
const STATUS_COLORS: Record<StepStatus, keyof ThemeColorSet> = {
  complete: 'success',
  current: 'primary',
  error: 'destructive',
  skipped: 'textSecondary',
  upcoming: 'border',
};

/**
 * Current and upcoming share a glyph and are told apart by its size and the marker's fill.
 */
const STATUS_GLYPHS: Record<StepStatus, IconName> = {
  complete: 'checkmark',
  current: 'ellipse',
  error: 'alert',
  skipped: 'remove',
  upcoming: 'ellipse',
};

const MARKER_SIZE = 28;

/**
 * The steps share the width equally and centre their markers. The texts have to stretch against
 * that centring, so that a label is centred over the step's full width.
 */
const horizontal = StyleSheet.create({
  stepper: { flexDirection: 'row', alignItems: 'flex-start' },
  step: { flex: 1, minHeight: touchTargets.minimum, alignItems: 'center', gap: spacing.xs },
  texts: { alignSelf: 'stretch' },
  label: { textAlign: 'center' },
  // At the height of the markers' centres, reaching to both neighbours.
  connector: { width: spacing.lg, height: 2, marginTop: MARKER_SIZE / 2 - 1, marginHorizontal: -spacing.xs },
});

/**
 * A column is the default direction, so stepper needs no rule. The left margin of 13 brings the
 * connector under the centres of the markers, which stand at the left edge.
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
