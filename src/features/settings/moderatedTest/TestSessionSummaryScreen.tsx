/*
 * Shows what a moderated test has stored, and lets the person correct, copy or delete it. One load
 * reads events, issues and session together into a single state object, and the lists, the counts
 * and the assistance buttons are all drawn from it. The actions run through one helper that turns
 * their outcome into a toast. Deletions ask first and then load again, so that the screen shows
 * what is left in the store.
 */
import { useCallback, useEffect, useState } from 'react';
import { View } from 'react-native';
import { copyText } from '~/core/copyText';
import { confirm } from '~/core/dialogs/dialogs';
import { buildContentFreeAggregateReport } from '~/features/measurement/aggregateReport';
import { getMeasurementModeDecision } from '~/features/measurement/measurement';
import type { MeasurementEvent, MeasurementIssueReport } from '~/features/measurement/measurementRecords';
import {
  deleteAllLocalTestData,
  deleteIssueReports,
  deleteMeasurementEvents,
  getMeasurementSession,
  listIssueReports,
  listMeasurementEvents,
  type MeasurementSession,
  setMeasurementSessionAssistance,
  withdrawMeasurementConsent,
} from '~/features/measurement/measurementStore';
import { getModeratedTestCopy } from '~/i18n/measurementCopy';
import { Button, useToast } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { TestCard, TestNotice, TestScreen } from './TestScreen';

const COPY = getModeratedTestCopy();
/**
 * `as const` keeps the first entries as literal types, which lets them be passed to `assist`
 * unconverted. The order here is the order of the buttons.
 */
const ASSISTANCE = [
  ['none', COPY.assistanceNone],
  ['moderator', COPY.assistanceModerator],
  ['not_recorded', COPY.assistanceNotRecorded],
] as const;

type StoredTest = { events: MeasurementEvent[]; issues: MeasurementIssueReport[]; session: MeasurementSession | null };

export function TestSessionSummary() {
  const { show } = useToast();
  const [decision] = useState(getMeasurementModeDecision);
  // Before the first load, and after a failed one, the lists are empty and show their "none"
  // texts. A null session hides the assistance card, because there is nothing to set the value on.
  const [{ events, issues, session }, setStored] = useState<StoredTest>({ events: [], issues: [], session: null });

  // The state is replaced only when all three reads succeed, so a failure leaves the earlier rows
  // in place instead of a mix of old and new. The error is handled here and doesn't reach the
  // caller.
  const load = useCallback(async () => {
    try {
      const [storedEvents, storedIssues, storedSession] = await Promise.all([
        listMeasurementEvents(),
        listIssueReports(),
        getMeasurementSession(),
      ]);
      setStored({ events: storedEvents, issues: storedIssues, session: storedSession });
    } catch {
      show({ title: COPY.loadFailed, variant: 'error' });
    }
  }, [show]);

  useEffect(() => {
    void load();
  }, [load]);

  // Waits for `work` before it reports success, and turns whatever `work` throws into the error
  // toast. Callers can therefore drop the promise with `void`.
  async function tellHowItWent(work: () => Promise<unknown>, done: string) {
    try {
      await work();
      show({ title: done, variant: 'success' });
    } catch {
      show({ title: COPY.saveFailed, variant: 'error' });
    }
  }

  const assist = (assistance: MeasurementSession['assistance']) =>
    tellHowItWent(async () => {
      const changed = await setMeasurementSessionAssistance(assistance);
      // Built on the latest state and not on the one from the render, so that a load finishing in
      // the meantime keeps its events and issues.
      setStored((now) => ({ ...now, session: changed }));
    }, COPY.saved);

  // The report is built inside the callback, so an error while building it ends in the same toast
  // as a failed copy. It covers the events and issues now in the state, and the indent of 2 keeps
  // the JSON readable.
  const copyAggregate = () =>
    tellHowItWent(
      () => copyText(JSON.stringify(buildContentFreeAggregateReport(events, issues), null, 2)),
      COPY.aggregateCopied,
    );

  // Returns the press handler instead of running anything, which is why the buttons can call
  // `remove(...)` during render. Declining the question ends without a toast, since nothing was
  // changed.
  const remove = (work: () => Promise<unknown>) => async () => {
    const { confirmDeleteTitle: title, confirmDeleteBody: message, confirmDelete: confirmLabel, cancel } = COPY;
    if (!(await confirm({ title, message, confirmLabel, cancelLabel: cancel, destructive: true }))) {
      return;
    }
    // The load has to come after the deletion, or it would bring the old rows back. If the
    // deletion throws, the load is skipped and the rows stay.
    await tellHowItWent(async () => {
      await work();
      await load();
    }, COPY.deleted);
  };

  // The banner depends on the decision, but the deletions and the withdrawal don't: stored data
  // can still be removed when measurement is turned off.
  return (
    <TestScreen title={COPY.summaryTitle} text={COPY.summaryBody}>
      {decision.enabled && <TestNotice variant="warning" title={COPY.enabledBanner} text={COPY.consentBody} />}
      {session && (
        <TestCard title={COPY.assistanceTitle} text={COPY.assistanceBody}>
          {ASSISTANCE.map(([assistance, title]) => (
            <Button
              key={assistance}
              title={title}
              variant={session.assistance === assistance ? 'primary' : 'outline'}
              selected={session.assistance === assistance}
              fullWidth
              onPress={() => void assist(assistance)}
            />
          ))}
        </TestCard>
      )}
      <TestCard
        title={`${COPY.eventsHeading} (${events.length})`}
        text={events.length === 0 ? COPY.noEvents : undefined}
      >
        {events.map((event) => (
          <StoredRow
            key={event.eventId}
            title={event.name}
            facts={[event.screenId, event.outcome, `${event.elapsedMsBucket} ms bucket`]}
            hasDiagnostics={Boolean(event.diagnostics)}
          />
        ))}
      </TestCard>
      <TestCard
        title={`${COPY.issuesHeading} (${issues.length})`}
        text={issues.length === 0 ? COPY.noIssues : undefined}
      >
        {issues.map((issue) => (
          <StoredRow
            key={issue.issueId}
            title={issue.category}
            facts={[issue.screenId, issue.severity, issue.actualBehavior]}
            hasDiagnostics={Boolean(issue.diagnostics)}
          />
        ))}
      </TestCard>
      <Button title={COPY.copyAggregate} fullWidth onPress={() => void copyAggregate()} />
      <Button title={COPY.deleteEvents} variant="outline" fullWidth onPress={remove(deleteMeasurementEvents)} />
      <Button title={COPY.deleteIssues} variant="outline" fullWidth onPress={remove(deleteIssueReports)} />
      <Button
        title={COPY.withdraw}
        variant="destructive"
        fullWidth
        onPress={remove(() => withdrawMeasurementConsent())}
      />
      <Button title={COPY.deleteAll} variant="destructive" fullWidth onPress={remove(deleteAllLocalTestData)} />
    </TestScreen>
  );
}

/**
 * Carries only whether diagnostics are attached, so a row tells that they exist without showing
 * them.
 */
type StoredRowProps = { title: string; facts: string[]; hasDiagnostics: boolean };

function StoredRow({ title, facts, hasDiagnostics }: StoredRowProps) {
  // The facts ['home', 'medium', 'control_unresponsive'] become "home · medium ·
  // control_unresponsive".
  return (
    <View>
      <AppText type="labelLarge">{title}</AppText>
      <AppText type="bodyS">{facts.join(' · ')}</AppText>
      <AppText type="caption">{hasDiagnostics ? COPY.diagnosticsIncluded : COPY.diagnosticsExcluded}</AppText>
    </View>
  );
}
