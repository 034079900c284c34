/*
 * Tells what the app runs on: its version, the build's settings and facts about the phone. Whether
 * it is a browser runtime is a flag kept in this module, false until it is set.
 */
import { nativeApplicationVersion } from 'expo-application';
import Constants from 'expo-constants';
import { manufacturer, modelName, osVersion, platformApiLevel, totalMemory } from 'expo-device';
import type { Device } from './contracts';

// Reports a phone in the preview too, because the preview should behave like one.
let browserRuntime = false;

export const device: Device = {
  isBrowserRuntime: () => browserRuntime,
  setBrowserRuntime(value) {
    browserRuntime = value;
  },
  // The settings may sit in either form of the manifest; with neither, callers get an empty
  // object.
  buildSettings: () => Constants.expoConfig?.extra ?? Constants.manifest2?.extra?.expoClient?.extra ?? {},
  appVersion: () => nativeApplicationVersion ?? Constants.expoConfig?.version ?? null,
  facts: () => ({
    manufacturer: manufacturer ?? undefined,
    model: modelName ?? undefined,
    osVersion: osVersion ?? undefined,
    apiLevel: platformApiLevel ?? undefined,
    totalMemory: totalMemory ?? undefined,
  }),
};
