import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { whenCalculatorIsLeft } from '~/core/decoyHold';
import { BACKUP_COPY, RESTORE_COPY as COPY, PRIVACY_DATA_COPY } from '~/i18n/privacyCopy';
import { Button, Dialog, Input, useToast } from '~/ui';
import { DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '~/ui/panels/Dialog';
import { spacing } from '~/ui/theme/tokens';
import { MIN_PASSPHRASE_LENGTH } from '../backupEnvelope';
import { LocalBackupError } from '../backupError';
import {
  pickLocalEncryptedBackupFile,
  type RestoreConflictPolicy,
  restoreLocalEncryptedBackupFromString,
} from '../restoreLocalEncryptedBackup';
import { Status } from './BackupStatus';
import { Notice } from './PrivacyCard';
import { getBackupErrorMessage, useBackupWork } from './useBackupWork';
import { useIsHere } from './useIsHere';

/** "Replace" appears where "Choose" was, so a tap that was meant for "Choose" must not press it. */
const WARNING_MS = 800;

type RestoreDialogProps = { isOpen: boolean; onClose: () => void; onRestored: () => void };

export function RestoreDialog({ isOpen, onClose, onRestored }: RestoreDialogProps) {
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent showCloseButton={false}>
        <RestoreSteps onClose={onClose} onRestored={onRestored} />
      </DialogContent>
    </Dialog>
  );
}

/** Created with the dialog, so that it always starts empty and forgets the passphrase. */
function RestoreSteps({ onClose, onRestored }: Omit<RestoreDialogProps, 'isOpen'>) {
  const { show } = useToast();
  const isHere = useIsHere();
  const [passphrase, setPassphrase] = useState('');
  /** The chosen file, so that "Replace" doesn't ask for it again. */
  const [held, setHeld] = useState<{ text: string; conflictCount: number } | null>(null);
  const restore = useBackupWork();

  const start = (conflictPolicy: RestoreConflictPolicy) =>
    restore.run(async (progress) => {
      let text = held?.text;
      try {
        text ??= await pickLocalEncryptedBackupFile();
        const { restoredItemCount, isQuickExitOff } = await restoreLocalEncryptedBackupFromString(text, {
          passphrase,
          conflictPolicy,
          ...progress,
        });
        if (isHere()) onRestored();
        // Shown also if the restored data has replaced this screen, because everything in the app has changed.
        await whenCalculatorIsLeft();
        show({ title: COPY.restoredTitle, message: COPY.restoredMessage(restoredItemCount), variant: 'success' });
        if (isQuickExitOff) show({ message: COPY.quickExitOff, variant: 'warning', duration: 8000 });
        if (isHere()) onClose();
      } catch (error) {
        if (isHere()) tell(error, text);
      }
    });

  function tell(error: unknown, text = '') {
    const code = error instanceof LocalBackupError ? error.code : null;
    if (error instanceof LocalBackupError && code === 'restore_conflict') {
      setHeld({ text, conflictCount: error.conflicts.length });
      return show({ title: COPY.conflictTitle, message: COPY.conflictMessage, variant: 'warning' });
    }
    if (code === 'file_cancelled' || code === 'cancelled') return show({ title: COPY.cancelledTitle, variant: 'info' });
    show({ title: COPY.failedTitle, message: getBackupErrorMessage(error), variant: 'error' });
  }

  const [isWarningSeen, setWarningSeen] = useState(false);
  useEffect(() => {
    if (!held) return;
    const timer = setTimeout(() => setWarningSeen(true), WARNING_MS);
    return () => clearTimeout(timer);
  }, [held]);

  const isReady = passphrase.length >= MIN_PASSPHRASE_LENGTH && (!held || isWarningSeen);
  return (
    <>
      <DialogHeader style={styles.header}>
        <DialogTitle>{COPY.title}</DialogTitle>
        <DialogDescription>{COPY.description}</DialogDescription>
      </DialogHeader>
      <View style={styles.body}>
        <Input
          label={BACKUP_COPY.passphrase}
          placeholder={COPY.passphrasePlaceholder}
          secureTextEntry
          autoCapitalize="none"
          autoCorrect={false}
          value={passphrase}
          onChangeText={setPassphrase}
          disabled={restore.isRunning}
        />
        {held && <Notice variant="warning" text={COPY.conflict(held.conflictCount)} />}
        <Status text={restore.status} />
      </View>
      <DialogFooter>
        <Button
          title={PRIVACY_DATA_COPY.cancel}
          variant="outline"
          style={styles.button}
          disabled={restore.isRunning && !restore.canCancel}
          onPress={restore.isRunning ? restore.cancel : onClose}
        />
        <Button
          title={restore.isRunning ? COPY.running : held ? COPY.replace : COPY.choose}
          variant={held ? 'destructive' : 'primary'}
          style={styles.button}
          loading={restore.isRunning}
          disabled={!isReady}
          onPress={() => void start(held ? 'replace' : 'fail-if-conflict')}
        />
      </DialogFooter>
    </>
  );
}

const styles = StyleSheet.create({
  header: { paddingRight: spacing.xl },
  body: { gap: spacing.sm, paddingHorizontal: spacing.xl },
  // One above the other they are equally wide.
  button: { flexGrow: 1 },
});
