import { loadAsync } from 'expo-font';
import * as SplashScreen from 'expo-splash-screen';
import type { Launch } from './contracts';

/** Without the splash screen the app starts all the same. */
function ignoreFailure() {}

export const launch: Launch = {
  keepSplash() {
    SplashScreen.preventAutoHideAsync().catch(ignoreFailure);
    try {
      SplashScreen.setOptions({ duration: 450 });
    } catch {
      // Without it the splash screen disappears without fading.
    }
  },
  hideSplash() {
    SplashScreen.hideAsync().catch(ignoreFailure);
  },
  async loadFonts(fonts) {
    // One by one, so that a broken font doesn't keep the others out.
    await Promise.allSettled(Object.entries(fonts).map(([name, source]) => loadAsync(name, source)));
  },
};
