/*
 * Checks how the pickers call Expo's camera, document and permission functions, all of them
 * mocked. The app's own files are replaced by those of the tests, whose free space a test can set.
 * The last test also changes the Android version for a while.
 */
import { getDocumentAsync } from 'expo-document-picker';
import {
  launchCameraAsync,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
} from 'expo-image-picker';
import { Platform } from 'react-native';
import { files as mockFiles } from 'tests/phone/files';
import { files } from './files';
import { pickers } from './pickers';

jest.mock('expo-image-picker');
jest.mock('expo-document-picker');
// The `files` imported above is thus the same object as `mockFiles`, and a spy on it reaches the
// pickers too.
jest.mock('./files', () => ({ files: mockFiles }));

test('a photo is asked for whole, and a phone without room for it says so before the shutter', async () => {
  const assets = [{ uri: 'file:///cache/ImagePicker/a.jpeg', width: 3, height: 4 }];
  jest.mocked(launchCameraAsync).mockResolvedValueOnce({ canceled: false, assets });
  expect(await pickers.takePhoto()).toBe('file:///cache/ImagePicker/a.jpeg');
  // Any other quality, and a crop, would write the picture anew.
  expect(jest.mocked(launchCameraAsync).mock.lastCall).toEqual([{ mediaTypes: ['images'], quality: 1 }]);
  // 10,000,000 bytes are less than the 41,943,040 that `takePhoto` demands.
  jest.spyOn(files, 'freeBytes').mockResolvedValueOnce(10_000_000);
  await expect(pickers.takePhoto()).rejects.toThrow('No space left');
  // Still the one call of the first photo: the second attempt ended before the camera opened.
  expect(launchCameraAsync).toHaveBeenCalledTimes(1);
});

test('chosen files are copied by the app itself, away from the thread of the screen', async () => {
  const asset = { uri: 'content://gallery/1', name: 'a.mp4', size: 3, mimeType: 'video/mp4', lastModified: 0 };
  jest.mocked(getDocumentAsync).mockResolvedValueOnce({ canceled: false, assets: [asset] });
  const chosen = await pickers.choose(['video/*'], true);
  expect(getDocumentAsync).toHaveBeenCalledWith(
    expect.objectContaining({ copyToCacheDirectory: false, multiple: true }),
  );
  // Nothing is copied yet; each item carries a `copy` function that does it when called.
  expect(chosen).toMatchObject([{ name: 'a.mp4', size: 3, mimeType: 'video/mp4' }]);
});

test('before Android 10 the camera also needs the permission for files', async () => {
  // `never` fits the type of either mock, so one helper serves both.
  const answer = (granted: boolean) =>
    ({ granted, canAskAgain: true, status: granted ? 'granted' : 'denied' }) as never;
  jest.mocked(requestCameraPermissionsAsync).mockResolvedValue(answer(true));
  jest.mocked(requestMediaLibraryPermissionsAsync).mockResolvedValue(answer(false));
  // Granted although files are refused, because that second question is asked only below version
  // 29.
  expect(await pickers.requestCameraPermission()).toMatchObject({ granted: true });
  const { Version } = Platform;
  // React Native reads `Platform.Version` from these constants, so the change is made here. 28 is
  // Android 9, the last version that needs both permissions.
  Object.assign(Platform.constants, { Version: 28 });
  expect(await pickers.requestCameraPermission()).toMatchObject({ granted: false });
  Object.assign(Platform.constants, { Version });
});
