import { DeviceEventEmitter } from 'react-native';
import { APP_EVENT_STEALTH_SETTINGS_CHANGED } from '~/core/appEvents';
import { type AppResetReason, runAppReset } from '~/core/appReset';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { removePersonalKeys } from '~/core/storage/removePersonalKeys';
import { Storage } from '~/core/storage/settingsStore';
import { findGeneratedFiles } from '~/features/drafts/files/generatedFiles';
import { findReportFiles, removeReportFiles } from '~/features/drafts/files/reportFiles';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { changeIdentityMarks, markLeaving } from './identityMarkers';

/**
 * Removes what the last person left: reports, their files, every record that is theirs (storageKeys.ts), what the app holds in
 * memory, and at last the calculator's PIN. Rejects when something may still be there. Then the mark stays, and whoever comes
 * next finds the job finished first, even after the app was closed in the middle of it.
 */
export async function clearLastPerson(reason: AppResetReason, resetOfflineData: () => Promise<void>): Promise<void> {
  // If the mark can't be stored, it continues: the last person counts as present until everything is gone.
  let files = await markLeaving([]).catch((): string[] => []);
  // If the reports were deleted first, nobody would know which files belonged to them.
  const found = await findReportFiles();
  if (found.length > 0) files = await markLeaving([...files, ...found]).catch(() => [...files, ...found]);

  // Not before the reset is through: until then a feature may still write.
  const records = runAppReset(reason).then(removePersonalKeys);
  const outcomes = await Promise.allSettled([draftStorage.clearAll(), resetOfflineData(), forgetSettings(), records]);
  const failure = outcomes.find((outcome) => outcome.status === 'rejected');
  if (failure) throw failure.reason;
  await removeReportFiles([...files, ...(await findGeneratedFiles())]);
  const isPinGone = await DecoyPinManager.getInstance().removeWithPerson();
  if (!isPinGone) throw new Error('Nobody could leave the calculator without its PIN.');
  await changeIdentityMarks(() => ({}));
}

/** Or a shake would record the next person, who never asked for it, and their copy would name the last one's contacts. */
async function forgetSettings(): Promise<void> {
  await Storage.endPersonalSettings();
  DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED);
}
