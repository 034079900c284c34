/*
 * Asks for a passphrase, lets the person pick a backup file and restores it, in one or two passes.
 * The first pass runs with "fail-if-conflict"; if existing data stands in the way, the error
 * brings back what would be lost, and a second press runs the same file with "replace".
 * RestoreDialog owns the running work, so that closing can stop it, while RestoreSteps owns what
 * was typed and chosen. Failures of a pass go through tell, which decides whether the file is kept
 * and where the message appears.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { whenCalculatorIsLeft } from '~/core/decoyHold';
import { notify } from '~/core/dialogs/dialogs';
import { useIsHere } from '~/core/useIsHere';
import { RESTORE_COPY as COPY, PRIVACY_DATA_COPY } from '~/i18n/privacyCopy';
import { Button, Dialog, useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '~/ui/panels/Dialog';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { spacing } from '~/ui/theme/tokens';
import { MIN_PASSPHRASE_LENGTH } from '../backupEnvelope';
import { LocalBackupError } from '../backupError';
import { describeLoss } from '../describeLoss';
import {
  pickLocalEncryptedBackupFile,
  type RestoreConflictPolicy,
  restoreLocalEncryptedBackupFromString,
} from '../restoreLocalEncryptedBackup';
import { Status } from './BackupStatus';
import { PassphraseField } from './PassphraseField';
import { Notice } from './PrivacyCard';
import { getBackupErrorMessage, useBackupWork } from './useBackupWork';

/** "Replace" appears where "Choose" was, so a tap that was meant for "Choose" must not press it. */
const WARNING_MS = 800;

type RestoreDialogProps = { isOpen: boolean; onClose: () => void; onRestored: () => void };

export function RestoreDialog({ isOpen, onClose, onRestored }: RestoreDialogProps) {
  const restore = useBackupWork();
  // Handles a dismissal that comes from the dialog itself. The Cancel button takes another path:
  // during work it stops the work and leaves the dialog open, and when nothing runs it closes the
  // dialog.
  function close() {
    // What is being written can't be stopped, and the person should see how it ends.
    if (restore.isRunning && !restore.canCancel) return;
    // Does nothing when no work is running, so it needs no check of its own.
    restore.cancel();
    onClose();
  }
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && close()}>
      <DialogContent showCloseButton={false}>
        <RestoreSteps restore={restore} onClose={onClose} onRestored={onRestored} />
      </DialogContent>
    </Dialog>
  );
}

type RestoreStepsProps = Omit<RestoreDialogProps, 'isOpen'> & { restore: ReturnType<typeof useBackupWork> };

