/*
 * Draws the time page: now or a chosen date and time, how exact that is, and how long it lasted.
 * It is fully controlled, so each press goes up as a partial change and comes back through the
 * time prop. The form can hold a value that nobody chose, such as a date taken from the clock, so
 * time.given records which ones were really answered. Only those are shown as set or selected.
 */
import { StyleSheet, View } from 'react-native';
import { WHERE_WHEN_COPY as COPY, DURATION_COPY, TIME_ACCURACY_COPY } from '~/i18n/reportCopy';
import { Card, CardContent, Checkbox, Chip, ChoiceCard } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import { DateField } from './DateField';
import { ReportStepHeader } from './ReportStepHeader';
import { TimeField } from './TimeField';
import { DURATIONS, TIME_ACCURACIES, type TimeForm } from './whereWhenForm';

type WhereWhenTimeProps = {
  time: TimeForm;
  /**
   * Partial reaches only the top level, so a change to given has to carry the whole object. The
   * callers below spread time.given first; without that, answering the time would forget that the
   * date was answered.
   */
  change: (change: Partial<TimeForm>) => void;
  /**
   * Separate from change, because ticking and unticking is more than one flag: unticking has to
   * bring back the earlier date and time. Both fields are hidden while it is ticked.
   */
  chooseNow: (isNow: boolean) => void;
};

export function WhereWhenTime({ time, change, chooseNow }: WhereWhenTimeProps) {
  return (
    <>
      <ReportStepHeader eyebrow={COPY.eyebrow} title={COPY.whenTitle} helper={COPY.whenHelper} />
      <Card>
        <CardContent style={styles.card}>
          <Checkbox {...COPY.now} checked={time.useCurrentTime} onCheckedChange={chooseNow} />
          {!time.useCurrentTime && (
            <View style={styles.moment}>
              <DateField
                label={COPY.date}
                value={time.incidentDate}
                isSet={time.given.date}
                onChange={(incidentDate) => change({ incidentDate, given: { ...time.given, date: true } })}
              />
              <TimeField
                label={COPY.time}
                value={time.incidentTime}
                isSet={time.given.time}
                onChange={(incidentTime) => change({ incidentTime, given: { ...time.given, time: true } })}
              />
            </View>
          )}
        </CardContent>
      </Card>
      <Card>
        <CardContent style={styles.card}>
          <View role="radiogroup" accessibilityLabel={COPY.accuracy} style={styles.group}>
            <AppText type="label" tone="textSecondary">
              {COPY.accuracy}
            </AppText>
            {TIME_ACCURACIES.map((accuracy) => (
              <ChoiceCard
                key={accuracy}
                title={TIME_ACCURACY_COPY[accuracy].label}
                description={TIME_ACCURACY_COPY[accuracy].description}
                selected={time.given.accuracy && time.timeAccuracy === accuracy}
                onPress={() => change({ timeAccuracy: accuracy, given: { ...time.given, accuracy: true } })}
              />
            ))}
          </View>
          <View role="group" accessibilityLabel={COPY.duration} style={styles.group}>
            <AppText type="label" tone="textSecondary">
              {COPY.duration}
            </AppText>
            <View style={styles.chips}>
              {DURATIONS.map((duration) => {
                // Pressing the selected chip again clears the answer: 'seconds' becomes ''. The
                // accuracy cards have no such way back; pressing one again sends the same value.
                const isSelected = time.duration === duration;
                return (
                  <Chip
                    key={duration}
                    label={DURATION_COPY[duration]}
                    selected={isSelected}
                    onPress={() => change({ duration: isSelected ? '' : duration })}
                  />
                );
              })}
            </View>
          </View>
        </CardContent>
      </Card>
    </>
  );
}

const styles = StyleSheet.create({
  card: { gap: spacing.md },
  moment: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  group: { gap: spacing.xs },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
});
