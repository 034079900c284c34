/*
 * Builds one issue report out of six single-choice groups and an optional block of diagnostics,
 * and stores it on request. An effect first reads the consent and the session and checks them
 * against the measurement decision; until that check passes, a disabled card stands where the form
 * would be. The choices live in one state object which each group updates under its own field
 * name. Saving takes that object together with the state of the diagnostics switch. The option
 * groups hold no state of their own, so the parent's object is the single source for what is
 * checked and what is stored.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { getMeasurementModeDecision } from '~/features/measurement/measurement';
import {
  ACTUAL_BEHAVIORS,
  buildReviewableDiagnostics,
  EXPECTED_BEHAVIORS,
  ISSUE_CATEGORIES,
  ISSUE_SEVERITIES,
  type IssueReportInput,
  MEASUREMENT_SCREEN_IDS,
  MEASUREMENT_TASK_IDS,
} from '~/features/measurement/measurementRecords';
import {
  getMeasurementConsent,
  getMeasurementSession,
  hasCurrentMeasurementAuthorization,
  saveIssueReport,
} from '~/features/measurement/measurementStore';
import { getModeratedTestCopy } from '~/i18n/measurementCopy';
import { Button, Switch, useToast } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { useBusy } from '~/ui/actions/useBusy';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { TestCard, TestScreen } from './TestScreen';

const COPY = getModeratedTestCopy();
const LABELS = COPY.selectors;

type Choices = Pick<
  IssueReportInput,
  'category' | 'screenId' | 'taskId' | 'severity' | 'expectedBehavior' | 'actualBehavior'
>;

/**
 * Each group starts with a value and a press can only replace it, so a complete report can be
 * saved at any moment and no "nothing chosen" case has to be handled.
 */
const DEFAULT_CHOICES: Choices = {
  category: 'navigation',
  screenId: 'home',
  taskId: 'report-flow',
  severity: 'medium',
  expectedBehavior: 'task_completes',
  actualBehavior: 'control_unresponsive',
};