/** Created with the dialog, so that it always starts empty and forgets the passphrase. */
function RestoreSteps({ restore, onClose, onRestored }: RestoreStepsProps) {
  const { show } = useToast();
  const isHere = useIsHere();
  const [passphrase, setPassphrase] = useState('');
  /** The chosen file, so that neither "Replace" nor another passphrase asks for it again. */
  const [held, setHeld] = useState<{ text: string; loss?: string } | null>(null);
  const [problem, setProblem] = useState('');

  // Runs one pass. A second call while a pass is under way is ignored by run, and the progress
  // object it hands over carries the step callback and the abort signal into the restore.
  const start = (conflictPolicy: RestoreConflictPolicy) =>
    restore.run(async (progress) => {
      // Declared outside the try so that the catch can pass it to tell. After a wrong passphrase
      // it holds the file that was just picked; if the picking itself failed it is still
      // undefined.
      let text = held?.text;
      setProblem('');
      try {
        // The picker opens when no file is held. After a conflict or a wrong passphrase the held
        // text is used instead.
        text ??= await pickLocalEncryptedBackupFile();
        const { restoredItemCount, isQuickExitOff } = await restoreLocalEncryptedBackupFromString(text, {
          passphrase,
          conflictPolicy,
          ...progress,
        });
        // Asked here and again after the next await, because the person may leave the screen
        // between the two.
        if (isHere()) onRestored();
        // Shown also if the restored data has replaced this screen, because everything in the app has changed.
        await whenCalculatorIsLeft();
        if (isHere()) onClose();
        show({ title: COPY.restoredTitle, message: COPY.restoredMessage(restoredItemCount), variant: 'success' });
        if (isQuickExitOff) show({ message: COPY.quickExitOff, variant: 'warning', duration: 8000 });
      } catch (error) {
        await whenCalculatorIsLeft();
        await tell(error, text);
      }
    });

  // The order of the cases matters. Cancelled work ends silently and a closed file picker gets a
  // mild toast; both return before held is touched, so a pending "Replace" is still on offer after
  // a cancel. A conflict is no failure either: it stores the file with its loss and shows no
  // error. Whatever is left is reported as a failure.
  async function tell(error: unknown, text = '') {
    const code = error instanceof LocalBackupError ? error.code : null;
    if (code === 'cancelled') return;
    if (code === 'file_cancelled') return void show({ title: COPY.cancelledTitle, variant: 'info' });
    // The instanceof is repeated because the comparison of code alone doesn't tell TypeScript that
    // error has conflicts.
    if (error instanceof LocalBackupError && code === 'restore_conflict') {
      return setHeld({ text, loss: describeLoss(error.conflicts) });
    }
    const message = getBackupErrorMessage(error);
    // Whoever has left the dialog has to know it all the same.
    if (!isHere()) return notify({ title: COPY.failedTitle, message });
    // A wrong passphrase says nothing against the file, so it is kept and the button offers
    // another try. It is kept without a loss, so that try starts with "fail-if-conflict" again.
    // After other failures the file is dropped and the next press opens the picker.
    setHeld(code === 'wrong_passphrase' ? { text } : null);
    shieldForAMoment();
    setProblem(message);
  }

  const [isWarningSeen, setWarningSeen] = useState(false);
  // The wait begins when held receives a loss. The cleanup stops the timer if held changes or the
  // dialog goes away before the 800 ms are over.
  useEffect(() => {
    if (!held?.loss) return;
    const timer = setTimeout(() => setWarningSeen(true), WARNING_MS);
    return () => clearTimeout(timer);
  }, [held]);

  // While a loss is shown, a long enough passphrase doesn't suffice: isWarningSeen must be true as
  // well, and it starts as false until the timer fires.
  const isReady = passphrase.length >= MIN_PASSPHRASE_LENGTH && (!held?.loss || isWarningSeen);
  // The main button follows held: nothing held offers "Choose", a file without a loss "Try again",
  // a file with a loss "Replace". Its policy is taken from the same loss as its title, so
  // "replace" can't be sent under one of the other titles.
  return (
    <>
      <DialogHeader style={styles.header}>
        <DialogTitle>{COPY.title}</DialogTitle>
        <DialogDescription>{COPY.description}</DialogDescription>
      </DialogHeader>
      <View style={styles.body}>
        <PassphraseField
          placeholder={COPY.passphrasePlaceholder}
          value={passphrase}
          onChangeText={setPassphrase}
          disabled={restore.isRunning}
        />
        {held?.loss && (
          <BroughtIntoView says={COPY.conflict(held.loss)}>
            <Notice variant="warning" text={COPY.conflict(held.loss)} />
          </BroughtIntoView>
        )}
        {problem !== '' && (
          <BroughtIntoView says={problem}>
            <Notice variant="destructive" text={problem} />
          </BroughtIntoView>
        )}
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
          title={restore.isRunning ? COPY.running : held?.loss ? COPY.replace : held ? COPY.tryAgain : COPY.choose}
          variant={held?.loss ? 'destructive' : 'primary'}
          style={styles.button}
          loading={restore.isRunning}
          disabled={!isReady}
          onPress={() => void start(held?.loss ? 'replace' : 'fail-if-conflict')}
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
