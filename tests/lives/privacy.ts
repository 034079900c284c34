// What the app promises about a person's whole data: a backup brings every report back, and a deletion leaves none.
import { PRIVACY_DELETE_OUTCOME_KEY } from '~/core/storage/storageKeys';
import type { Area } from './life';
import type { caseNotes, Notes } from './notes';
import type { reports } from './reports';

type Shell = typeof import('~/shell/startup');
type Backup = { text: string; notes: Notes } & Awaited<ReturnType<ReturnType<typeof reports>['remember']>>;

const passphrase = 'seven quiet lamps';

const load = () => ({
  ...(require('../phone') as typeof import('../phone')),
  ...(require('~/features/privacy/createLocalEncryptedBackup') as typeof import('~/features/privacy/createLocalEncryptedBackup')),
  ...(require('~/features/privacy/restoreLocalEncryptedBackup') as typeof import('~/features/privacy/restoreLocalEncryptedBackup')),
  ...(require('~/features/privacy/deleteOutcome') as typeof import('~/features/privacy/deleteOutcome')),
});

export function privacy(
  written: ReturnType<typeof reports>,
  notes: ReturnType<typeof caseNotes>,
  noteEverybodyLeft: () => void,
  noteRestore: (drafts: ReadonlySet<string>) => void,
): Area {
  let backup: Backup | undefined;

  return {
    operations: {
      async backUp() {
        const app = load();
        // Both are asked before the backup is made, so that they describe what the phone held when
        // it began.
        const now = { ...(await written.remember()), notes: await notes.remember() };
        const { filePath } = await app.createLocalEncryptedBackup({ passphrase });
        const text = new TextDecoder().decode(app.phone.files.get(filePath));
        app.phone.files.delete(filePath);
        // While a replacement of the reports is undecided, nobody can say what this backup holds.
        // It is dropped then, and an earlier one stays in use.
        if (now.isCertain) backup = { ...now, text };
      },
      async restore() {
        if (!backup) return;
        const { text } = backup;
        noteRestore(new Set(backup.promises.keys()));
        const options = { passphrase, conflictPolicy: 'replace' } as const;
        const restore = () => load().restoreLocalEncryptedBackupFromString(text, options);
        const { notes: notesThen } = backup;
        // The reports wrap the notes, and the notes wrap the restore, so both have their second
        // expectation ready before the phone changes. A failure passes through the notes, which
        // stay undecided, and ends in the reports. If nobody is here, the reports return early and
        // nothing is restored.
        await written.replaceBy(backup, () => notes.replaceBy(notesThen, restore));
      },
      async deleteEverything() {
        const deletion = written.deleteAll(async () => {
          noteEverybodyLeft();
          const { failures } = await load().deleteAndTell();
          // Throwing keeps deleteAll() from expecting every report to be gone, and the notes are
          // not marked as gone either.
          if (failures.length > 0) throw new Error(failures.join());
          notes.allGone();
        });
        // The app knows by its time what was written after a deletion, and nobody writes within the same millisecond.
        await deletion.finally(() => jest.advanceTimersByTime(1));
      },
    },
    /** As the app's shell does it. */
    async start() {
      // Deriving a real key takes longer than a whole life.
      const { crypto } = require('../phone/crypto') as typeof import('../phone/crypto');
      // The key depends on the length alone: a password of length 17 gives 32 bytes of 17. It is
      // replaced before the startup work below, which may need a key.
      crypto.pbkdf2Sha256 = async (password) => new Uint8Array(32).fill(password.length);
      const { confirmCenter } =
        require('~/core/dialogs/confirmCenter') as typeof import('~/core/dialogs/confirmCenter');
      let told = '';
      confirmCenter.attachHost((dialog) => {
        told = dialog?.options.title ?? told;
        // Nobody is there to answer, so the last action of each dialog is chosen, in a microtask
        // after the host has returned. `told` keeps the last title when a dialog closes.
        if (dialog) queueMicrotask(() => confirmCenter.choose(dialog.key, dialog.options.actions.at(-1)?.id ?? ''));
      });
      await (require('~/shell/startup') as Shell).runStartupMaintenance();
      const { keyValueStore } = require('../phone/keyValueStore') as typeof import('../phone/keyValueStore');
      // Read before finishPrivacyDelete(), which may change the entry; the failures are read from
      // it again afterwards.
      const outcome = await keyValueStore.get(PRIVACY_DELETE_OUTCOME_KEY);
      if (outcome === null) return;
      await load().finishPrivacyDelete();
      // A deletion that was confirmed has left nothing by now, unless the person was told otherwise.
      const { failures = [] } = JSON.parse((await keyValueStore.get(PRIVACY_DELETE_OUTCOME_KEY)) ?? '{}');
      // All three must hold before anything is expected to be gone. One listed failure is enough
      // to leave the promises as they were.
      if (outcome.includes('"deleting"') && told !== 'Delete failed' && failures.length === 0) {
        written.allGone();
        notes.allGone();
      }
    },
    async check() {},
  };
}
