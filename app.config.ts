import type { ExpoConfig } from 'expo/config';
import { buildSettings, linksLocalModel } from './build.settings.ts';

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
    versionCode: 1,
    allowBackup: false,
    adaptiveIcon: {
      foregroundImage: './assets/icon-foreground.png',
      monochromeImage: './assets/icon-monochrome.png',
      backgroundImage: './assets/icon-background.png',
    },
    // Without it Android passes on so few movements that many a shake is missed.
    permissions: ['android.permission.HIGH_SAMPLING_RATE_SENSORS'],
    // Libraries ask for these, and the app never uses what they are for.
    blockedPermissions: [
      'android.permission.ACCESS_WIFI_STATE',
      'android.permission.ACTIVITY_RECOGNITION',
      // With it, a recording would switch a running call to the loudspeaker.
      'android.permission.MODIFY_AUDIO_SETTINGS',
      'android.permission.POST_NOTIFICATIONS',
      'android.permission.READ_EXTERNAL_STORAGE',
      'android.permission.SYSTEM_ALERT_WINDOW',
    ],
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/favicon.png' },
  plugins: [
    './plugins/nothingTransferred.ts',
    './plugins/releaseBuild.ts',
    './plugins/everyWindow.ts',
    './plugins/noRecentsPicture.ts',
    './plugins/calculatorStays.ts',
    './plugins/noOldLink.ts',
    ['expo-audio', { enableBackgroundRecording: true, enableBackgroundPlayback: false }],
    [
      'expo-build-properties',
      {
        android: {
          usesCleartextTraffic: false,
          // The processors of phones. The others are those of emulators, and double the package that people pass on.
          buildArchs: ['armeabi-v7a', 'arm64-v8a'],
          // Without these Android 11 and later answer that nothing can call, text or mail. Web pages are in the template.
          manifestQueries: {
            intent: [
              { action: 'VIEW', data: { scheme: 'tel' } },
              { action: 'VIEW', data: { scheme: 'sms' } },
              { action: 'VIEW', data: { scheme: 'mailto' } },
            ],
          },
        },
      },
    ],
    ...(linksLocalModel ? ['react-native-litert-lm'] : []),
    // What is deleted leaves the database file at once, not when its place is needed again.
    ['expo-sqlite', { android: { customBuildFlags: '-DSQLITE_SECURE_DELETE' } }],
    ['expo-secure-store', { configureAndroidBackup: false }],
    [
      'expo-splash-screen',
      {
        image: './assets/splash.png',
        imageWidth: 240,
        backgroundColor: '#FCF6EE',
        dark: { image: './assets/splash-dark.png', backgroundColor: '#261C18' },
      },
    ],
  ],
  extra: buildSettings,
  experiments: { reactCompiler: true },
};

export default config;
