// What holds in every window of the app, also in those that Android gives to sheets and questions.
// - JavaScript hears how several fingers move, however busy the views below them are: once a list scrolls, React Native
//   keeps the touches to itself, and the swipe for quick exit would do nothing.
// - The keyboard learns none of the words: it would suggest them in other apps, to whoever types there.
// - Android doesn't ask over the calculator whether to keep the password that was just typed for this app.
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type ConfigPlugin, withDangerousMod } from 'expo/config-plugins';
import { inMainActivity } from './inMainActivity.ts';

/**
 * The finger count and the start point are static, so all windows share one gesture. A move is
 * sent as the way of the fingers' mean point since the start, in density-independent pixels: two
 * fingers at x 100 and 200 have their mean at 150, at 160 and 260 it is 210, and with a density of
 * 3 dx is 20. A change of the count or an event other than a move sets a new start, so a finger
 * that lands or lifts doesn't look like a swipe. One finger alone sends nothing.
 */
const javaClass = (packageName: string) => `package ${packageName};

import android.content.Context;
import android.os.Build;
import android.view.MotionEvent;
import android.view.Window;
import android.view.autofill.AutofillManager;
import android.view.inputmethod.EditorInfo;
import android.widget.EditText;
import com.facebook.react.ReactApplication;
import com.facebook.react.ReactHost;
import com.facebook.react.ReactInstanceEventListener;
import com.facebook.react.bridge.Arguments;
import com.facebook.react.bridge.ReactContext;
import com.facebook.react.bridge.WritableMap;
import com.facebook.react.interfaces.ExtraWindowEventListener;
import com.facebook.react.uimanager.util.ReactFindViewUtil;
import java.lang.reflect.Proxy;
import java.util.Collections;

final class EveryWindow {
  private static int fingers;
  private static float startX;
  private static float startY;

  private EveryWindow() {}

  static void hearFingers(Context window, MotionEvent event) {
    ReactHost host = ((ReactApplication) window.getApplicationContext()).getReactHost();
    ReactContext context = host == null ? null : host.getCurrentReactContext();
    if (context == null) return;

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

  /** From the start: with a screen reader the first question may come before any touch. */
  static void hearDialogs(Context activity) {
    ReactHost host = ((ReactApplication) activity.getApplicationContext()).getReactHost();
    if (host == null) return;
    ReactContext context = host.getCurrentReactContext();
    if (context != null) hearDialogsOf(context);
    // Android may make the activity anew, and once is enough.
    host.removeReactInstanceEventListener(STARTED);
    host.addReactInstanceEventListener(STARTED);
  }

  /** A set, so the listener stands there once however often it is added. */
  private static void hearDialogsOf(ReactContext context) {
    context.addExtraWindowEventListener(DIALOGS);
  }

  private static final ReactInstanceEventListener STARTED = EveryWindow::hearDialogsOf;

  static void teachNoKeyboard(Window window) {
    window
        .getDecorView()
        .getViewTreeObserver()
        .addOnGlobalFocusChangeListener(
            (before, now) -> {
              if (!(now instanceof EditText)) return;
              EditText field = (EditText) now;
              field.setImeOptions(field.getImeOptions() | EditorInfo.IME_FLAG_NO_PERSONALIZED_LEARNING);
            });
  }

  /** Android asks when the fields are gone, and the calculator is made before that. */
  static void forgetFormsAtCalculator() {
    ReactFindViewUtil.addViewsListener(CALCULATOR, Collections.singleton("calculator"));
  }

  private static final ReactFindViewUtil.OnMultipleViewsFoundListener CALCULATOR =
      (calculator, id) -> {
        if (Build.VERSION.SDK_INT < Build.VERSION_CODES.O) return;
        AutofillManager forms = calculator.getContext().getSystemService(AutofillManager.class);
        if (forms != null) forms.cancel();
      };

  private static final ExtraWindowEventListener DIALOGS =
      new ExtraWindowEventListener() {
        @Override
        public void onExtraWindowCreate(Window window) {
          teachNoKeyboard(window);
          Window.Callback dialog = window.getCallback();
          if (dialog == null) return;
          Class<?>[] faces = {Window.Callback.class};
          Object listening =
              Proxy.newProxyInstance(
                  EveryWindow.class.getClassLoader(),
                  faces,
                  (proxy, method, given) -> {
                    if (method.getName().equals("dispatchTouchEvent")) {
                      hearFingers(window.getContext(), (MotionEvent) given[0]);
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
 * EveryWindow is named without an import, so its class has to lie in the activity's own package,
 * and MotionEvent is written out in full because only members are added here, no import lines. The
 * set-up waits for onAttachedToWindow, when the window and its decor view exist. Touches are heard
 * in dispatchTouchEvent, before a view can claim them, and the result of super is returned, so the
 * views still get each touch as before. Sheets and questions don't pass through here: the proxy
 * around their window's callback calls the same hearFingers and then hands the call on.
 */
const OVERRIDES = `
  override fun onAttachedToWindow() {
    super.onAttachedToWindow()
    EveryWindow.hearDialogs(this)
    EveryWindow.teachNoKeyboard(window)
    EveryWindow.forgetFormsAtCalculator()
  }

  override fun dispatchTouchEvent(event: android.view.MotionEvent): Boolean {
    EveryWindow.hearFingers(this, event)
    return super.dispatchTouchEvent(event)
  }
`;

const everyWindow: ConfigPlugin = (config) => {
  // Two changes that need each other: the overrides in the activity call a class that only the
  // step below writes, and without it the Android project doesn't compile.
  return withDangerousMod(inMainActivity(config, OVERRIDES), [
    'android',
    async (project) => {
      const packageName = project.android?.package ?? '';
      // Each part of the package name becomes a folder: org.example.app ends in
      // app/src/main/java/org/example/app, in line with the package line at the top of the class.
      const folder = join(project.modRequest.platformProjectRoot, 'app/src/main/java', ...packageName.split('.'));
      // With recursive, missing parents are made too, and a folder that is already there is no
      // error.
      await mkdir(folder, { recursive: true });
      // The file is written whole each time, so a change made in the Android project itself is
      // lost at the next run. Change the text above instead. The file's name has to stay that of
      // the class, or the calls in the overrides no longer fit.
      await writeFile(join(folder, 'EveryWindow.java'), javaClass(packageName));
      return project;
    },
  ]);
};

export default everyWindow;
