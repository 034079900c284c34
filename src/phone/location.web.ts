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
      // A browser asks for permission only when the position is read.
      await read(false);
    } catch {
      // It fails without permission or position; the permission shows which.
    }
    return browserPermission('geolocation');
  },
  async position(accuracy) {
    const { coords } = await read(accuracy === 'high');
    return { latitude: coords.latitude, longitude: coords.longitude };
  },
  addresses: async () => [MADE_UP_ADDRESS],
};
