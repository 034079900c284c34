import { appearance } from '~/phone/appearance';

/** False in large type on a narrow phone, where a small picture beside the text would break words. */
export function useRoomForPictures(): boolean {
  const { width, fontScale } = appearance.useWindow();
  return width / fontScale >= 200;
}
