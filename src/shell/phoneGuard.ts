import { isDecoyHeld } from '~/core/decoyHold';
import { registerQuickExitClearer } from '~/core/quickExitClearers';
import { accessibility } from '~/phone/accessibility';
import { folderAccess } from '~/phone/folderAccess';
import { haptics } from '~/phone/haptics';
import { links } from '~/phone/links';
import { pickers } from '~/phone/pickers';
import { sharing } from '~/phone/sharing';
import { speech } from '~/phone/speech';

/**
 * While the calculator stands in front, the phone opens nothing for the app and says nothing, however late the call comes.
 * Whoever waits for an answer is told that it failed.
 */
export function installPhoneGuard(): void {
  const refuse = () => Promise.reject(new Error('The calculator stands in front.'));
  guard(links, ['open', 'openAppSettings'], refuse);
  guard(sharing, ['text', 'file'], refuse);
  guard(pickers, ['requestCameraPermission', 'takePhoto', 'choose', 'pickDocuments'], refuse);
  if (folderAccess) guard(folderAccess, ['chooseFolder'], refuse);

  // What is just being read out ends with an empty announcement.
  const { announce } = accessibility;
  registerQuickExitClearer(() => announce(''));

  const skip = () => {};
  guard(accessibility, ['announce', 'focus'], skip);
  guard(haptics, ['vibrate'], skip);
  guard(speech, ['speak'], skip);
}

function guard<Facility extends object>(facility: Facility, members: (keyof Facility)[], instead: () => unknown): void {
  for (const member of members) {
    const original = facility[member] as (...args: unknown[]) => unknown;
    const guarded = (...args: unknown[]) => (isDecoyHeld() ? instead() : original(...args));
    Object.assign(facility, { [member]: guarded });
  }
}
