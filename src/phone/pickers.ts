import { getDocumentAsync } from 'expo-document-picker';
import * as ImagePicker from 'expo-image-picker';
import type { Picked, Pickers } from './contracts';
import { files } from './files';
import { toPermission } from './shared/permission';

const toPicked = ({ uri, fileName, fileSize, mimeType, type }: ImagePicker.ImagePickerAsset): Picked => ({
  uri,
  name: fileName ?? undefined,
  size: fileSize,
  mimeType,
  kind: type === 'image' || type === 'video' ? type : undefined,
});

/** Android may close the app while the camera is open. The photo is then returned by the next call. */
async function photoLeftBehind() {
  const pending = await ImagePicker.getPendingResultAsync();
  const asset = pending && 'assets' in pending ? pending.assets?.[0] : undefined;
  return asset?.type === 'image' ? asset : undefined;
}

/**
 * The crop screen keeps its own copy of a photo beside the one that is handed out. It may fail in silence: the photo is
 * worth more.
 */
async function removeOtherPhotos(photo?: string) {
  const folder = `${files.cache}ImagePicker/`;
  try {
    const left = (await files.list(folder)).filter((name) => !photo?.endsWith(`/${name}`));
    await Promise.all(left.map((name) => files.remove(folder + name)));
  } catch {}
}

export const pickers: Pickers = {
  cameraPermission: async () => toPermission(await ImagePicker.getCameraPermissionsAsync()),
  requestCameraPermission: async () => toPermission(await ImagePicker.requestCameraPermissionsAsync()),
  libraryPermission: async () => toPermission(await ImagePicker.getMediaLibraryPermissionsAsync()),
  requestLibraryPermission: async () => toPermission(await ImagePicker.requestMediaLibraryPermissionsAsync()),
  async takePhoto() {
    const leftBehind = await photoLeftBehind();
    if (leftBehind) return toPicked(leftBehind);
    const { assets } = await ImagePicker.launchCameraAsync({
      mediaTypes: ['images'],
      allowsEditing: true,
      aspect: [4, 3],
      quality: 0.8,
    });
    const photo = assets?.[0];
    await removeOtherPhotos(photo?.uri);
    return photo ? toPicked(photo) : null;
  },
  async pickMedia() {
    const { assets } = await ImagePicker.launchImageLibraryAsync({
      mediaTypes: ['images', 'videos'],
      allowsMultipleSelection: true,
      orderedSelection: true,
      quality: 0.8,
    });
    return assets?.map(toPicked) ?? null;
  },
  async pickDocuments(types, multiple) {
    const { assets } = await getDocumentAsync({ type: types, multiple, copyToCacheDirectory: true, base64: false });
    return assets?.map(({ uri, name, size, mimeType }) => ({ uri, name, size, mimeType })) ?? null;
  },
};
