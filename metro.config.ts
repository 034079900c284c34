import { getDefaultConfig } from 'expo/metro-config';
import appConfig from './app.config.ts';

export default {
  ...getDefaultConfig(import.meta.dirname),
  // These are built into the app's code, which Metro keeps from earlier builds unless it hears of the change.
  cacheVersion: JSON.stringify([appConfig, process.env.EXPO_PUBLIC_GALLERY]),
};
