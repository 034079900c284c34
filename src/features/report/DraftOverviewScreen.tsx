/*
 * Shows how far one draft has come and leads on from there. The draft id from the route goes into
 * useReport, and the draft that comes back is turned into a single progress object that feeds the
 * badge, the segments, the cards and the explanation, so they can't disagree. The main button asks
 * for its target when pressed, while each card opens its own step. The only state kept here is
 * which card is being explained.
 */
import { type CompositeNavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCompletedReportRedirect } from '~/features/drafts/open/useCompletedReportRedirect';
import { useReport } from '~/features/drafts/open/useReport';
import { canOpenStatementReview, getDraftOverviewContinueTarget } from '~/features/drafts/open/useReportDraftIdentity';
import { getResumeProgress } from '~/features/drafts/record/wizardSteps';
import { DRAFT_OVERVIEW_COPY as COPY } from '~/i18n/reportCopy';
import type { ReportStackParamList, RootStackParamList } from '~/navigation/routes';
import { Badge, Button } from '~/ui';
import { Screen } from '~/ui/screens/Screen';
import { useKeepsOnlyMainButton } from '~/ui/screens/useScrollsWhole';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, layout, radii, spacing } from '~/ui/theme/tokens';
import { cardDetails, cardStatus, OVERVIEW_CARDS, type OverviewCard, saveLine } from './draftOverview';
import { OverviewCardRow } from './OverviewCardRow';
import { OverviewExplanation } from './OverviewExplanation';
import { ReportStepHeader } from './ReportStepHeader';

type OverviewNavigation = CompositeNavigationProp<
  NativeStackNavigationProp<ReportStackParamList, 'DraftOverview'>,
  NativeStackNavigationProp<RootStackParamList>
>;

export function DraftOverviewScreen() {
  const navigation = useNavigation<OverviewNavigation>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'DraftOverview'>>();
  const { colors } = useTheme();
  // Holds the card itself and not a flag, so the explanation gets its card from the same value
  // that makes it appear; null means it is closed.
  const [explained, setExplained] = useState<OverviewCard | null>(null);

  // An id that is missing, empty or only spaces becomes undefined, so '  ' is treated like no id
  // at all. Any other id is passed on untrimmed.
  const report = useReport(params?.draftId?.trim() ? params.draftId : undefined);
  const { draftId, draftData, error } = report;
  const isOpening = report.presence === 'opening';
  useCompletedReportRedirect(navigation, draftData);

  // Runs on every render, also while the draft is still opening or could not be read, so the steps
  // and cards are drawn in those states too.
  const progress = getResumeProgress(draftData);
  // One line for two places: the caption under the segments, which turns destructive on an error,
  // and the save section of the explanation.
  const saved = saveLine(report);

  function handleContinue() {
    // Worked out at the press, from the id and draft of the latest render. An id without a draft
    // ends at Cases, and only the other targets carry params, which is why the two calls are
    // separate.
    const target = getDraftOverviewContinueTarget(draftId, draftData);
    if (target.route === 'Cases') navigation.navigate('Cases');
    else navigation.navigate(target.route, target.params);
  }

  // Decides where the main button stands: in the footer if true, at the top of the actions if
  // false. Both places test the same flag, so the button is there exactly once.
  const isCramped = useKeepsOnlyMainButton();
  const wayOn = (
    <Button
      title={progress.isComplete ? COPY.review : COPY.continue}
      size="lg"
      fullWidth
      loading={isOpening}
      onPress={handleContinue}
    />
  );
  // The page stays usable without a draft: a card's onOpen does nothing while draftId is empty,
  // but its explanation still opens, as that needs only the card and the progress. The closing
  // button appears only if there is a screen to go back to.
  return (
    <Screen scrollable edges={['left', 'right']} footer={isCramped && wayOn}>
      <View style={styles.page}>
        <ReportStepHeader eyebrow={COPY.eyebrow} title={COPY.title} helper={COPY.subtitle} />
        <View style={[styles.panel, { backgroundColor: colors.surface, borderColor: colors.border }]}>
          <View style={styles.panelHead}>
            <AppText type="labelLarge" style={styles.panelTitle}>
              {COPY.progress}
            </AppText>
            <Badge size="sm" variant={progress.isComplete ? 'success' : 'info'}>
              {`${progress.completedSteps}/${progress.totalSteps}`}
            </Badge>
          </View>
          <View
            accessible
            accessibilityRole="progressbar"
            accessibilityLabel={COPY.stepsDone(progress.completedSteps, progress.totalSteps)}
            style={styles.segments}
          >
            {progress.steps.map(({ id, status }) => (
              <View
                key={id}
                style={[
                  styles.segment,
                  { backgroundColor: status === 'complete' || status === 'skipped' ? colors.primary : colors.divider },
                ]}
              />
            ))}
          </View>
          <AppText type="caption" tone={error ? 'destructive' : 'textSecondary'}>
            {saved}
          </AppText>
        </View>
        <View style={styles.actions}>
          {!isCramped && wayOn}
          {canOpenStatementReview(draftId) && (
            <Button
              title={COPY.statement}
              accessibilityHint={COPY.statementHint}
              variant="outline"
              fullWidth
              onPress={() => navigation.navigate('StatementReview', { draftId })}
            />
          )}
        </View>
        <View style={[styles.cards, { backgroundColor: colors.surface, borderColor: colors.border }]}>
          {OVERVIEW_CARDS.map((card, index) => (
            <OverviewCardRow
              key={card.id}
              card={card}
              status={cardStatus(card, progress)}
              isFirst={index === 0}
              onOpen={() => draftId && navigation.navigate(card.route, { draftId })}
              onExplain={() => setExplained(card)}
            />
          ))}
        </View>
        {navigation.canGoBack() && (
          <Button title={COPY.close} variant="outline" fullWidth onPress={() => navigation.goBack()} />
        )}
      </View>
      {explained && (
        <OverviewExplanation
          card={explained}
          details={cardDetails(explained, progress)}
          saved={saved}
          onClose={() => setExplained(null)}
        />
      )}
    </Screen>
  );
}

/**
 * Segments have flex: 1, so they split the row evenly however many steps there are: four steps
 * give four equal bars. The cards clip their overflow because the rows inside have square corners
 * that would otherwise cover the rounded frame.
 */
const styles = StyleSheet.create({
  page: { gap: spacing.md, padding: layout.screenGutter },
  panel: { gap: spacing.xs, padding: spacing.md, borderRadius: radii.card, borderWidth: borders.standard },
  panelHead: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: spacing.xs },
  panelTitle: { flexShrink: 1 },
  segments: { flexDirection: 'row', gap: spacing.xxs },
  segment: { flex: 1, height: 6, borderRadius: radii.round },
  actions: { gap: spacing.xs },
  cards: { borderRadius: radii.card, borderWidth: borders.standard, overflow: 'hidden' },
});
