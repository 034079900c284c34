// Shows the report as one text to read, change, save and export. Nothing is sent from here.
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { StyleSheet, View } from 'react-native';
import { notify } from '~/core/dialogs/dialogs';
import { ReportStepFrame } from '~/features/report/ReportStepFrame';
import { STATEMENT_REVIEW_COPY as COPY } from '~/i18n/statementCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { EmptyState, FeatureHeader, IconButton, LoadingState } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import { ReportNotOpened } from '../ReportNotOpened';
import { CheckCodeCard } from './CheckCodeCard';
import { HistoryCard } from './HistoryCard';
import { SourcesCard } from './SourcesCard';
import { StatementCard } from './StatementCard';
import { StatementExportCard } from './StatementExportCard';
import { type StatementReview, useStatementReview } from './useStatementReview';

/**
 * Calls the hook once and hands the same object to the header, the statement card and the export
 * card, so that all three work on one state. `forward` is there only with a statement, so a report
 * that is loading, failed or empty offers nothing to save.
 */
export function StatementReviewScreen() {
  const review = useStatementReview();
  // Loading, failure and content are each drawn on their own condition, but the empty state needs
  // all three to be absent. Without the check of `hasFailed`, a report that could not be read
  // would look like one that says nothing.
  const { isLoading, hasFailed, statement } = review;
  return (
    <ReportStepFrame
      onBack={review.close}
      backTitle={COPY.close}
      forward={
        statement && { title: COPY.save, loading: review.isSaving, onPress: () => void review.acceptStatement() }
      }
    >
      <Header review={review} />
      {isLoading && <LoadingState message={COPY.loading} />}
      {hasFailed && <ReportNotOpened onAgain={review.readAgain} />}
      {!isLoading && !hasFailed && !statement && (
        <EmptyState icon="document-text-outline" title={COPY.emptyTitle} message={COPY.emptyMessage} />
      )}
      {statement && (
        <>
          <FeatureHeader
            eyebrow={COPY.header.eyebrow}
            title={COPY.header.title}
            description={COPY.header.description}
            icon="document-text-outline"
            tone="evidence"
            stats={[
              { label: COPY.header.words, value: statement.wordCount, icon: 'text-outline' },
              { label: COPY.header.readTime, value: COPY.header.minutes(statement.readingTime), icon: 'time-outline' },
              { label: COPY.header.sources, value: statement.sources.length, icon: 'layers-outline' },
            ]}
          />
          <StatementCard review={review} statement={statement} />
          <SourcesCard sources={statement.sources} />
          <StatementExportCard review={review} />
          <CheckCodeCard content={statement.content} />
          <HistoryCard entries={review.history} />
        </>
      )}
    </ReportStepFrame>
  );
}

/**
 * Drawn in every state, so the way back is there even while the report loads or after it failed to
 * open. Help waits for a statement.
 */
function Header({ review: { goBack, statement } }: { review: StatementReview }) {
  // `routeNames` lists the screens the navigator knows, not those that were visited, so the test
  // below tells which navigator holds the page and does not change as the person moves about.
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  /** Opened from a case, the page stands below the app's own bar, which holds the way back and the title. */
  const hasBar = navigation.getState().routeNames.includes('CaseDetail');
  return (
    <View style={styles.header}>
      {!hasBar && (
        <>
          <IconButton icon="arrow-back" accessibilityLabel={COPY.goBack} onPress={goBack} />
          <AppText type="titleMedium" style={styles.title}>
            {COPY.title}
          </AppText>
        </>
      )}
      {statement && (
        <IconButton
          icon="help-circle-outline"
          accessibilityLabel={COPY.help.label}
          onPress={() => void notify(COPY.help)}
        />
      )}
    </View>
  );
}

/**
 * `flex-end` keeps the help button on the right when it stands alone. With the title present, its
 * `flex: 1` takes up the free width and pushes the button there.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: spacing.xs,
    marginLeft: -spacing.sm,
  },
  title: { flex: 1 },
});
