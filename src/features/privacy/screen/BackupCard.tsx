/*
 * Shows the card that makes an encrypted backup under a passphrase, hands the file over for
 * sharing, and opens the restore dialog. `useBackupWork` supplies progress, status and cancelling
 * for the backup. The running privacy task, which may have been started outside this card, blocks
 * the buttons for backup and restore. Because the person can leave the screen while the work goes
 * on, the code asks `isHere` again after the long steps before it goes on or shows a message.
 */
import { useState } from 'react';
import { useRunningPrivacyTask } from '~/core/privacyTask';
import { useIsHere } from '~/core/useIsHere';
import { BACKUP_COPY as COPY, PRIVACY_DATA_COPY } from '~/i18n/privacyCopy';
import { files } from '~/phone/files';
import { Button, useToast } from '~/ui';
import { MIN_PASSPHRASE_LENGTH } from '../backupEnvelope';
import { LocalBackupError } from '../backupError';
import { createLocalEncryptedBackup, LOCAL_BACKUP_INCLUDED_STORES } from '../createLocalEncryptedBackup';
import { sharePrivacyDataExportFile } from '../fileHandoff';
import { handoffNotice } from '../handoffNotice';
import { Status } from './BackupStatus';
import { PassphraseField } from './PassphraseField';
import { Bullets, Line, Notice, PrivacyCard } from './PrivacyCard';
import { RestoreDialog } from './RestoreDialog';
import { getBackupErrorMessage, useBackupWork } from './useBackupWork';

export function BackupCard({ onRestored }: { onRestored: () => void }) {
  const { show } = useToast();
  const isHere = useIsHere();
  const [passphrase, setPassphrase] = useState('');
  const [isRestoreOpen, setRestoreOpen] = useState(false);
  const backup = useBackupWork();
  const running = useRunningPrivacyTask();
  // An empty field gets no warning, though the button stays disabled for it, because
  // `isLongEnough` is checked separately.
  const isTooShort = passphrase !== '' && passphrase.length < MIN_PASSPHRASE_LENGTH;
  const isLongEnough = passphrase.length >= MIN_PASSPHRASE_LENGTH;

  const backUp = () =>
    backup.run(async (progress) => {
      try {
        const { filePath, itemCount } = await createLocalEncryptedBackup({ passphrase, ...progress });
        // The person has left, so no folder was asked for.
        if (!isHere()) return await files.remove(filePath);
        // Cleared once the file exists, whatever comes of the sharing. After a failed or cancelled
        // backup it stays, so the person can try again without typing it anew.
        setPassphrase('');
        const result = await sharePrivacyDataExportFile(filePath, 'backup');
        if (isHere()) show(handoffNotice('backup', itemCount, result));
      } catch (error) {
        if (!isHere()) return;
        // Cancelling arrives here as an error too, but it was the person's own choice, so it gets
        // a neutral notice instead of a failure.
        const isCancelled = error instanceof LocalBackupError && error.code === 'cancelled';
        if (isCancelled) show({ title: COPY.cancelledTitle, message: COPY.cancelledMessage, variant: 'info' });
        else show({ title: COPY.failedTitle, message: getBackupErrorMessage(error), variant: 'error' });
      }
    });

  // While the backup runs, the cancel button takes the place of the restore button. It depends on
  // `canCancel`, not on `running`, because this backup is itself a running privacy task and would
  // otherwise block its own cancelling.
  return (
    <PrivacyCard title={COPY.title} description={COPY.description}>
      <Notice variant="info" text={COPY.control} />
      <Bullets texts={LOCAL_BACKUP_INCLUDED_STORES} />
      <Line text={COPY.noMedia} />
      <PassphraseField
        placeholder={COPY.passphrasePlaceholder}
        value={passphrase}
        onChangeText={setPassphrase}
        disabled={backup.isRunning}
      />
      <Status text={backup.status || (isTooShort ? COPY.tooShort : '')} isWarning={isTooShort} />
      <Button
        title={backup.isRunning ? COPY.running : COPY.start}
        loading={backup.isRunning}
        fullWidth
        disabled={!isLongEnough || running !== null}
        onPress={() => void backUp()}
      />
      <Line text={COPY.folder} />
      {backup.isRunning ? (
        <Button
          title={PRIVACY_DATA_COPY.cancel}
          variant="outline"
          disabled={!backup.canCancel}
          fullWidth
          onPress={backup.cancel}
        />
      ) : (
        <Button
          title={COPY.restore}
          variant="outline"
          disabled={running !== null}
          fullWidth
          onPress={() => setRestoreOpen(true)}
        />
      )}
      <Line text={COPY.note} />
      <RestoreDialog isOpen={isRestoreOpen} onClose={() => setRestoreOpen(false)} onRestored={onRestored} />
    </PrivacyCard>
  );
}
