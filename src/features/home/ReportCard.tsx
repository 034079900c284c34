/*
 * Draws the card for writing a report in one of two states, decided by whether progress is null.
 * Without a draft it offers a new report, and may add an illustration and the way to finished
 * reports. With a draft it shows the status line, a bar with a segment for every step, and a
 * button for adding evidence. It keeps no state of its own: the parent passes the draft's progress
 * and handles every press.
 */
import { StyleSheet, View } from 'react-native';
import type { ReportProgressSnapshot } from '~/features/drafts/record/wizardSteps';
import { HOME_COPY } from '~/i18n/homeCopy';
import { Button, Card, CardContent, IconButton } from '~/ui';
import { SafetyIllustration } from '~/ui/brand/SafetyIllustration';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { FinishedReports } from './FinishedReports';

type ReportCardProps = {
  /** The draft to continue. Without one the card offers a new report. */
  progress: ReportProgressSnapshot | null;
  /**
   * Shown under the title when there is a draft; without one, isOutOfReach picks the text in this
   * place.
   */
  status: string;
  /** There are reports on this phone that can't be read now. */
  isOutOfReach: boolean;
  /** Where the reports are that were saved or sent, if there are any. */
  onOpenSaved?: () => void;
  /**
   * Makes room for the illustration, which also needs progress to be null, so it changes nothing
   * while a draft is shown.
   */
  isWide: boolean;
  /**
   * Serves both "start" and "continue". The card passes no argument, so the handler has to know by
   * itself whether there is a draft to open.
   */
  onStart: () => void;
  /**
   * Reachable only with a draft, because its button isn't drawn while progress is null.
   */
  onAddEvidence: () => void;
  onInfoPress: () => void;
};

export function ReportCard({
  progress,
  status,
  isOutOfReach,
  onOpenSaved,
  isWide,
  onStart,
  onAddEvidence,
  onInfoPress,
}: ReportCardProps) {
  const { colors } = useTheme();
  const copy = HOME_COPY.report;
  return (
    <Card>
      <CardContent style={styles.content}>
        <View style={styles.head}>
          <View style={styles.words}>
            <AppText accessibilityRole="header" type="titleMedium">
              {progress ? copy.continueTitle : copy.startTitle}
            </AppText>
            <AppText type="bodySmall" tone="textSecondary">
              {progress ? status : isOutOfReach ? copy.outOfReachText : copy.startText}
            </AppText>
          </View>
          {!progress && isWide && <SafetyIllustration kind="evidence" size={56} />}
          <IconButton
            icon="information-circle-outline"
            accessibilityLabel={copy.moreLabel}
            onPress={onInfoPress}
            style={styles.info}
          />
        </View>
        {progress && (
          <View
            accessible
            accessibilityRole="progressbar"
            accessibilityLabel={copy.progressLabel(progress.completedSteps, progress.totalSteps)}
            style={styles.bar}
          >
            {progress.steps.map(({ id, status: step }) => (
              <View
                key={id}
                style={[
                  styles.segment,
                  { backgroundColor: step === 'complete' || step === 'skipped' ? colors.primary : colors.surfaceAlt },
                ]}
              />
            ))}
          </View>
        )}
        <Button
          title={progress ? copy.continue : copy.start}
          accessibilityLabel={progress ? copy.continueLabel : copy.startLabel}
          size="lg"
          fullWidth
          icon={<Icon name="arrow-forward" size={20} color={colors.primaryForeground} />}
          iconPosition="right"
          onPress={onStart}
        />
        {!progress && onOpenSaved && <FinishedReports onOpen={onOpenSaved} />}
        {progress && <Button title={copy.addEvidence} variant="outline" fullWidth onPress={onAddEvidence} />}
      </CardContent>
    </Card>
  );
}

/**
 * The segments share the width equally through flex, so the bar fits any number of steps. The
 * radius of 3 is half the height of 6, which rounds their ends fully.
 */
const styles = StyleSheet.create({
  content: { gap: spacing.sm },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.xs },
  words: { flex: 1, gap: spacing.xxs },
  // Aligned with the title and with the same button of the other cards.
  info: { marginVertical: -spacing.sm, marginRight: -spacing.md },
  bar: { flexDirection: 'row', gap: spacing.xxs },
  segment: { flex: 1, height: 6, borderRadius: 3 },
});
