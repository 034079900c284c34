/*
 * Writes a copy of the person's data to a file, hands the file over for sharing, and tells in a
 * toast what became of it. Creating and sharing are separate steps, and between them the card
 * checks that the person is still on the screen. The button is disabled during any privacy task,
 * but shows its running text only for an export of its own.
 */
import { useState } from 'react';
import { useRunningPrivacyTask } from '~/core/privacyTask';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { useIsHere } from '~/core/useIsHere';
import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { BACKUP_COPY, EXPORT_COPY as COPY } from '~/i18n/privacyCopy';
import { files } from '~/phone/files';
import { Button, Checkbox, useToast } from '~/ui';
import {
  createPrivacyDataExport,
  PRIVACY_DATA_EXPORT_EXCLUDED_STORES,
  PRIVACY_DATA_EXPORT_INCLUDED_STORES,
} from '../createPrivacyDataExport';
import { sharePrivacyDataExportFile } from '../fileHandoff';
import { handoffNotice } from '../handoffNotice';
import { Bullets, Line, Notice, PrivacyCard } from './PrivacyCard';

/**
 * Spread into both measurement events, so that an attempt and its failure carry the same screen
 * and task.
 */
const TASK = { screenId: 'privacy-data', taskId: 'privacy-export' } as const;

export function ExportCard() {
  const { show } = useToast();
  const isHere = useIsHere();
  const [includeMediaMetadata, setIncludeMediaMetadata] = useState(false);
  const [isExporting, setExporting] = useState(false);
  const running = useRunningPrivacyTask();

  // Handles its own failures, which is why the button can drop the promise. Removing the file is
  // awaited inside the try, so a failed removal ends in the catch like a failed export.
  async function exportData() {
    captureMeasurementEvent({ ...TASK, name: 'export_attempt', outcome: 'started' });
    setExporting(true);
    try {
      const { filePath, itemCount } = await createPrivacyDataExport({ includeMediaMetadata });
      // The person has left, so no folder was asked for, and anybody could read the copy.
      if (!isHere()) return await files.remove(filePath);
      const result = await sharePrivacyDataExportFile(filePath);
      // The file has been handed over by now, so leaving during that step only drops the toast.
      if (isHere()) show(handoffNotice('export', itemCount, result));
    } catch (error) {
      // Sent even if the person has left, unlike the toast. The error code is the same for
      // whatever failed; only the message tells a full phone apart.
      captureMeasurementEvent({
        ...TASK,
        name: 'error_outcome',
        outcome: 'failed',
        errorCode: 'storage_unavailable',
      });
      const message = isPhoneFull(error) ? DRAFT_COPY.phoneFull : COPY.failedMessage;
      if (isHere()) show({ title: COPY.failedTitle, message, variant: 'error' });
    } finally {
      // Runs after the early return too, so the button does not stay in its loading state.
      setExporting(false);
    }
  }

  return (
    <PrivacyCard title={COPY.title} description={COPY.description}>
      <Bullets texts={PRIVACY_DATA_EXPORT_INCLUDED_STORES.slice(0, 5)} />
      <Notice variant="warning" text={COPY.notIncluded(PRIVACY_DATA_EXPORT_EXCLUDED_STORES.slice(0, 4))} />
      <Line text={BACKUP_COPY.noMedia} />
      <Checkbox label={COPY.includeMedia} checked={includeMediaMetadata} onCheckedChange={setIncludeMediaMetadata} />
      <Button
        title={isExporting ? COPY.running : COPY.start}
        accessibilityLabel={isExporting ? COPY.running : COPY.title}
        loading={isExporting}
        fullWidth
        disabled={running !== null}
        onPress={() => void exportData()}
      />
      <Line text={COPY.note} />
    </PrivacyCard>
  );
}
