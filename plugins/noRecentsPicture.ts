// The list of recent apps shows no picture of the app: whoever opens it could read the report that was on screen. The person
// can still take screenshots.
import type { ConfigPlugin } from 'expo/config-plugins';
import { inMainActivity } from './inMainActivity.ts';

// Before Android 13 only a flag that forbids every picture helps. It is set while the app isn't in front.
const OVERRIDES = `
  override fun onResume() {
    super.onResume()
    if (android.os.Build.VERSION.SDK_INT >= 33) setRecentsScreenshotEnabled(false)
    else window.clearFlags(android.view.WindowManager.LayoutParams.FLAG_SECURE)
  }

  override fun onPause() {
    if (android.os.Build.VERSION.SDK_INT < 33) window.addFlags(android.view.WindowManager.LayoutParams.FLAG_SECURE)
    super.onPause()
  }
`;

const noRecentsPicture: ConfigPlugin = (config) => inMainActivity(config, OVERRIDES);

export default noRecentsPicture;
