/*
 * Loads each listed screen, so a wrong path or export name fails here.
 */
import { REPORT_SCREENS, ROOT_SCREENS, screensOf, TAB_SCREENS } from './screens';

test.each([...screensOf(ROOT_SCREENS), ...screensOf(TAB_SCREENS), ...screensOf(REPORT_SCREENS)])(
  'the code of $name is where the table says',
  ({ load }) => {
    // MainTabs and Report have no loader.
    if (load) expect(load()).toEqual(expect.any(Function));
  },
);
