import { useState } from 'react';
import {
  devPrivacyError,
  getPrivacySafeErrorReason,
  getPrivacySafeHttpStatus,
} from '~/core/diagnostics/privacyDiagnostics';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import {
  PartnerSharingConsentUnknownError,
  stopAllPartnerSharing,
  stopPartnerSharing,
} from '~/features/consents/partnerConsents';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { getPartnerStableIdForCase, summarizePartnerSharing } from '~/features/support/partners/partnerSummary';
import type { PartnerCopy } from '~/i18n/partnerCopy';
import { type NavigationHandle, resetReportStackToRoute } from '~/navigation/reportNavigation';
import { Button, useToast } from '~/ui';
import type { CaseEvent } from '../caseRecords';
import { DetailCard, Fact, Note } from './DetailCard';

type Props = {
  events: readonly CaseEvent[];
  draft: ReportDraft | null;
  navigation: NavigationHandle;
  /** The report on this phone has changed. */
  onDraftChange: () => Promise<void>;
};

export function PartnerSharingCard({ events, draft, navigation, onDraftChange }: Props) {
  const sharing = draft?.partnerSharing ?? null;
  const partnerId = getPartnerStableIdForCase({ sharing, events });
  const partner = getPartnerSharingCopyFor(partnerId);
  const { isBusy, stopThis, stopAll } = useStopSharing({ partnerId, partner, draft, onDraftChange });
  const summary = summarizePartnerSharing({ sharing, events });
  if (!summary) return null;

  const { caseDetail: copy, timeline } = partner;
  const { state, label, reference, callbackShared, attentionMessage, stopSharing } = summary;
  return (
    <DetailCard title={copy.cardTitle} icon="people-outline">
      <Fact label={copy.statusLabel} value={label} />
      {reference && <Fact label={copy.referenceLabel} value={reference} />}
      {(stopSharing === 'available' || callbackShared) && (
        <Fact label={copy.callbackLabel} value={callbackShared ? copy.callbackShared : copy.callbackNotShared} />
      )}
      {reference && state !== 'withdrawn' && <Note text={timeline.callHint} />}
      {attentionMessage && <Note text={attentionMessage} />}
      {attentionMessage && draft && (
        <Button
          title={copy.reviewSharing}
          variant="outline"
          onPress={() => resetReportStackToRoute(navigation, 'ConsentGate', { draftId: draft.id, editCompleted: true })}
        />
      )}
      {stopSharing === 'available' && (
        <Button title={copy.stopButton} variant="destructive" loading={isBusy} onPress={stopThis} />
      )}
      {stopSharing === 'all_reports' && (
        <>
          <Note text={copy.stopUnavailableBody} />
          <Button title={copy.stopAllButton} variant="destructive" loading={isBusy} onPress={stopAll} />
        </>
      )}
    </DetailCard>
  );
}

function useStopSharing({
  partnerId,
  partner: { caseDetail: copy },
  draft,
  onDraftChange,
}: Pick<Props, 'draft' | 'onDraftChange'> & { partnerId: string; partner: PartnerCopy }) {
  const { show } = useToast();
  const [isBusy, setBusy] = useState(false);

  async function isWanted(title: string, message: string, stop: string) {
    const answer = await confirmCenter.request({
      title,
      message,
      actions: [
        { id: 'cancel', label: copy.stopCancel, role: 'cancel' },
        { id: 'stop', label: stop, role: 'destructive' },
      ],
    });
    return answer === 'stop';
  }

  async function run(message: string, work: () => Promise<void>) {
    setBusy(true);
    try {
      await work();
    } catch (error) {
      if (error instanceof PartnerSharingConsentUnknownError) throw error;
      devPrivacyError(message, { reason: getPrivacySafeErrorReason(error), status: getPrivacySafeHttpStatus(error) });
      show({ title: copy.stopPendingTitle, message: copy.stopPendingBody, variant: 'warning' });
    } finally {
      setBusy(false);
    }
  }

  async function stopAll() {
    if (!(await isWanted(copy.stopAllConfirmTitle, copy.stopAllConfirmBody, copy.stopAllConfirmAction))) return;
    await run('stop all partner sharing failed', async () => {
      const count = await stopAllPartnerSharing(partnerId);
      await onDraftChange();
      const message = count > 0 ? copy.stopAllDoneBody : copy.stopAllNoneBody;
      show({ title: copy.stopDoneTitle, message, variant: count > 0 ? 'success' : 'info' });
    });
  }

  async function stopThis() {
    if (!draft) return stopAll();
    if (!(await isWanted(copy.stopConfirmTitle, copy.stopConfirmBody, copy.stopConfirmAction))) return;
    try {
      await run('stop partner sharing failed', async () => {
        await stopPartnerSharing(draft);
        await onDraftChange();
        show({ title: copy.stopDoneTitle, message: copy.stopDoneBody, variant: 'success' });
      });
    } catch {
      // This phone doesn't know which consent belongs to this report.
      show({ title: copy.stopPendingTitle, message: copy.stopUnavailableBody, variant: 'info' });
      await stopAll();
    }
  }

  return { isBusy, stopThis: () => void stopThis(), stopAll: () => void stopAll() };
}
