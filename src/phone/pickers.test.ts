import { getPendingResultAsync, launchCameraAsync } from 'expo-image-picker';
import { files } from './files';
import { pickers } from './pickers';

jest.mock('expo-image-picker');
jest.mock('./files', () => ({ files: { cache: 'file:///cache/', list: jest.fn(async () => []), remove: jest.fn() } }));

const result = (uri: string, type: 'image' | 'video' = 'image') => ({
  canceled: false as const,
  assets: [{ uri, type, width: 4, height: 3, fileName: null }],
});

test('a photo is not lost when Android closed the app behind the camera', async () => {
  jest.mocked(getPendingResultAsync).mockResolvedValueOnce(result('file:///cache/waiting.jpg'));
  expect(await pickers.takePhoto()).toMatchObject({ uri: 'file:///cache/waiting.jpg', kind: 'image' });
  expect(launchCameraAsync).not.toHaveBeenCalled();
});

test.each([
  ['nothing', null],
  ['a failure', { code: 'E', message: 'gone' }],
  ['a video from the library', result('file:///cache/clip.mp4', 'video')],
])('the camera opens when %s was left behind', async (_what, pending) => {
  jest.mocked(getPendingResultAsync).mockResolvedValueOnce(pending);
  jest.mocked(launchCameraAsync).mockResolvedValueOnce({ canceled: true, assets: null });
  expect(await pickers.takePhoto()).toBeNull();
});

test('a photo leaves no second copy behind', async () => {
  jest.mocked(getPendingResultAsync).mockResolvedValueOnce(null);
  jest.mocked(launchCameraAsync).mockResolvedValueOnce(result('file:///cache/ImagePicker/photo.jpg'));
  jest.mocked(files.list).mockResolvedValueOnce(['cropped.jpg', 'photo.jpg']);
  expect(await pickers.takePhoto()).toMatchObject({ uri: 'file:///cache/ImagePicker/photo.jpg' });
  expect(jest.mocked(files.remove).mock.calls).toEqual([['file:///cache/ImagePicker/cropped.jpg']]);
});
