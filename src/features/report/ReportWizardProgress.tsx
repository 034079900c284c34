// The head of every step of the report: how far it has come, the way back to what was answered, and whether it is saved.
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { REPORT_PROGRESS_COPY } from '../../i18n/reportCopy';
import type { ReportStackParamList } from '../../navigation/routes';
import { appearance } from '../../phone/appearance';
import { Button } from '../../ui';
import { Touchable } from '../../ui/actions/Touchable';
import { AppText } from '../../ui/text/AppText';
import { Icon, type IconName } from '../../ui/text/Icon';
import { useTheme } from '../../ui/theme/ThemeProvider';
import { radii, spacing, type ThemeColorSet, touchTargets, typography } from '../../ui/theme/tokens';
import type { IncidentStep, ReportDraft } from '../drafts/draftRecord';
import { getReportWizardProgress, type ReportStepProgress } from '../drafts/wizardSteps';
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
        <AppText accessibilityRole="header" style={[typography.labelLarge, styles.where, { color: colors.primary }]}>
          {position > 0 ? REPORT_PROGRESS_COPY.step(position, totalSteps) : done}
          {position > 0 && (
            <AppText
              style={{ color: colors.textSecondary, fontWeight: '400' }}
            >{` · ${steps[position - 1]?.label}`}</AppText>
          )}
        </AppText>
        {onSkipOptionalSteps && (
          <Button
            title={skipOptionalLabel}
            variant="ghost"
            size="sm"
            icon={<Icon name="play-skip-forward-outline" size={16} color={colors.primary} />}
            disabled={skipOptionalDisabled}
            onPress={onSkipOptionalSteps}
            style={styles.skip}
          />
        )}
      </View>
      <View role="group" accessibilityLabel={done} style={styles.segments}>
        {steps.map((step, index) => (
          <Segment key={step.id} step={step} position={index + 1} draftId={openableId} />
        ))}
      </View>
      {/* Its room is kept before it shows: what is asked below must not move away under a finger. */}
      <View style={{ minHeight: saveLines * typography.caption.lineHeight * fontScale }}>
        {showSaveStatus && <SaveStatus {...getReportWizardSaveStatus({ draft, isSaving: isSlow, lastSaved, error })} />}
      </View>
    </View>
  );
}

const NOTICEABLE_MS = 400;
/** How wide a window gives the save status one line. */
const SAVE_LINE_WIDTH = 288;

/** Every letter is saved; a line that flashed with each of them would only unsettle. */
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

/** Opens its step again once there is something to see in it. */
function Segment({ step: { route, label, status }, position, draftId }: SegmentProps) {
  const navigation = useNavigation<NativeStackNavigationProp<ReportStackParamList>>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'WhereWhen'>>();
  const { colors } = useTheme();
  const isReached = status !== 'upcoming';
  const canOpen = Boolean(draftId && route && isReached);

  function open() {
    if (!draftId || !route) return;
    const editing = params?.editCompleted === true && { editCompleted: true };
    // A step that is still in the stack is gone back to.
    navigation.navigate(route, { draftId, ...editing }, { pop: true });
  }

  return (
    <Touchable
      onPress={open}
      disabled={!canOpen}
      accessibilityRole={canOpen ? 'button' : 'text'}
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
      <AppText style={[typography.caption, styles.savedText, { color: colors.textSecondary }]}>
        <AppText style={{ color: labelColor, fontWeight: '600' }}>{label}</AppText>
        {` · ${detail}`}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between' },
  where: { flexShrink: 1 },
  // Its words stand in line with the bars, beside the step or below it.
  skip: { marginHorizontal: -spacing.md },
  // Room for a finger, which the bars share with the texts around them.
  segments: { flexDirection: 'row', gap: spacing.xxs, marginVertical: -spacing.xs },
  segment: { flex: 1, height: touchTargets.minimum, justifyContent: 'center' },
  bar: { height: 6, borderRadius: radii.round },
  skipped: { opacity: 0.45 },
  saved: { flexDirection: 'row', alignItems: 'center', gap: spacing.xxs },
  savedText: { flexShrink: 1 },
});
