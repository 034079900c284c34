/*
 * Shows the latest draft with a way to go on, or offers a new report if there is none.
 * useReportHub supplies the drafts, and the first of them decides nearly everything: the titles,
 * the main button, the further actions and where the outline stands. The rest are listed below in
 * short. Loading, an empty list and a failed read are kept apart, so the page doesn't claim more
 * than it knows.
 */
import { type CompositeNavigationProp, useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { nameDraft } from '~/features/drafts/record/nameDraft';
import { getResumeProgress, openDraftResume } from '~/features/drafts/record/wizardSteps';
import { REPORT_HUB_COPY as COPY } from '~/i18n/reportCopy';
import { resetReportStackToRoute } from '~/navigation/reportNavigation';
import type { ReportStackParamList, RootStackParamList } from '~/navigation/routes';
import { Button, DashboardTemplate, ListRow } from '~/ui';
import { useKeepsOnlyMainButton } from '~/ui/screens/useScrollsWhole';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { focusStep } from './focusStep';
import { formatSavedAt } from './formatSavedAt';
import { ReportOutline } from './ReportOutline';
import { ReportStepHeader } from './ReportStepHeader';
import { useReportHub } from './useReportHub';

/**
 * With three other drafts, two get a row and a button leads to all of them in Cases. With two, the
 * button is left out.
 */
const MOST_OTHERS = 2;

type HubNavigation = CompositeNavigationProp<
  NativeStackNavigationProp<ReportStackParamList, 'ReportHome'>,
  NativeStackNavigationProp<RootStackParamList>
>;

export function ReportHubScreen() {
  const navigation = useNavigation<HubNavigation>();
  const { colors } = useTheme();
  const { drafts, hasFinished, error } = useReportHub();
  // Null means still loading and an empty list means none, but both leave current undefined. That
  // is why the rendering below tests drafts for null first. The list has to come with the latest
  // draft in front, as it isn't sorted here.
  const [current, ...others] = drafts ?? [];
  // If the drafts could not be read, the screen must not say that there are none.
  const noDraftText = error ? undefined : hasFinished ? `${COPY.empty} ${COPY.savedInCases}` : COPY.empty;
  // Built once for two places: above the actions if there is a draft, below them if not. After a
  // failed read without drafts it is left out.
  const outline = <ReportOutline draft={current} />;
  // If true, the main button moves from the actions to the footer. The footer also waits for the
  // drafts, because until then the button can't know whether to continue or to start.
  const isCramped = useKeepsOnlyMainButton();
  // Plain props and not an element, because they are used in two ways: spread into a Button, or
  // handed to the footer as its primary action. The const assertion keeps 'right' a literal type.
  const wayOn = {
    title: current ? COPY.continueDraft : COPY.startReport,
    icon: <Icon name="arrow-forward" size={20} color={colors.primaryForeground} />,
    iconPosition: 'right',
    // Continuing passes the whole draft, from which the step to resume is found. Starting passes
    // no draft id, so the first step opens without an earlier draft.
    onPress: () =>
      current ? openDraftResume(navigation, current) : resetReportStackToRoute(navigation, 'WhatHappened'),
  } as const;

  // An error and a draft can be shown together, since a later read may fail after an earlier one
  // succeeded. Then the header and the actions still go by the draft, and the message is added
  // under the header.
  return (
    <DashboardTemplate
      edges={['left', 'right']}
      footerActions={isCramped && drafts ? { primaryAction: wayOn } : undefined}
    >
      {drafts === null ? (
        <View style={styles.loading}>
          <ActivityIndicator size="small" color={colors.primary} aria-hidden />
          <AppText type="bodySmall" tone="textSecondary">
            {COPY.loading}
          </AppText>
        </View>
      ) : (
        <>
          <ReportStepHeader
            eyebrow={current ? COPY.latestEyebrow : COPY.newEyebrow}
            title={current ? COPY.continueTitle : COPY.startTitle}
            helper={current ? COPY.subtitle(COPY.drafts(drafts.length), evidenceText(current)) : noDraftText}
          />
          {error && (
            <AppText type="bodySmall" tone="destructive">
              {error}
            </AppText>
          )}
          {current && outline}
          <View style={styles.actions}>
            {!isCramped && <Button {...wayOn} size="lg" fullWidth />}
            {current && (
              <Button
                title={COPY.startAnother}
                variant="ghost"
                fullWidth
                onPress={() => resetReportStackToRoute(navigation, 'WhatHappened')}
              />
            )}
            {current ? (
              <View style={styles.pair}>
                <Button
                  title={COPY.addEvidence}
                  variant="outline"
                  style={styles.half}
                  onPress={() => resetReportStackToRoute(navigation, 'EvidenceDetail', { draftId: current.id })}
                />
                <Button
                  title={COPY.cases}
                  variant="secondary"
                  style={styles.half}
                  onPress={() => navigation.navigate('Cases')}
                />
              </View>
            ) : (
              <Button
                title={COPY.reviewCases}
                variant="secondary"
                fullWidth
                onPress={() => navigation.navigate('Cases')}
              />
            )}
          </View>
          {!current && !error && outline}
          {others.length > 0 && (
            <View style={styles.others}>
              <View style={styles.othersHead}>
                <AppText accessibilityRole="header" type="titleSmall">
                  {COPY.otherDrafts}
                </AppText>
                <AppText type="caption" tone="textSecondary">
                  {COPY.more(others.length)}
                </AppText>
              </View>
              {others.slice(0, MOST_OTHERS).map((draft) => (
                <OtherDraft key={draft.id} draft={draft} onPress={() => openDraftResume(navigation, draft)} />
              ))}
              {others.length > MOST_OTHERS && (
                <Button title={COPY.allDrafts} variant="ghost" fullWidth onPress={() => navigation.navigate('Cases')} />
              )}
            </View>
          )}
        </>
      )}
    </DashboardTemplate>
  );
}

/**
 * A short row for a draft that isn't the current one. Pressing it resumes that draft, just as the
 * main button does for the current one.
 */
function OtherDraft({ draft, onPress }: { draft: ReportDraft; onPress: () => void }) {
  const progress = getResumeProgress(draft);
  // There may be no step to focus on, and the label is then made with an empty name.
  const step = focusStep(progress)?.label ?? '';
  // Can be missing for a draft with nothing to name it by. The title then falls back to the day it
  // was created, and the spoken label leaves the part out: "A. B" with a name, just "A" without.
  const what = nameDraft(draft);
  return (
    <ListRow
      leadingIcon="document-text-outline"
      title={what ?? COPY.untitled(formatDay(draft.createdAt))}
      description={COPY.otherMeta(progress.completedSteps, progress.totalSteps, formatSavedAt(draft.updatedAt))}
      accessibilityLabel={[COPY.otherLabel(step), what].filter(Boolean).join('. ')}
      onPress={onPress}
    />
  );
}

/**
 * An undefined locale means the one set on the device. The year isn't shown.
 */
const formatDay = (day: Date) => day.toLocaleDateString(undefined, { month: 'short', day: 'numeric' });

/**
 * Files go before text: two files and a note are told as two items, and the note isn't mentioned.
 * A note of only spaces counts as no evidence. The defaults cover drafts in which these fields
 * were never set.
 */
function evidenceText({ mediaFiles = [], textEvidence = '' }: ReportDraft): string {
  if (mediaFiles.length > 0) return COPY.evidenceItems(mediaFiles.length);
  return textEvidence.trim() ? COPY.textEvidence : COPY.noEvidence;
}

/**
 * The paired buttons grow to share one row and wrap below each other if their titles don't fit
 * side by side.
 */
const styles = StyleSheet.create({
  loading: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  actions: { gap: spacing.xs },
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  half: { flexGrow: 1, alignSelf: 'stretch' },
  others: { gap: spacing.xs },
  othersHead: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: spacing.xs },
});
