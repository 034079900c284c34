import type { ImageLoadEvent } from 'react-native';

/** An image's `onLoad` that tells how large the picture is in itself. */
export const whenPictureLoads =
  (_uri: string, tell: (size: { width: number; height: number }) => void) =>
  ({ nativeEvent: { source } }: ImageLoadEvent) =>
    tell({ width: source.width, height: source.height });
