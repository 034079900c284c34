/*
 * Checks that a position comes back as its two coordinates, and that `silently` decides whether
 * the settings dialog may show.
 */
import { getCurrentPositionAsync, type LocationObject } from 'expo-location';
import { location } from './location';

jest.mock('expo-location');

test('Android asks to switch location on, except where nothing may show', async () => {
  const here = { coords: { latitude: -1.2864, longitude: 36.8172 } } as LocationObject;
  jest.mocked(getCurrentPositionAsync).mockResolvedValue(here);
  expect(await location.position('balanced')).toEqual({ latitude: -1.2864, longitude: 36.8172 });
  await location.position('balanced', { silently: true });
  // `toMatchObject` looks only at the fields named here, so the accuracy passed along doesn't
  // matter.
  expect(jest.mocked(getCurrentPositionAsync).mock.calls).toMatchObject([
    [{ mayShowUserSettingsDialog: true }],
    [{ mayShowUserSettingsDialog: false }],
  ]);
});
