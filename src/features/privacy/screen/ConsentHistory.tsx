// Lists the person's consents and data requests, with buttons to withdraw consents.
import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { confirm } from '~/core/dialogs/dialogs';
import { withdrawOnlineAssistantReplies } from '~/features/chat/online/onlineAssistantSettings';
import {
  type ConsentRecord,
  isConsentRecord,
  type LedgerEntry,
  listPrivacyHistory,
} from '~/features/consents/consentLedger';
import { withdrawConsentFromPrivacySettings } from '~/features/consents/partnerConsents';
import { describeConsentEntry, selectPrivacyHistoryForDisplay } from '~/features/consents/privacyHistory';
import { fetchRightsRequests, type RightsRequest } from '~/features/consents/rightsRequests';
import { RemoteConsentWithdrawalPendingError } from '~/features/consents/withdrawal';
import { HISTORY_COPY as COPY, RIGHTS_COPY } from '~/i18n/privacyCopy';
import { Button, useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { spacing } from '~/ui/theme/tokens';
import { useRunningPrivacyTask } from '../privacyTask';
import { Line, Notice, PrivacyCard } from './PrivacyCard';

const formatDate = (date: Date) => date.toLocaleDateString();

export function RightsCard() {
  const [requests, setRequests] = useState<RightsRequest[] | 'loading' | 'unavailable'>('loading');
  useEffect(() => {
    let isOpen = true;
    void fetchRightsRequests()
      .catch(() => 'unavailable' as const)
      .then((found) => isOpen && setRequests(found));
    return () => {
      isOpen = false;
    };
  }, []);

  return (
    <PrivacyCard title={RIGHTS_COPY.title} description={RIGHTS_COPY.description}>
      {typeof requests === 'string' ? (
        <Line text={RIGHTS_COPY[requests]} />
      ) : requests.length === 0 ? (
        <Line text={RIGHTS_COPY.none} />
      ) : (
        requests.map(({ id, requestType, status, dueAt }) => (
          <Line key={id} text={RIGHTS_COPY.line(requestType, status, dueAt ? formatDate(dueAt) : null)} />
        ))
      )}
      <Notice variant="warning" text={RIGHTS_COPY.notAccepted} />
    </PrivacyCard>
  );
}

export function HistoryCard() {
  const { show } = useToast();
  const [entries, setEntries] = useState<LedgerEntry[]>([]);
  const [isBusy, run] = useBusy();
  const isBlocked = useRunningPrivacyTask() !== null || isBusy;

  /** If a list can't be read, the old one stays on screen. */
  const load = useCallback(async () => {
    const found = await listPrivacyHistory().catch(() => null);
    if (found) setEntries(found);
  }, []);
  useEffect(() => void load(), [load]);

  async function withdraw({ id, purpose }: ConsentRecord) {
    if (!(await confirm({ ...COPY.question, destructive: true }))) return;
    try {
      await (purpose === 'online_assistant'
        ? withdrawOnlineAssistantReplies()
        : withdrawConsentFromPrivacySettings(id));
      show(COPY.withdrawn);
    } catch (error) {
      show(error instanceof RemoteConsentWithdrawalPendingError ? COPY.pending : COPY.failed);
    }
    await load();
  }

  return (
    <PrivacyCard title={COPY.title} description={COPY.description}>
      {entries.length === 0 && <Line text={COPY.none} />}
      {selectPrivacyHistoryForDisplay(entries).map((entry) =>
        isConsentRecord(entry) ? (
          <View key={entry.id} style={styles.entry}>
            <Line text={describeConsentEntry(entry, formatDate)} />
            {(entry.status === 'granted' || entry.remoteWithdrawalStatus === 'pending') && (
              <Button
                title={entry.status === 'granted' ? COPY.withdraw : COPY.retry}
                variant="outline"
                size="sm"
                disabled={isBlocked}
                style={styles.action}
                onPress={() => void run(() => withdraw(entry))}
              />
            )}
          </View>
        ) : (
          <Line
            key={entry.id}
            text={COPY.policyLine(entry.documentType, entry.version, formatDate(new Date(entry.acceptedAt)))}
          />
        ),
      )}
      <Notice variant="info" text={COPY.draftPolicies} />
    </PrivacyCard>
  );
}

const styles = StyleSheet.create({ entry: { gap: spacing.xs }, action: { alignSelf: 'flex-start' } });
