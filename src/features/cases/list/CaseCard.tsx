/*
 * Draws one draft or case as a card from a ready-made item. The card doesn't work out the state of
 * the report: tone, wording and next step come from the item's presentation, and the buttons from
 * getCaseCardButtons and getDeleteLabel. Presses go up through onAction together with the item, so
 * the parent does the work and the card keeps no state. Where the item has a reportProgress,
 * ReportProgress draws it in the same palette as the accent and the icon.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { CASE_CARD_COPY as COPY } from '~/i18n/casesCopy';
import { appearance } from '~/phone/appearance';
import { Button, Card, IconButton, StatePill } from '~/ui';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing } from '~/ui/theme/tokens';
import { getTonePalette, type TonePalette } from '~/ui/theme/tonePalette';
import { KIT_TONES } from '../caseTones';
import { Words } from '../detail/DetailCard';
import type { CasePresentation } from '../state/caseDisplayState';
import { type CaseCardAction, getCaseCardButtons, getDeleteLabel } from './caseCardActions';
import type { CaseListItem, CaseReportProgress } from './caseListModel';

/**
 * Further tags are dropped without a sign: of five tags the first three are drawn, and nothing
 * tells of the other two.
 */
const MOST_TAGS = 3;

export type CaseCardProps = {
  item: CaseListItem;
  isSyncing: boolean;
  onAction: (action: CaseCardAction, item: CaseListItem) => void;
};

/**
 * memo compares the props by identity, so a card skips a render of its parent only while it gets
 * the same item object and the same onAction.
 */
export const CaseCard = memo(function CaseCard({ item, isSyncing, onAction }: CaseCardProps) {
  const { colors } = useTheme();
  // The limit below is a switch, not a scale: at 1.2 the texts stop after two lines, at 1.3 they
  // have no limit.
  const { fontScale } = appearance.useWindow();
  const hasRoom = useRoomForPictures();
  // In large type two lines hold only a few words.
  const lines = fontScale < 1.3 ? 2 : undefined;
  // On items from caseListModel, title and reportProgress are getters, so this line is what
  // computes them. Reading title once serves the heading, the buttons and the trash label.
  const { title, presentation, reportProgress, tags, mediaCount, caseId } = item;
  // The last words of what is held back say how it goes on, so they are never cut off.
  const descriptionLines = presentation.remedy === undefined ? lines : undefined;
  const tone = KIT_TONES[presentation.tone];
  const palette = getTonePalette(colors, tone);
  const deleteLabel = getDeleteLabel(item);
  const facts = [COPY.updated(item.lastUpdate), item.location, ...(mediaCount > 0 ? [COPY.evidence(mediaCount)] : [])];
  // A case id wins. Without one, a record in the active section is marked as local, and a draft or
  // closed record gets null and so no line at the foot.
  const place = caseId ? COPY.caseId(caseId) : presentation.section === 'active' ? COPY.localOnly : null;

  // `lines && 1` turns two lines into one and keeps undefined as no limit. During a sync only the
  // retrySync button is disabled. The action is the React key of its button, so a card must not
  // get two buttons with the same action.
  return (
    <Card accentColor={palette.color} accentPosition="left">
      <View style={styles.card}>
        <View style={styles.head}>
          {hasRoom && (
            <View style={[styles.iconBox, { backgroundColor: palette.muted }]}>
              <Icon name={iconOf(presentation)} size={20} color={palette.color} />
            </View>
          )}
          <View style={styles.texts}>
            <AppText accessibilityRole="header" numberOfLines={lines} type="titleSmall">
              {title}
            </AppText>
            <AppText numberOfLines={descriptionLines} type="bodySmall" tone="textSecondary">
              {presentation.description}
            </AppText>
            <StatePill label={presentation.shortLabel} tone={tone} size="sm" />
          </View>
        </View>
        <Words words={facts} />
        <Words words={tags.slice(0, MOST_TAGS)} />
        {reportProgress && <ReportProgress progress={reportProgress} palette={palette} />}
        <View style={[styles.next, { backgroundColor: palette.muted }]}>
          <Icon name="arrow-forward" size={18} color={palette.color} />
          <View style={styles.texts}>
            <AppText numberOfLines={lines && 1} type="labelLarge">
              {presentation.nextActionLabel}
            </AppText>
            <AppText numberOfLines={lines} type="bodySmall" tone="textSecondary">
              {presentation.nextActionDescription}
            </AppText>
          </View>
        </View>
        <View style={styles.foot}>
          {getCaseCardButtons(item).map(({ action, label, variant }) => (
            <Button
              key={action}
              title={label}
              about={title}
              variant={variant}
              size="sm"
              disabled={action === 'retrySync' && isSyncing}
              onPress={() => onAction(action, item)}
            />
          ))}
          {deleteLabel && (
            <IconButton
              icon={<Icon name="trash-outline" size={20} color={colors.destructive} />}
              accessibilityLabel={`${deleteLabel}: ${title}`}
              onPress={() => onAction('delete', item)}
            />
          )}
        </View>
        {place && (
          <AppText type="caption" tone="textSecondary" style={styles.place}>
            {place}
          </AppText>
        )}
      </View>
    </Card>
  );
});

