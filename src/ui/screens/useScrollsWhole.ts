// Whether a screen's head and foot have to scroll along with its body.
import { appearance } from '~/phone/appearance';

const LOWEST_FIXED_FRAME = 480;

/** On a phone held sideways or with very large type, a fixed header and footer would leave no room to read. */
export function useScrollsWhole(): boolean {
  const { height, fontScale } = appearance.useWindow();
  return height / fontScale < LOWEST_FIXED_FRAME;
}

/** With very large type on an upright phone there is still room for the button that leads on, and for nothing else. */
export function useKeepsOnlyMainButton(): boolean {
  const { height } = appearance.useWindow();
  return useScrollsWhole() && height >= LOWEST_FIXED_FRAME;
}
