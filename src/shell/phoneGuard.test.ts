/*
 * Checks that calls made while the decoy is held never reach the phone, and that the same
 * functions work again after the release.
 */
import { phone } from 'tests/phone';
import { pretendSpeech } from 'tests/phone/speech';
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { saveFileToChosenFolder } from '~/core/storage/saveFileToChosenFolder';
import { links } from '~/phone/links';
import { pickers } from '~/phone/pickers';
import { sharing } from '~/phone/sharing';
import { speech } from '~/phone/speech';
import { installPhoneGuard } from './phoneGuard';

// Wraps the members of the shared facility objects in place, so the imports above are guarded from
// here on.
installPhoneGuard();
afterEach(releaseDecoyHold);

test('over the calculator nothing opens or is said, however late it comes', async () => {
  holdForDecoy();
  const late = [sharing.text('My report'), links.open('tel:1195'), links.openAppSettings(), pickers.takePhoto()];
  for (const { status } of await Promise.allSettled(late)) expect(status).toBe('rejected');
  // Here the refusal comes back as a status, not as a rejection.
  expect(await saveFileToChosenFolder('file:///report.pdf', 'application/pdf', 'report')).toEqual({ status: 'failed' });
  speech.speak('Case created', { language: 'en-US', rate: 1, pitch: 1 });
  expect(pretendSpeech.saying()).toBeNull();
  const opening = ['sharing.text', 'links.open', 'links.openAppSettings', 'pickers.takePhoto'];
  for (const name of [...opening, 'folderAccess.chooseFolder']) expect(phone.calls(name)).toEqual([]);

  // Exactly one recorded call shows that the refused one was not kept and sent later.
  releaseDecoyHold();
  await links.open('tel:1195');
  expect(phone.calls('links.open')).toEqual([['tel:1195']]);
});
