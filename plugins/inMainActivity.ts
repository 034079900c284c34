/*
 * Puts the given text right behind the opening brace of the activity's class, and stops the build
 * of the project if that place isn't found.
 */
import { type ConfigPlugin, withMainActivity } from 'expo/config-plugins';

/** Adds Kotlin members to the class of Android's main activity. */
export const inMainActivity: ConfigPlugin<string> = (config, members) =>
  withMainActivity(config, (project) => {
    const { contents } = project.modResults;
    // A function gives the replacement, because in a plain text a $ in the members could be read
    // as a pattern.
    const changed = contents.replace(/class MainActivity[^{]*\{/, (start) => start + members);
    if (changed === contents) throw new Error('The main activity could not be changed');
    project.modResults.contents = changed;
    return project;
  });
