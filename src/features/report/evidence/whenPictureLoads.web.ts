import { Image } from 'react-native';

/** A browser's event says nothing about the picture. On the phone this would decode it a second time. */
export const whenPictureLoads = (uri: string, tell: (size: { width: number; height: number }) => void) => () =>
  Image.getSize(uri, (width, height) => tell({ width, height }));