/**
 * The order of the tests matters: a record in the closed section gets the archive icon even if its
 * state is one of the two that call for the alert.
 */
function iconOf({ state, section }: CasePresentation): IconName {
  if (state === 'draft') return 'create-outline';
  if (section === 'closed') return 'archive-outline';
  return state === 'failed_sync' || state === 'needs_attention' ? 'alert-circle-outline' : 'shield-checkmark-outline';
}

function ReportProgress({ progress, palette }: { progress: CaseReportProgress; palette: TonePalette }) {
  const { colors } = useTheme();
  const { completedSteps, totalSteps, percentage, steps, currentStepLabel, nextStepLabel, isComplete } = progress;
  // A step in progress is named first, then the one that comes next. The general text is left for
  // progress that has neither label.
  const next = currentStepLabel ? COPY.currentStep(currentStepLabel) : (nextStepLabel ?? COPY.continueReport);
  // The bar takes percentage as it comes and doesn't derive it from the step counts: with 2 of 4
  // steps and a percentage of 50, the head says 2/4 and the bar fills half of its track. Steps are
  // told by number, counted from 1, and status, without their labels.
  return (
    <View style={[styles.progress, { borderColor: palette.border }]}>
      <View style={styles.progressHead}>
        <AppText type="labelLarge">{COPY.progress}</AppText>
        <AppText type="caption" tone="textSecondary">
          {`${completedSteps}/${totalSteps}`}
        </AppText>
      </View>
      <View style={[styles.track, { backgroundColor: colors.surfaceAlt }]}>
        <View style={[styles.bar, { width: `${percentage}%`, backgroundColor: palette.color }]} />
      </View>
      <View style={styles.words}>
        {steps.map(({ id, status }, index) => (
          <View
            key={id}
            style={[
              styles.word,
              { backgroundColor: status === 'upcoming' ? colors.surfaceAlt : palette.muted },
              status === 'current' && { borderWidth: 1, borderColor: palette.color },
            ]}
          >
            <AppText type="caption" style={{ color: status === 'upcoming' ? colors.textSecondary : palette.color }}>
              {`${COPY.step(index + 1)} ${COPY.stepStatuses[status]}`}
            </AppText>
          </View>
        ))}
      </View>
      <AppText type="bodySmall" tone="textSecondary">
        {isComplete ? COPY.stepsComplete : next}
      </AppText>
    </View>
  );
}

/**
 * The track clips the bar, so the bar needs no radius of its own; both have to keep the same
 * height.
 */
const styles = StyleSheet.create({
  card: { gap: spacing.sm, padding: spacing.md },
  head: { flexDirection: 'row', gap: spacing.sm },
  iconBox: { width: 40, height: 40, borderRadius: radii.sm, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: spacing.xxs },
  words: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  word: { maxWidth: '100%', borderRadius: radii.chip, paddingHorizontal: spacing.xs, paddingVertical: spacing.xxs },
  progress: { gap: spacing.xs, padding: spacing.sm, borderWidth: 1, borderRadius: radii.sm },
  progressHead: { flexDirection: 'row', justifyContent: 'space-between', gap: spacing.xs },
  track: { height: 6, borderRadius: 3, overflow: 'hidden' },
  bar: { height: 6 },
  next: { flexDirection: 'row', gap: spacing.sm, padding: spacing.sm, borderRadius: radii.sm },
  foot: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  place: { alignSelf: 'flex-end', textAlign: 'right' },
});
