import { STEALTH_RECORDING_COPY } from '../../i18n/safetyCopy';
import { device } from '../../phone/device';

/** From Android 13 on an app's notices show only when the person allows them, and KoraLune never asks. */
const FIRST_WITHOUT_NOTICE = 33;

/** Whoever switches the hidden recording on has to know before that this phone shows it. */
export function withRecordingNotice(line: string): string {
  const { apiLevel = FIRST_WITHOUT_NOTICE } = device.facts();
  return apiLevel < FIRST_WITHOUT_NOTICE ? `${line} ${STEALTH_RECORDING_COPY.phoneNotice}` : line;
}
