// The top of every report step: the progress, links to earlier steps, and whether the answers are saved.
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { IncidentStep, ReportDraft } from '~/features/drafts/record/draftRecord';
import { getReportWizardProgress, type ReportStepProgress } from '~/features/drafts/record/wizardSteps';
import { REPORT_PROGRESS_COPY } from '~/i18n/reportCopy';
import type { ReportStackParamList } from '~/navigation/routes';
import { appearance } from '~/phone/appearance';
import { Button } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { SteadyRoom } from '~/ui/screens/SteadyRoom';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing, type ThemeColorSet, touchTargets, typography } from '~/ui/theme/tokens';
import { isPlaceholderDraft } from './placeholderDraft';
import { getReportWizardSaveStatus, type ReportWizardSaveStatus } from './reportWizardSaveStatus';

export type ReportWizardProgressProps = {
  draft?: ReportDraft | null;
  /** The screen that shows it. */
  currentStep?: IncidentStep;
  isSaving?: boolean;
  lastSaved?: Date | null;
  error?: string | null;
  showSaveStatus?: boolean;
  onSkipOptionalSteps?: () => void;
  skipOptionalLabel?: string;
  skipOptionalDisabled?: boolean;
  /** The skip button may come and go: its room stays, so that nothing below moves. */
  keepsSkipRoom?: boolean;
};

export function ReportWizardProgress({
  draft,
  currentStep,
  isSaving = false,
  lastSaved,
  error,
  showSaveStatus = true,
  onSkipOptionalSteps,
  skipOptionalLabel = REPORT_PROGRESS_COPY.skip,
  skipOptionalDisabled = false,
  keepsSkipRoom = false,
}: ReportWizardProgressProps) {
  const { colors } = useTheme();
  const { width, fontScale } = appearance.useWindow();
  const saveLines = width / fontScale < SAVE_LINE_WIDTH ? 2 : 1;
  const isSlow = useLasting(isSaving);
  const { steps, completedSteps, totalSteps } = getReportWizardProgress(draft, currentStep);
  const position = steps.findIndex(({ status }) => status === 'current') + 1;
  const openableId = draft && !isPlaceholderDraft(draft) ? draft.id : undefined;
  const done = REPORT_PROGRESS_COPY.stepsDone(completedSteps, totalSteps);

  return (
    <View>
      <View style={styles.head}>
        <AppText accessibilityRole="header" type="labelLarge" tone="primary" style={styles.where}>
          {position > 0 ? REPORT_PROGRESS_COPY.step(position, totalSteps) : done}
          {position > 0 && (
            <AppText tone="textSecondary" style={{ fontWeight: '400' }}>{` · ${steps[position - 1]?.label}`}</AppText>
          )}
        </AppText>
        {(onSkipOptionalSteps || keepsSkipRoom) && (
          <SteadyRoom isShown={Boolean(onSkipOptionalSteps)} style={styles.skip}>
            <Button
              title={skipOptionalLabel}
              variant="ghost"
              size="sm"
              icon={<Icon name="play-skip-forward-outline" size={16} color={colors.primary} />}
              disabled={skipOptionalDisabled || !onSkipOptionalSteps}
              onPress={onSkipOptionalSteps}
            />
          </SteadyRoom>
        )}
      </View>
      <View role="group" accessibilityLabel={done} style={styles.segments}>
        {steps.map((step, index) => (
          <Segment key={step.id} step={step} position={index + 1} draftId={openableId} />
        ))}
      </View>
      {/* The space is reserved from the start, so that the questions below don't move under a finger. */}
      <View style={{ minHeight: saveLines * typography.caption.lineHeight * fontScale }}>
        {showSaveStatus && <SaveStatus {...getReportWizardSaveStatus({ draft, isSaving: isSlow, lastSaved, error })} />}
      </View>
    </View>
  );
}

const NOTICEABLE_MS = 400;
/** From this window width the save status fits in one line. */
const SAVE_LINE_WIDTH = 288;

/** Answers are saved after every letter. A status that changed each time would only unsettle people. */
function useLasting(isOn: boolean): boolean {
  const [lasts, setLasts] = useState(false);
  useEffect(() => {
    if (!isOn) return;
    const timer = setTimeout(() => setLasts(true), NOTICEABLE_MS);
    return () => {
      clearTimeout(timer);
      setLasts(false);
    };
  }, [isOn]);
  return lasts;
}

type SegmentProps = { step: ReportStepProgress; position: number; draftId?: string };

/** Opens its step again if that has been answered. */
function Segment({ step: { route, label, status }, position, draftId }: SegmentProps) {
  const navigation = useNavigation<NativeStackNavigationProp<ReportStackParamList>>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'WhereWhen'>>();
  const { colors } = useTheme();
  const isReached = status !== 'upcoming';
  const canOpen = Boolean(draftId && route && isReached);

  function open() {
    if (!draftId || !route) return;
    const editing = params?.editCompleted === true && { editCompleted: true };
    // If the step is still in the stack, going back leads to it.
    navigation.navigate(route, { draftId, ...editing }, { pop: true });
  }

  return (
    <Touchable
      onPress={open}
      disabled={!canOpen}
      accessibilityLabel={REPORT_PROGRESS_COPY.stepLabel(position, label, REPORT_PROGRESS_COPY.states[status])}
      accessibilityState={{ selected: status === 'current', disabled: !canOpen }}
      style={styles.segment}
    >
      <View
        style={[
          styles.bar,
          { backgroundColor: isReached ? colors.primary : colors.divider },
          status === 'skipped' && styles.skipped,
        ]}
      />
    </Touchable>
  );
}

const SAVE_LOOKS: Record<ReportWizardSaveStatus['variant'], { icon: IconName; color: keyof ThemeColorSet }> = {
  destructive: { icon: 'alert-circle', color: 'destructive' },
  warning: { icon: 'sync', color: 'warning' },
  secondary: { icon: 'time-outline', color: 'textSecondary' },
  success: { icon: 'checkmark-circle', color: 'success' },
};

function SaveStatus({ label, detail, variant }: ReportWizardSaveStatus) {
  const { colors } = useTheme();
  const { icon, color } = SAVE_LOOKS[variant];
  const labelColor = variant === 'destructive' ? colors.destructive : colors.foreground;
  return (
    <View accessible accessibilityLabel={`${label}. ${detail}`} style={styles.saved}>
      <Icon name={icon} size={14} color={colors[color]} />
      <AppText type="caption" tone="textSecondary" style={styles.savedText}>
        <AppText style={{ color: labelColor, fontWeight: '600' }}>{label}</AppText>
        {` · ${detail}`}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between' },
  where: { flexShrink: 1 },
  // The text is aligned with the bars, beside the step or below it. Its touch area reaches over the bars of this step and the
  // next, which lead nowhere.
  skip: { marginHorizontal: -spacing.md, marginVertical: -spacing.sm, zIndex: 1 },
  // A touch area large enough for a finger, which also covers the texts around the bars.
  segments: { flexDirection: 'row', gap: spacing.xxs, marginVertical: -spacing.xs },
  segment: { flex: 1, height: touchTargets.minimum, justifyContent: 'center' },
  bar: { height: 6, borderRadius: radii.round },
  skipped: { opacity: 0.45 },
  saved: { flexDirection: 'row', alignItems: 'center', gap: spacing.xxs },
  savedText: { flexShrink: 1 },
});
