import { createSecureStoreAdapter } from './secureStoreAdapter';

/** For the marks of who uses the app on this phone; they never depend on the default keychain service. */
export const secureMarkerStore = createSecureStoreAdapter({ fallbackOnly: true });
