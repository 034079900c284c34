import { getDefaultConfig } from 'expo/metro-config';
import appConfig from './app.config.ts';

const config = getDefaultConfig(import.meta.dirname);

export default {
  ...config,
  // The app's configuration is built into its code, which Metro keeps from earlier builds unless it hears of a change.
  cacheVersion: JSON.stringify(appConfig),
  transformer: {
    ...Object(config.transformer),
    // A module runs when it is first used, so the first screen doesn't wait for those behind it.
    getTransformOptions: async () => ({ transform: { inlineRequires: true, experimentalImportSupport: true } }),
  },
};
