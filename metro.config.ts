import { getDefaultConfig } from 'expo/metro-config';
import appConfig from './app.config.ts';

const config = getDefaultConfig(import.meta.dirname);

// The app's configuration is built into its code, which Metro keeps from earlier builds unless it hears of the change.
config.cacheVersion = JSON.stringify([appConfig, process.env.EXPO_PUBLIC_GALLERY]);

export default config;
