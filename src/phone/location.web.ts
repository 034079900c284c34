import type { Address, Location } from './contracts';
import { browserPermission } from './preview/permission';

const MADE_UP_ADDRESS: Address = {
  name: 'Preview Stage',
  street: 'Preview Street',
  city: 'Preview Town',
  region: 'Preview County',
  postalCode: '00000',
};

const read = (enableHighAccuracy: boolean) =>
  new Promise<GeolocationPosition>((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(resolve, reject, { enableHighAccuracy });
  });

export const location: Location = {
  permission: () => browserPermission('geolocation'),
  async requestPermission() {
    try {
      // The browser has no other way to ask.
      await read(false);
    } catch {
      // Refused, or no position just now: the permission tells.
    }
    return browserPermission('geolocation');
  },
  async position(accuracy) {
    const { coords } = await read(accuracy === 'high');
    return { latitude: coords.latitude, longitude: coords.longitude };
  },
  addresses: async () => [MADE_UP_ADDRESS],
};
