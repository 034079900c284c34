// Nothing in the app uses this at present.
import { useState } from 'react';
import { Image } from 'react-native';

/** Loads images before they are shown, and remembers which ones failed. */
export function useImageLoader() {
  const [loaded, setLoaded] = useState<ReadonlySet<string>>(new Set());
  const [failed, setFailed] = useState<ReadonlySet<string>>(new Set());
  const isLoaded = (source: string) => loaded.has(source);
  const hasFailed = (source: string) => failed.has(source);
  const preloadImage = async (source: string): Promise<void> => {
    if (isLoaded(source) || hasFailed(source)) return;
    const arrived = await Image.prefetch(source).catch(() => false);
    const remember = arrived ? setLoaded : setFailed;
    remember((before) => new Set(before).add(source));
    if (!arrived) return Promise.reject();
  };
  return { preloadImage, isLoaded, hasFailed };
}
