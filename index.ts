import { registerRootComponent } from 'expo';
import { config } from 'zod';
import { App } from '~/shell/App';

function start() {
  // A release's console may end up where others can read it, and libraries write whole values to it.
  if (!__DEV__) console.error = () => {};
  // On the phone no code can be made while the app runs, so the preview checks its records in the same way.
  config({ jitless: true });

  // The kit's gallery is in the development build and in the preview that the browser tests open, never in a release.
  if (__DEV__ || process.env.EXPO_PUBLIC_GALLERY) {
    registerRootComponent(require('~/shell/gallery/withGallery').withGallery(App));
  } else {
    registerRootComponent(App);
  }
}

// Each error that is thrown while a browser still runs the file itself makes it read the whole file again, and the
// preview's styles begin with one. So the preview starts right after the file has ended.
if (process.env.EXPO_OS === 'web') queueMicrotask(start);
else start();
