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
  icon: './assets/icon.png',
  android: {
    package: 'app.koralune',
    allowBackup: false,
    adaptiveIcon: {
      foregroundImage: './assets/icon-foreground.png',
      monochromeImage: './assets/icon-monochrome.png',
      backgroundImage: './assets/icon-background.png',
      backgroundColor: '#B34E30',
    },
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/favicon.png' },
  plugins: [
    [
      'expo-splash-screen',
      {
        image: './assets/splash.png',
        backgroundColor: '#FCF6EE',
        imageWidth: 240,
        dark: { image: './assets/splash-dark.png', backgroundColor: '#261C18' },
      },
    ],
  ],
  extra: buildSettings,
  experiments: { reactCompiler: true },
};

export default config;
