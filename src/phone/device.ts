import { nativeApplicationVersion } from 'expo-application';
import Constants from 'expo-constants';
import * as ExpoDevice from 'expo-device';
import type { Device } from './contracts';

// The preview behaves like a phone, so nobody outside tests sees a browser here.
let browserRuntime = false;

export const device: Device = {
  isBrowserRuntime: () => browserRuntime,
  setBrowserRuntime(value) {
    browserRuntime = value;
  },
  buildSettings: () => Constants.expoConfig?.extra ?? Constants.manifest2?.extra?.expoClient?.extra ?? {},
  appVersion: () => nativeApplicationVersion ?? Constants.expoConfig?.version ?? null,
  facts: () => ({
    manufacturer: ExpoDevice.manufacturer ?? undefined,
    model: ExpoDevice.modelName ?? undefined,
    osVersion: ExpoDevice.osVersion ?? undefined,
    apiLevel: ExpoDevice.platformApiLevel ?? undefined,
    totalMemory: ExpoDevice.totalMemory ?? undefined,
  }),
};
