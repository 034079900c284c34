import type { ExpoConfig } from 'expo/config';
import { buildSettings } from './build.settings.ts';

const config: ExpoConfig = {
  name: 'KoraLune',
  slug: 'koralune',
  scheme: 'koralune',
  version: '1.0.0',
  platforms: ['android', 'web'],
  orientation: 'default',
  userInterfaceStyle: 'automatic',
  android: { package: 'app.koralune', allowBackup: false },
  web: { bundler: 'metro', output: 'single' },
  extra: buildSettings,
  experiments: { reactCompiler: true },
};

export default config;
