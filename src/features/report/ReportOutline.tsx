// The list of the report's four steps, with the current one emphasised.
import { StyleSheet, View } from 'react-native';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { nameDraft } from '~/features/drafts/record/nameDraft';
import { getResumeProgress, type ReportStepProgress } from '~/features/drafts/record/wizardSteps';
import { REPORT_HUB_COPY as COPY } from '~/i18n/reportCopy';
import { Card, CardContent, StatePill } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, spacing } from '~/ui/theme/tokens';
import { focusStep } from './focusStep';
import { formatSavedAt } from './formatSavedAt';

/** Without a draft it explains what a report asks. */
export function ReportOutline({ draft }: { draft: ReportDraft | undefined }) {
  // This is worked out even without a draft, because the rows, their order and the total all come
  // from it. Only the texts that need stored answers test `draft` first.
  const progress = getResumeProgress(draft);
  // The rows find the focused step with ===, so this has to be one of the objects in
  // `progress.steps`; a copy would leave no row emphasised. Without a draft it is undefined, which
  // equals no step, and no row is focused.
  const focused = draft && focusStep(progress);
  return (
    <Card>
      <CardContent>
        <View style={styles.head}>
          <AppText type="titleSmall">
            {draft ? COPY.stepsDone(progress.completedSteps, progress.totalSteps) : COPY.fourSteps}
          </AppText>
          <AppText type="caption" tone="textSecondary">
            {draft ? formatSavedAt(draft.updatedAt) : COPY.noDraft}
          </AppText>
        </View>
        {progress.steps.map((step, index) => (
          <OutlineRow
            key={step.id}
            step={step}
            answer={draft && step.id === 'what-happened' ? nameDraft(draft) : undefined}
            position={index + 1}
            state={draft && rowState(step, step === focused)}
            isFocused={step === focused}
            isLast={index === progress.steps.length - 1}
          />
        ))}
      </CardContent>
    </Card>
  );
}

/**
 * A skipped step counts as done just like a completed one; the icon in the marker still tells the
 * two apart.
 */
const isDone = ({ status }: ReportStepProgress) => status === 'complete' || status === 'skipped';

/**
 * The focused step reads as 'current' whatever its own status says, unless it is already done. A
 * focused 'upcoming' step gets `COPY.states.current`, while a focused 'skipped' one keeps
 * `COPY.states.skipped`.
 */
const rowState = (step: ReportStepProgress, isFocused: boolean) =>
  COPY.states[isFocused && !isDone(step) ? 'current' : step.status];

type OutlineRowProps = {
  step: ReportStepProgress;
  /** What the person said there; it tells the reports apart. */
  answer: string | undefined;
  /**
   * Counts from 1. It is part of the spoken label, and the marker prints it until the step is done
   * and an icon takes its place.
   */
  position: number;
  /**
   * Undefined without a draft: the row then has no pill and shows its description instead.
   */
  state: string | undefined;
  isFocused: boolean;
  isLast: boolean;
};

function OutlineRow({ step, answer, position, state, isFocused, isLast }: OutlineRowProps) {
  const { colors } = useTheme();
  const { label, status } = step;
  // Only the 'what-happened' row is ever given an answer; the other rows fall back to the step's
  // own text.
  const description = answer ?? step.description;
  const done = isDone(step);
  // This and `done` exclude each other, so the marker gets at most one of the two highlight
  // colours. A focused step that is done keeps the success colours, in its marker as in its pill.
  const isNext = isFocused && !done;

  // The whole row is one accessible element, so a screen reader speaks `stepLabel` instead of the
  // separate texts. State and description are passed to it even where the row doesn't show them.
  return (
    <View
      accessible
      accessibilityLabel={COPY.stepLabel(position, label, state, description)}
      style={[styles.row, !isLast && styles.joined]}
    >
      <View style={styles.rail}>
        <View
          style={[
            styles.marker,
            { borderColor: colors.input, backgroundColor: colors.surface },
            done && { borderColor: colors.success, backgroundColor: colors.success },
            isNext && { borderColor: colors.primary, backgroundColor: colors.primary },
          ]}
        >
          {done ? (
            <Icon
              name={status === 'skipped' ? 'play-skip-forward' : 'checkmark'}
              size={14}
              color={colors.successForeground}
            />
          ) : (
            <AppText
              maxFontSizeMultiplier={1.2}
              type="labelMedium"
              tone={isNext ? 'primaryForeground' : 'textSecondary'}
            >
              {position}
            </AppText>
          )}
        </View>
        {!isLast && <View style={[styles.line, { backgroundColor: colors.divider }]} />}
      </View>
      <View style={[styles.texts, !isLast && styles.spaced]}>
        <View style={styles.title}>
          <AppText type="labelLarge" style={styles.label}>
            {label}
          </AppText>
          {state && (done || isFocused) && <StatePill size="sm" label={state} tone={isNext ? 'primary' : 'success'} />}
        </View>
        {(isFocused || !state || answer) && (
          <AppText type="bodySmall" tone="textSecondary">
            {description}
          </AppText>
        )}
      </View>
    </View>
  );
}

/**
 * The title row is at least as high as the marker, so a one-line title is centred beside the
 * number. Rows with a successor are `spacing.md` higher than that, which leaves room for the line
 * even beside short texts.
 */
const MARKER = 28;

/**
 * The space below a row is padding in its text column, not a margin. The rail stretches along with
 * that column, so the line with `flex: 1` runs through the space as well.
 */
const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: spacing.xs,
    marginBottom: spacing.sm,
  },
  row: { flexDirection: 'row', gap: spacing.sm },
  joined: { minHeight: MARKER + spacing.md },
  rail: { alignItems: 'center' },
  marker: {
    width: MARKER,
    height: MARKER,
    borderRadius: MARKER / 2,
    borderWidth: borders.emphasized,
    alignItems: 'center',
    justifyContent: 'center',
  },
  line: { flex: 1, width: borders.emphasized },
  texts: { flex: 1 },
  spaced: { paddingBottom: spacing.sm },
  title: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs, minHeight: MARKER },
  label: { flexShrink: 1 },
});
