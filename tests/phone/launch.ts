/*
 * Lets the splash screen and font calls succeed without doing anything, unless a test makes them
 * fail.
 */
import type { Launch } from '~/phone/contracts';
import { operation, operationNow } from './controls';

export const launch: Launch = {
  keepSplash: () => operationNow('launch.keepSplash', [], () => {}),
  hideSplash: () => operationNow('launch.hideSplash', [], () => {}),
  loadFonts: (fonts) => operation('launch.loadFonts', [fonts], () => {}),
};
