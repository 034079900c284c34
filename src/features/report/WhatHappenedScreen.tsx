/*
 * Asks what happened on two pages kept in local state: a grid of pattern tiles, then the optional
 * details. The answers live in useWhatHappened and both pages write through its change function,
 * so turning the page drops none of them. Continue runs goOn from either page, while Back leaves
 * the step only from the tiles. As long as canAnswer is false, ReportUnavailable stands where the
 * pages would be.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { WHAT_HAPPENED_COPY as COPY } from '~/i18n/reportCopy';
import { accessibility } from '~/phone/accessibility';
import { appearance } from '~/phone/appearance';
import { Button } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import { PatternTile } from './PatternTile';
import { ReportStepFrame } from './ReportStepFrame';
import { ReportStepHeader } from './ReportStepHeader';
import { ReportUnavailable } from './ReportUnavailable';
import { ReportWizardProgress } from './ReportWizardProgress';
import { useWhatHappened } from './useWhatHappened';
import { WhatHappenedDetails } from './WhatHappenedDetails';
import { hasDetails, INCIDENT_PATTERNS, toggleId } from './whatHappenedForm';

export function WhatHappenedScreen() {
  // Both limits must hold for isHalf: a window 360 wide passes at font scale 1.0, but not at 1.3,
  // and one 340 wide never does.
  const { width, fontScale } = appearance.useWindow();
  const [page, setPage] = useState<'patterns' | 'details'>('patterns');
  // The tiles hand change a function, so each toggle works on the patterns it is given and not on
  // those of the last render.
  const { form, change, reason, canAnswer, report, isOpening, isFinishing, goBack, stay, goOn, progress } =
    useWhatHappened();
  function show(next: typeof page) {
    setPage(next);
    // Nothing else tells whoever can't see it that the page has changed.
    accessibility.announce(next === 'details' ? COPY.detailsTitle : COPY.title);
  }
  // The hook isn't told which page is open, so stay is how it learns that someone turned back
  // inside the step.
  function showPatterns() {
    stay();
    show('patterns');
  }
  // Counts by the known patterns, not by the length of the stored list, so the number matches the
  // selected tiles: two known ids and one unknown give 2.
  const selectedCount = INCIDENT_PATTERNS.filter((id) => form.patterns.includes(id)).length;

  return (
    <ReportStepFrame
      page={page}
      onBack={page === 'details' ? showPatterns : goBack}
      forward={{ title: COPY.continue, loading: isFinishing || isOpening, onPress: goOn }}
      reason={reason}
    >
      <ReportWizardProgress {...progress} currentStep="WhatHappened" />
      {!canAnswer && <ReportUnavailable report={report} />}
      {canAnswer && page === 'patterns' && (
        <>
          <ReportStepHeader title={COPY.title} helper={COPY.helper} />
          <View role="group" accessibilityLabel={COPY.patternsLabel} style={styles.tiles}>
            {INCIDENT_PATTERNS.map((pattern) => (
              <PatternTile
                key={pattern}
                pattern={pattern}
                selected={form.patterns.includes(pattern)}
                isHalf={width >= 350 && fontScale < 1.3}
                onPress={() => change(({ patterns }) => ({ patterns: toggleId(patterns, pattern) }))}
              />
            ))}
          </View>
          <View accessibilityLiveRegion="polite">
            {selectedCount > 0 && (
              <AppText type="labelMedium" tone="textSecondary">
                {COPY.selected(selectedCount)}
              </AppText>
            )}
          </View>
          {(selectedCount > 0 || hasDetails(form)) && (
            <Button
              title={hasDetails(form) ? COPY.editDetails : COPY.addDetails}
              variant="outline"
              fullWidth
              onPress={() => show('details')}
            />
          )}
        </>
      )}
      {canAnswer && page === 'details' && <WhatHappenedDetails form={form} change={change} />}
    </ReportStepFrame>
  );
}

const styles = StyleSheet.create({ tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm } });
