// A change of the phone's settings leaves the calculator as it is.
import { AndroidConfig, type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

/** Without them Android makes the app's views anew when the text size or the language changes. */
const HANDLED = ['fontScale', 'locale', 'layoutDirection'];

const calculatorStays: ConfigPlugin = (config) =>
  withAndroidManifest(config, (manifest) => {
    // A phone in Arabic would mirror its keys: no language of the app is written from right to left.
    AndroidConfig.Manifest.getMainApplicationOrThrow(manifest.modResults).$['android:supportsRtl'] = 'false';
    const { $: attributes } = AndroidConfig.Manifest.getMainActivityOrThrow(manifest.modResults);
    const known = attributes['android:configChanges']?.split('|') ?? [];
    attributes['android:configChanges'] = [...new Set([...known, ...HANDLED])].join('|');
    return manifest;
  });

export default calculatorStays;
