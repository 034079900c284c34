import type { Address, Coordinates, Location } from '../../src/phone/contracts';
import { onReset, operation } from './controls';
import { pretendPermission } from './permission';

const permission = pretendPermission();
const NAIROBI: Coordinates = { latitude: -1.2864, longitude: 36.8172 };
const ADDRESS: Address = {
  name: 'Moi Avenue',
  street: 'Moi Avenue',
  city: 'Nairobi',
  region: 'Nairobi',
  postalCode: null,
};

let position = NAIROBI;
let addresses = [ADDRESS];
onReset(() => {
  position = NAIROBI;
  addresses = [ADDRESS];
});

function requirePermission() {
  if (!permission.read().granted) throw new Error('Not authorized to use location services');
}

export const location: Location = {
  permission: () => operation('location.permission', [], permission.read),
  requestPermission: () => operation('location.requestPermission', [], permission.request),
  position: (accuracy) =>
    operation('location.position', [accuracy], () => {
      requirePermission();
      return position;
    }),
  addresses: (at) =>
    operation('location.addresses', [at], () => {
      requirePermission();
      return addresses;
    }),
};

export const pretendLocation = {
  permission,
  moveTo(next: Coordinates, known: Address[] = [ADDRESS]) {
    position = next;
    addresses = known;
  },
};
