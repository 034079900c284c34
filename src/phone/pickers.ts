import { randomUUID } from 'expo-crypto';
import { getDocumentAsync } from 'expo-document-picker';
import * as ImagePicker from 'expo-image-picker';
import { Platform } from 'react-native';
import type { Pickers } from './contracts';
import { files } from './files';
import { copyAll, toChosen } from './shared/chosenFiles';
import { toPermission } from './shared/permission';

/** Before Android 10 the library opens the camera only with the permission to write files. */
const needsStorage = () => Number(Platform.Version) < 29;

type Ask = () => Promise<ImagePicker.PermissionResponse>;

async function cameraAnd(camera: Ask, storage: Ask) {
  const answer = toPermission(await camera());
  return answer.granted && needsStorage() ? toPermission(await storage()) : answer;
}

/** A large photo, and the copy that the library makes of it before it deletes the photo itself. */
const ROOM_FOR_A_PHOTO = 40 * 1024 ** 2;

export const pickers: Pickers = {
  cameraPermission: () =>
    cameraAnd(ImagePicker.getCameraPermissionsAsync, () => ImagePicker.getMediaLibraryPermissionsAsync(true)),
  requestCameraPermission: () =>
    cameraAnd(ImagePicker.requestCameraPermissionsAsync, () => ImagePicker.requestMediaLibraryPermissionsAsync(true)),
  async takePhoto() {
    // Said before the shutter: afterwards the photo would be lost.
    if ((await files.freeBytes()) < ROOM_FOR_A_PHOTO) throw new Error('No space left for a photo');
    // Any other quality would write the picture anew.
    const { assets } = await ImagePicker.launchCameraAsync({ mediaTypes: ['images'], quality: 1 });
    return assets?.[0]?.uri ?? null;
  },
  async choose(types, multiple) {
    // The library would copy on the thread of the screen, and quick exit would wait for it. Android's picker of photos is no
    // way around it: it may leave out where a photo was taken, and one broken video makes it refuse all that was chosen.
    const { assets } = await getDocumentAsync({ type: types, multiple, copyToCacheDirectory: false, base64: false });
    return (
      assets?.map(({ uri, name, size, mimeType }) => toChosen(files, randomUUID, { uri, name, size, mimeType })) ?? null
    );
  },
  pickDocuments: async (types, multiple) => copyAll(files, await pickers.choose(types, multiple)),
};