/** Reports a problem with the app. It has only choices and no text field, so that nobody writes an incident into it. */
export function IssueReport() {
  const { show } = useToast();
  const { isHighContrast } = useTheme();
  // React calls the function itself once for the initial state, so later renders keep the same
  // object. Calling it in the render body could give the effect below a new dependency each time.
  const [decision] = useState(getMeasurementModeDecision);
  // Starts as false so that the form can't appear before the stored consent has been checked.
  const [isAllowed, setAllowed] = useState(false);
  const [choices, setChoices] = useState(DEFAULT_CHOICES);
  const [includesDiagnostics, setIncludesDiagnostics] = useState(false);
  const [isBusy, run] = useBusy();
  // Rebuilt on each render, so the flags follow the theme. The card and `save` use the same
  // object, which means that what was on screen is what gets stored. With high contrast on and the
  // decision enabled, the list passed in is ['high-contrast', 'measurement-banner-visible']; with
  // neither it is empty.
  const diagnostics = buildReviewableDiagnostics({
    featureFlags: [
      ...(isHighContrast ? (['high-contrast'] as const) : []),
      ...(decision.enabled ? (['measurement-banner-visible'] as const) : []),
    ],
  });

  useEffect(() => {
    if (!decision.enabled) return;
    let isShown = true;
    // Both reads have to succeed. If one fails, the empty handler swallows the error and the
    // screen stays in its disabled state.
    Promise.all([getMeasurementConsent(), getMeasurementSession()]).then(
      ([consent, session]) => {
        // The reads may finish after the screen has gone, and the flag that the cleanup clears
        // keeps the late answer from being applied.
        if (isShown) setAllowed(hasCurrentMeasurementAuthorization(decision, consent, session));
      },
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, [decision]);

  // A failed save ends in a toast instead of a rejection. The choices are kept either way, so
  // after a failure the same report can be saved again with one press.
  const save = () =>
    run(async () => {
      try {
        // Diagnostics go along only while the switch is on, and then with the mark that they were
        // reviewed, since the card lists them right above the switch. Otherwise the field is an
        // explicit null.
        await saveIssueReport(
          includesDiagnostics
            ? { ...choices, diagnostics, diagnosticsReviewed: true }
            : { ...choices, diagnostics: null },
        );
        show({ title: COPY.saved, message: COPY.retention, variant: 'success' });
      } catch {
        show({ title: COPY.saveFailed, variant: 'error' });
      }
    });

  // Has to stay below all the hooks: React needs the same hooks in the same order on each render,
  // and `isAllowed` changes between renders. For the same reason no hook may be added further
  // down.
  if (!isAllowed) {
    return (
      <TestScreen title={COPY.issueTitle} text={COPY.issueBody}>
        <TestCard title={COPY.disabledTitle} text={COPY.disabledBody} />
      </TestScreen>
    );
  }

  // `Field` ties a field to its own values and labels, so the severity labels can't be passed
  // along with the categories. Pressing 'home' in the screen group copies the choices and replaces
  // only `screenId`. It is called as a plain function; used as a component it would be a new type
  // on each render, and React would mount the groups afresh each time.
  const group = <Field extends keyof Choices>(
    field: Field,
    title: string,
    values: readonly Choices[Field][],
    labels: Record<Choices[Field], string>,
  ) => (
    <OptionGroup
      title={title}
      values={values}
      selected={choices[field]}
      labels={labels}
      onSelect={(value) => setChoices({ ...choices, [field]: value })}
    />
  );

  return (
    <TestScreen title={COPY.issueTitle} text={COPY.issueBody}>
      {group('category', LABELS.categoryTitle, ISSUE_CATEGORIES, LABELS.categories)}
      {group('screenId', LABELS.screenTitle, MEASUREMENT_SCREEN_IDS, LABELS.screens)}
      {group('taskId', LABELS.taskTitle, MEASUREMENT_TASK_IDS, LABELS.tasks)}
      {group('severity', LABELS.severityTitle, ISSUE_SEVERITIES, LABELS.severities)}
      {group('expectedBehavior', LABELS.expectedTitle, EXPECTED_BEHAVIORS, LABELS.expectedBehaviors)}
      {group('actualBehavior', LABELS.actualTitle, ACTUAL_BEHAVIORS, LABELS.actualBehaviors)}
      <TestCard title={COPY.diagnosticsTitle} text={COPY.diagnosticsBody}>
        {[
          `App: ${diagnostics.appVersion}`,
          `Device tier: ${diagnostics.deviceTier}`,
          `Android: ${diagnostics.androidVersion}`,
          `Flags: ${diagnostics.featureFlags.join(', ') || 'none'}`,
        ].map((line) => (
          <AppText key={line} type="bodyS">
            {line}
          </AppText>
        ))}
        <Switch
          label={COPY.includeDiagnostics}
          accessibilityHint={COPY.diagnosticsBody}
          value={includesDiagnostics}
          onValueChange={setIncludesDiagnostics}
        />
      </TestCard>
      <Button title={COPY.saveIssue} fullWidth loading={isBusy} onPress={() => void save()} />
      <AppText type="caption">{COPY.retention}</AppText>
    </TestScreen>
  );
}

/**
 * `Value` is the union of the listed strings, so a value without a label fails to compile.
 */
type OptionGroupProps<Value extends string> = {
  title: string;
  values: readonly Value[];
  selected: Value;
  labels: Record<Value, string>;
  onSelect: (value: Value) => void;
};

/**
 * Exactly the option equal to `selected` is announced as checked. It also gets another border
 * width, so the mark doesn't rest on colour alone. Pressing it again reports the same value and
 * leaves the choice as it was.
 */
function OptionGroup<Value extends string>({ title, values, selected, labels, onSelect }: OptionGroupProps<Value>) {
  const { colors } = useTheme();
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel={title} style={styles.group}>
      <AppText type="titleSmall">{title}</AppText>
      <View style={styles.chips}>
        {values.map((value) => (
          <Touchable
            key={value}
            accessibilityRole="radio"
            accessibilityLabel={labels[value]}
            accessibilityState={{ checked: value === selected }}
            onPress={() => onSelect(value)}
            style={[
              styles.chip,
              value === selected
                ? { backgroundColor: colors.primaryMuted, borderColor: colors.primary, borderWidth: borders.focus }
                : { backgroundColor: colors.surface, borderColor: colors.divider, borderWidth: borders.hairline },
            ]}
          >
            <AppText type="bodyS">{labels[value]}</AppText>
          </Touchable>
        ))}
      </View>
    </View>
  );
}

/**
 * The chips wrap onto further rows, and the height is a minimum, so a long or enlarged label can
 * grow its chip while a short one keeps the full touch target.
 */
const styles = StyleSheet.create({
  group: { gap: spacing.xs },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  chip: {
    minHeight: touchTargets.minimum,
    justifyContent: 'center',
    paddingHorizontal: spacing.sm,
    borderRadius: radii.chip,
  },
});
