import { registerRootComponent } from 'expo';
import { config } from 'zod';
import { createErrorHandler } from './src/core/diagnostics/errorHandler';
import { App } from './src/shell/App';

createErrorHandler();
// On the phone no code can be made while the app runs, so the preview checks its records in the same way.
config({ jitless: true });

// The kit's gallery is in the development build and in the preview that the browser tests open, never in a release.
if (__DEV__ || process.env.EXPO_PUBLIC_GALLERY) {
  registerRootComponent(require('./src/shell/gallery/withGallery').withGallery(App));
} else {
  registerRootComponent(App);
}
