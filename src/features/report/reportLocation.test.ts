/*
 * Puts the one-time position request through a pretended phone and checks how each outcome reaches
 * the caller. Refusal and lateness come back as a status, a failing position rejects, and trouble
 * with the address costs just the words. The limits are shortened to 20 ms against delays of 60
 * ms, so the timeouts really happen.
 */
import { phone } from 'tests/phone';
import { pretendLocation } from 'tests/phone/location';
import { readCurrentReportLocation } from './reportLocation';

const here = { latitude: -1.28, longitude: 36.82 };
const always = () => true;

// The empty name and the missing street are dropped before joining, which leaves "Nairobi, Nairobi
// County" without stray commas.
beforeEach(() => pretendLocation.moveTo(here, [{ name: '', street: null, city: 'Nairobi', region: 'Nairobi County' }]));

test('gives the position with the words the phone has for it', async () => {
  expect(await readCurrentReportLocation(always)).toEqual({
    status: 'granted',
    address: 'Nairobi, Nairobi County',
    coordinates: here,
  });
  expect(phone.calls('location.position')).toEqual([['balanced']]);
});

test.each<[string, () => void]>([
  ['knows no address', () => pretendLocation.moveTo(here)],
  ['fails to find one', () => phone.fail('location.addresses', new Error('no network'))],
  ['takes too long over it', () => phone.delay('location.addresses', 60)],
])('keeps the position when the phone %s', async (_, disturb) => {
  disturb();
  expect(await readCurrentReportLocation(always, 20)).toEqual({
    status: 'granted',
    address: 'Current device location',
    coordinates: here,
  });
});

test('a refusal and a position that does not come are answers, a broken phone is a failure', async () => {
  phone.delay('location.position', 60);
  expect(await readCurrentReportLocation(always, 20)).toEqual({ status: 'timeout' });
  phone.fail('location.position', new Error('no provider'));
  await expect(readCurrentReportLocation(always)).rejects.toThrow('no provider');
  phone.reset();
  pretendLocation.permission.refuseWhenAsked();
  expect(await readCurrentReportLocation(always)).toEqual({ status: 'denied' });
});

test('somebody who has gone on is neither asked nor looked for any more', async () => {
  const steps = ['location.requestPermission', 'location.position', 'location.addresses'];
  // `wanted` is how often the person still counts as present. With 2, the checks before and after
  // the permission pass, the position is fetched, and the third check ends it: two steps were
  // called. With 3, even the address is looked up, but the last check still withholds the answer.
  for (let wanted = 0; wanted < 4; wanted += 1) {
    phone.reset();
    let left = wanted;
    const isWanted = () => left-- > 0;
    expect(await readCurrentReportLocation(isWanted)).toBeUndefined();
    expect(steps.filter((step) => phone.calls(step).length > 0)).toEqual(steps.slice(0, wanted));
  }
});
