/*
 * Describes one fixed phone, with build settings that a test may change in place. The app is
 * handed the very object exported here, so it sees such a change without asking again.
 */
import type { Device } from '~/phone/contracts';
import { buildSettings as development } from '../../build.settings';
import { onReset, operationNow } from './controls';

/** What the build was made with: a development build, until a test changes it. */
export const buildSettings: Record<string, unknown> = { ...development };
let browserRuntime = false;

export const device: Device = {
  isBrowserRuntime: () => browserRuntime,
  setBrowserRuntime(value) {
    browserRuntime = value;
  },
  buildSettings: () => operationNow('device.buildSettings', [], () => buildSettings),
  appVersion: () => operationNow('device.appVersion', [], () => '1.0.0'),
  facts: () =>
    operationNow('device.facts', [], () => ({
      manufacturer: 'Pretend',
      model: 'Phone 1',
      osVersion: '14',
      apiLevel: 34,
      totalMemory: 8 * 1024 ** 3,
    })),
};

onReset(() => {
  browserRuntime = false;
  // Emptied first, because assigning alone would leave keys that a test had added. The object
  // itself stays, as others hold it.
  for (const name of Object.keys(buildSettings)) delete buildSettings[name];
  Object.assign(buildSettings, development);
});
