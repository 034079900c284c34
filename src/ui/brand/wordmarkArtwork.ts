// The wordmark's images. scripts/renderArt.mjs draws them.
import type { ImageSourcePropType } from 'react-native';

/**
 * Both sets have the same shape and use the same letter boxes, so light and dark pictures must
 * share one layout.
 */
export type WordmarkArtwork = {
  /**
   * The whole wordmark in one picture, for the still version and for the time until the layers
   * have loaded.
   */
  logo: ImageSourcePropType;
  /**
   * Laid over the lights at full size, so these letters stay steady while the lights beneath them
   * dim.
   */
  letters: ImageSourcePropType;
  /**
   * One picture per letter, in the order of `WORDMARK_LETTERS`: picture 3 is placed in box 3. The
   * length also sets how many loads are awaited. A picture without a box would never be mounted,
   * so the lights would never show.
   */
  highlights: ImageSourcePropType[];
};

/** For light backgrounds. */
export const lightWordmark: WordmarkArtwork = {
  logo: require('../../../assets/logo.png'),
  letters: require('../../../assets/brand-wordmark/light-letters.png'),
  highlights: [
    require('../../../assets/brand-wordmark/light-highlight-0.png'),
    require('../../../assets/brand-wordmark/light-highlight-1.png'),
    require('../../../assets/brand-wordmark/light-highlight-2.png'),
    require('../../../assets/brand-wordmark/light-highlight-3.png'),
    require('../../../assets/brand-wordmark/light-highlight-4.png'),
    require('../../../assets/brand-wordmark/light-highlight-5.png'),
    require('../../../assets/brand-wordmark/light-highlight-6.png'),
    require('../../../assets/brand-wordmark/light-highlight-7.png'),
  ],
};

/** For dark backgrounds. */
export const darkWordmark: WordmarkArtwork = {
  logo: require('../../../assets/logo-inverted.png'),
  letters: require('../../../assets/brand-wordmark/dark-letters.png'),
  highlights: [
    require('../../../assets/brand-wordmark/dark-highlight-0.png'),
    require('../../../assets/brand-wordmark/dark-highlight-1.png'),
    require('../../../assets/brand-wordmark/dark-highlight-2.png'),
    require('../../../assets/brand-wordmark/dark-highlight-3.png'),
    require('../../../assets/brand-wordmark/dark-highlight-4.png'),
    require('../../../assets/brand-wordmark/dark-highlight-5.png'),
    require('../../../assets/brand-wordmark/dark-highlight-6.png'),
    require('../../../assets/brand-wordmark/dark-highlight-7.png'),
  ],
};
