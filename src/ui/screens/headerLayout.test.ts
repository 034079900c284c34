/*
 * Pins how headerLayout shares out the width, using the real theme tokens, so a changed token can
 * alter these results.
 */
import { headerLayout } from './headerLayout';

// At 320 the wordmark gets 106. At 240 it would get 80 less, 26, so the lower limit of 96 applies.
test.each([
  // Window, type, title, buttons: wordmark, where the title stands.
  [412, 1, 'Report', 2, 88, 'row'],
  [412, 1, 'Report', 3, 88, 'below'],
  [412, 1.3, 'Report', 2, 88, 'below'],
  [412, 1, 'KoraLune', 3, 132, 'none'],
  [412, 2, 'KoraLune', 3, 132, 'none'],
  [320, 1, 'KoraLune', 3, 106, 'none'],
  [240, 1, 'KoraLune', 3, 96, 'none'],
  [320, 1, 'Report', 3, 76, 'below'],
  [320, 1, 'Report', 0, 88, 'row'],
] as const)(
  'a window of %i with type at %d, "%s" and %i buttons',
  (windowWidth, fontScale, title, actions, wordmarkWidth, titlePlace) => {
    expect(headerLayout({ windowWidth, fontScale, title, actions })).toEqual({ wordmarkWidth, titlePlace });
  },
);
