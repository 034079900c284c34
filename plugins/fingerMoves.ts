// Tells JavaScript how several fingers move, however busy the views below them are: once a list scrolls, React Native keeps
// the touches from JavaScript, and the swipe for quick exit would do nothing.
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type ConfigPlugin, withDangerousMod } from 'expo/config-plugins';
import { inMainActivity } from './inMainActivity.ts';

/**
 * The dialog listener is added before the fingers are counted, so a touch with a single finger is
 * enough to have later dialogs heard. While React has no context yet, nothing is added or sent.
 * When a second finger lands at x 300 beside one at 100, the mean jumps from 100 to 200. The
 * changed count makes 200 the new start, so the jump isn't sent. If the mean then moves to 260 at
 * a density of 2, dx is 30. Each event holds the whole way since the start, not the step since the
 * last event, so a receiver must not add them up.
 */
const recogniser = (packageName: string) => `package ${packageName};

import android.content.Context;
import android.view.MotionEvent;
import android.view.Window;
import com.facebook.react.ReactApplication;
import com.facebook.react.ReactHost;
import com.facebook.react.bridge.Arguments;
import com.facebook.react.bridge.ReactContext;
import com.facebook.react.bridge.WritableMap;
import com.facebook.react.interfaces.ExtraWindowEventListener;
import java.lang.reflect.Proxy;

final class FingerMoves {
  private static int fingers;
  private static float startX;
  private static float startY;

  private FingerMoves() {}

  static void tell(Context window, MotionEvent event) {
    ReactHost host = ((ReactApplication) window.getApplicationContext()).getReactHost();
    ReactContext context = host == null ? null : host.getCurrentReactContext();
    if (context == null) return;
    // A set, so it stands there once however often it is added.
    context.addExtraWindowEventListener(DIALOGS);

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
    float density = window.getResources().getDisplayMetrics().density;
    WritableMap moved = Arguments.createMap();
    moved.putInt("fingers", count);
    moved.putDouble("dx", (x - startX) / density);
    moved.putDouble("dy", (y - startY) / density);
    context.emitDeviceEvent("fingersMoved", moved);
  }

  /** Sheets and questions have windows of their own, whose touches the activity never sees. */
  private static final ExtraWindowEventListener DIALOGS =
      new ExtraWindowEventListener() {
        @Override
        public void onExtraWindowCreate(Window window) {
          Window.Callback dialog = window.getCallback();
          if (dialog == null) return;
          Class<?>[] faces = {Window.Callback.class};
          Object listening =
              Proxy.newProxyInstance(
                  FingerMoves.class.getClassLoader(),
                  faces,
                  (proxy, method, given) -> {
                    if (method.getName().equals("dispatchTouchEvent")) {
                      tell(window.getContext(), (MotionEvent) given[0]);
                    }
                    return method.invoke(dialog, given);
                  });
          window.setCallback((Window.Callback) listening);
        }

        @Override
        public void onExtraWindowDestroy(Window window) {}
      };
}
`;

/**
 * The activity hears each touch first and then passes it on unchanged, so taps and scrolling work
 * as before. Without the call to super no view would get a touch.
 */
const OVERRIDE = `
  override fun dispatchTouchEvent(event: android.view.MotionEvent): Boolean {
    FingerMoves.tell(this, event)
    return super.dispatchTouchEvent(event)
  }
`;

const fingerMoves: ConfigPlugin = (config) => {
  // The override goes into the activity and the class it calls into a file of its own. Neither
  // compiles into a working app without the other.
  return withDangerousMod(inMainActivity(config, OVERRIDE), [
    'android',
    async (project) => {
      const packageName = project.android?.package ?? '';
      // The folder follows the package, as org.example.app gives org/example/app, and it has to be
      // the activity's package because the override uses the class without an import.
      const folder = join(project.modRequest.platformProjectRoot, 'app/src/main/java', ...packageName.split('.'));
      await mkdir(folder, { recursive: true });
      // Replaces what an earlier run wrote, so the text above is the place for changes.
      await writeFile(join(folder, 'FingerMoves.java'), recogniser(packageName));
      return project;
    },
  ]);
};

export default fingerMoves;
