/*
 * Gives the position and addresses that a test has set, provided the permission is granted at that
 * moment. Reading or requesting the permission goes to the shared pretended one, which tests steer
 * through `pretendLocation.permission`.
 */
import type { Address, Coordinates, Location } from '~/phone/contracts';
import { operation } from './controls';
import { pretendPermission } from './permission';
import { pretended } from './pretended';

const CITY_CENTRE: Address = { name: 'Moi Avenue', street: 'Moi Avenue', city: 'Nairobi', region: null };

const permission = pretendPermission('location');
const state = pretended('location', () => ({
  position: { latitude: -1.2864, longitude: 36.8172 } as Coordinates,
  addresses: [CITY_CENTRE],
}));

function requirePermission() {
  // Also thrown while nobody was asked yet, since only `granted` counts. It happens inside the
  // operation, so the refused call is still noted.
  if (!permission.read().granted) throw new Error('Not authorized to use location services');
}

export const location: Location = {
  permission: () => operation('location.permission', [], permission.read),
  requestPermission: () => operation('location.requestPermission', [], permission.request),
  position: (...asked) =>
    operation('location.position', asked, () => {
      requirePermission();
      return state.position;
    }),
  addresses: (at) =>
    operation('location.addresses', [at], () => {
      requirePermission();
      return state.addresses;
    }),
};

export const pretendLocation = {
  permission,
  /** The phone is there now, and knows these addresses for the place. */
  moveTo(position: Coordinates, addresses: Address[] = []) {
    // Both are replaced together: a move without addresses leaves an empty list, not those of the
    // previous place.
    Object.assign(state, { position, addresses });
  },
};
