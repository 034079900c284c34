// Whoever opens the app from the list of recent apps, or comes back after Android has closed it, is where they were: without
// this, Android delivers the link once more that opened the app the last time, such as that of a mail.
import { type ConfigPlugin, withMainActivity } from 'expo/config-plugins';

const FORGET = `val isOld = (intent?.flags ?: 0) and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0
    if (savedInstanceState != null || isOld) intent?.setData(null)
    `;

const noOldLink: ConfigPlugin = (config) =>
  withMainActivity(config, (project) => {
    const { contents } = project.modResults;
    const changed = contents.replace('super.onCreate(', (start) => FORGET + start);
    if (changed === contents) throw new Error('The main activity could not be changed');
    project.modResults.contents = changed;
    return project;
  });

export default noOldLink;
