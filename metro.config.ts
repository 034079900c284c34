import { getDefaultConfig, type MetroConfig } from 'expo/metro-config';
import appConfig from './app.config.ts';

const config = getDefaultConfig(import.meta.dirname);

const resolveRequest: MetroConfig['resolver']['resolveRequest'] = (context, name, platform) =>
  // Zod brings its messages in sixty languages, and nobody ever reads one here.
  name.endsWith('/locales/index.js') && context.originModulePath.includes('/zod/')
    ? { type: 'empty' }
    : context.resolveRequest(context, name, platform);

export default {
  ...config,
  // The app's configuration is built into its code, which Metro keeps from earlier builds unless it hears of a change.
  cacheVersion: JSON.stringify(appConfig),
  resolver: { ...config.resolver, resolveRequest },
  transformer: {
    ...Object(config.transformer),
    // A module runs when it is first used, so the first screen doesn't wait for those behind it.
    getTransformOptions: async () => ({ transform: { inlineRequires: true, experimentalImportSupport: true } }),
  },
};
