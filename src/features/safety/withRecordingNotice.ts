import { STEALTH_RECORDING_COPY } from '~/i18n/safetyCopy';
import { device } from '~/phone/device';

/** From Android 13 on, an app needs permission to show notifications, and KoraLune never asks for it. */
const FIRST_WITHOUT_NOTICE = 33;

/** People have to know that this phone shows the recording before they switch it on. */
export function withRecordingNotice(line: string): string {
  const { apiLevel = FIRST_WITHOUT_NOTICE } = device.facts();
  return apiLevel < FIRST_WITHOUT_NOTICE ? `${line} ${STEALTH_RECORDING_COPY.phoneNotice}` : line;
}
