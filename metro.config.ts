import { readdirSync } from 'node:fs';
import { parse } from 'node:path';
import { getDefaultConfig, type MetroConfig } from 'expo/metro-config';
import appConfig from './app.config.ts';
import { allowsModelPilot, allowsModeratedTests, linksLocalModel } from './build.settings.ts';
import { LOCALE_AVAILABILITY_MATRIX } from './src/i18n/localeMatrix.ts';

const config = getDefaultConfig(import.meta.dirname);
const isKiswahiliShown = LOCALE_AVAILABILITY_MATRIX.locales.some(
  ({ code, productStatus }) => code === 'sw' && productStatus === 'enabled',
);

/** Code that the app never runs. */
function isLeftOut(name: string, from: string, isDevelopment: boolean): boolean {
  // Only the kit's gallery shows these, and no release has one.
  if (/\/unused\//.test(name)) return !isDevelopment && !process.env.EXPO_PUBLIC_GALLERY;
  // Zod brings its messages in sixty languages, and nobody ever reads one here.
  if (name.endsWith('/locales/index.js') && from.includes('/zod/')) return true;
  // The chat's texts in Kiswahili, until the language may be shown.
  if (/\/chatCopySw$/.test(name)) return !isKiswahiliShown;
  if (/\/(measurementStore|moderatedTest\/\w+)$/.test(name)) return !allowsModeratedTests;
  if (/\/pilot(Store|Export)$/.test(name)) return !allowsModelPilot;
  // Without its runtime the on-device model is refused before anything is downloaded.
  return /^react-native-litert-lm$|\/model(Runtime|Download)$/.test(name) && !linksLocalModel;
}

/**
 * What a module needs as soon as it runs, or what runs at the start anyway. Asking for these anew at each use would take a call
 * every time, and room.
 */
const NEEDED_AT_ONCE = [
  'react',
  'react/jsx-runtime',
  'react/jsx-dev-runtime',
  'react/compiler-runtime',
  'react-native',
  'zod',
  '~/core/diagnostics/noteFailure',
  '~/core/storage/storageKeys',
  './storageKeys',
  '~/ui',
  '~/ui/text/AppText',
  '~/ui/theme/tokens',
  '../theme/tokens',
  './tokens',
  ...readdirSync(`${import.meta.dirname}/src/i18n`).map((file) => `~/i18n/${parse(file).name}`),
];

const resolveRequest: MetroConfig['resolver']['resolveRequest'] = (context, name, platform) =>
  isLeftOut(name, context.originModulePath, context.dev)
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
    getTransformOptions: async () => ({
      transform: { inlineRequires: true, nonInlinedRequires: NEEDED_AT_ONCE, experimentalImportSupport: true },
    }),
  },
};
