// Tells JavaScript how several fingers move, however busy the views below them are: once a list scrolls, React Native keeps
// the touches from JavaScript, and the swipe for quick exit would do nothing.
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type ConfigPlugin, withDangerousMod } from 'expo/config-plugins';
import { inMainActivity } from './inMainActivity.ts';

const recogniser = (packageName: string) => `package ${packageName};

import android.app.Activity;
import android.view.MotionEvent;
import com.facebook.react.ReactApplication;
import com.facebook.react.ReactHost;
import com.facebook.react.bridge.Arguments;
import com.facebook.react.bridge.ReactContext;
import com.facebook.react.bridge.WritableMap;

final class FingerMoves {
  private static int fingers;
  private static float startX;
  private static float startY;

  private FingerMoves() {}

  static void tell(Activity activity, MotionEvent event) {
    int count = event.getPointerCount();
    float x = 0;
    float y = 0;
    for (int finger = 0; finger < count; finger++) {
      x += event.getX(finger) / count;
      y += event.getY(finger) / count;
    }
    if (count != fingers || event.getActionMasked() != MotionEvent.ACTION_MOVE) {
      fingers = count;
      startX = x;
      startY = y;
      return;
    }
    if (count < 2) return;
    ReactHost host = ((ReactApplication) activity.getApplication()).getReactHost();
    ReactContext context = host == null ? null : host.getCurrentReactContext();
    if (context == null) return;
    float density = activity.getResources().getDisplayMetrics().density;
    WritableMap moved = Arguments.createMap();
    moved.putInt("fingers", count);
    moved.putDouble("dx", (x - startX) / density);
    moved.putDouble("dy", (y - startY) / density);
    context.emitDeviceEvent("fingersMoved", moved);
  }
}
`;

const OVERRIDE = `
  override fun dispatchTouchEvent(event: android.view.MotionEvent): Boolean {
    FingerMoves.tell(this, event)
    return super.dispatchTouchEvent(event)
  }
`;

const fingerMoves: ConfigPlugin = (config) => {
  return withDangerousMod(inMainActivity(config, OVERRIDE), [
    'android',
    async (project) => {
      const packageName = project.android?.package ?? '';
      const folder = join(project.modRequest.platformProjectRoot, 'app/src/main/java', ...packageName.split('.'));
      await mkdir(folder, { recursive: true });
      await writeFile(join(folder, 'FingerMoves.java'), recogniser(packageName));
      return project;
    },
  ]);
};

export default fingerMoves;
