import { STEALTH_RECORDING_COPY as COPY } from '~/i18n/safetyCopy';
import { device } from '~/phone/device';

/** From Android 12 on, a green dot shows that an app hears, over everything else on the screen. */
const FIRST_WITH_DOT = 31;
/** From Android 13 on, an app needs permission to show notifications, and KoraLune never asks for it. */
const FIRST_WITHOUT_NOTICE = 33;

/** People have to know how this phone shows the recording, and where they can't end it, before they switch it on. */
export function withRecordingNotice(line: string): string {
  const { apiLevel = FIRST_WITHOUT_NOTICE } = device.facts();
  const notices = [apiLevel < FIRST_WITHOUT_NOTICE && COPY.phoneNotice, apiLevel >= FIRST_WITH_DOT && COPY.phoneDot];
  return [line, COPY.behindCalculator, ...notices].filter(Boolean).join(' ');
}
