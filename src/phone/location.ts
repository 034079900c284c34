/*
 * Answers for permission, position and addresses through expo-location, and cuts its replies down
 * to the fields that the app uses.
 */
import * as ExpoLocation from 'expo-location';
import type { Location } from './contracts';
import { toPermission } from './shared/permission';

const ACCURACY = { balanced: ExpoLocation.Accuracy.Balanced, high: ExpoLocation.Accuracy.High };

export const location: Location = {
  permission: async () => toPermission(await ExpoLocation.getForegroundPermissionsAsync()),
  requestPermission: async () => toPermission(await ExpoLocation.requestForegroundPermissionsAsync()),
  // The default covers a missing second argument; `{}` leaves `silently` undefined, and the dialog
  // may show then too.
  async position(accuracy, { silently } = { silently: false }) {
    const { coords } = await ExpoLocation.getCurrentPositionAsync({
      accuracy: ACCURACY[accuracy],
      mayShowUserSettingsDialog: !silently,
    });
    return { latitude: coords.latitude, longitude: coords.longitude };
  },
  async addresses(at) {
    const found = await ExpoLocation.reverseGeocodeAsync(at);
    // Copied field by field, so nothing else that the library reports gets through; no match gives
    // an empty list.
    return found.map(({ name, street, city, region, postalCode }) => ({ name, street, city, region, postalCode }));
  },
};
