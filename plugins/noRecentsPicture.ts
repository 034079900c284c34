// The list of recent apps shows no picture of the app: whoever opens it could read the report that was on screen. This holds
// for every screen that comes in front in the app's name, also for those of its libraries. The person can still take
// screenshots.
import { type ConfigPlugin, withMainApplication } from 'expo/config-plugins';

// Before Android 13 only a flag that forbids every picture helps. It is set while the screen isn't in front.
const WATCH = `
    registerActivityLifecycleCallbacks(object : ActivityLifecycleCallbacks {
      override fun onActivityResumed(activity: android.app.Activity) {
        if (android.os.Build.VERSION.SDK_INT >= 33) activity.setRecentsScreenshotEnabled(false)
        else activity.window.clearFlags(android.view.WindowManager.LayoutParams.FLAG_SECURE)
      }

      override fun onActivityPaused(activity: android.app.Activity) {
        if (android.os.Build.VERSION.SDK_INT < 33) {
          activity.window.addFlags(android.view.WindowManager.LayoutParams.FLAG_SECURE)
        }
      }

      override fun onActivityCreated(activity: android.app.Activity, state: android.os.Bundle?) {}
      override fun onActivityStarted(activity: android.app.Activity) {}
      override fun onActivityStopped(activity: android.app.Activity) {}
      override fun onActivitySaveInstanceState(activity: android.app.Activity, state: android.os.Bundle) {}
      override fun onActivityDestroyed(activity: android.app.Activity) {}
    })`;

const noRecentsPicture: ConfigPlugin = (config) =>
  withMainApplication(config, (project) => {
    const { contents } = project.modResults;
    const changed = contents.replace(/override fun onCreate\(\) \{\s*super\.onCreate\(\)/, (start) => start + WATCH);
    if (changed === contents) throw new Error('The main application could not be changed');
    project.modResults.contents = changed;
    return project;
  });

export default noRecentsPicture;
