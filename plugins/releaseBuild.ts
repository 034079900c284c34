// A release is built only with its own servers' addresses, and signed only with the maker's own key: whoever has the public
// debug key could replace the app on people's phones with another one.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type ConfigPlugin, withAppBuildGradle, withDangerousMod } from 'expo/config-plugins';

const KEY = `
        release {
            // A relative path starts at the project.
            storeFile new File(projectRoot).toPath().resolve(System.getenv('KORALUNE_KEYSTORE') ?: 'KORALUNE_KEYSTORE-names-no-file').toFile()
            storePassword System.getenv('KORALUNE_KEYSTORE_PASSWORD')
            keyAlias System.getenv('KORALUNE_KEY_ALIAS')
            keyPassword System.getenv('KORALUNE_KEY_PASSWORD') ?: System.getenv('KORALUNE_KEYSTORE_PASSWORD')
        }`;

const CHECK = `
tasks.register('checkReleaseSettings', Exec) {
    workingDir projectRoot
    commandLine "$projectRoot/node_modules/.bin/node", 'scripts/checkRelease.ts'
}
tasks.matching { it.name == 'preReleaseBuild' }.configureEach { dependsOn 'checkReleaseSettings' }
`;

/** The configuration is written in TypeScript, which only the project's own Node is sure to read. */
const OWN_NODE = `
PATH="$(cd "$(dirname "$0")/.." && pwd)/node_modules/.bin:$PATH"
export PATH
`;

const withOwnNode: ConfigPlugin = (config) =>
  withDangerousMod(config, [
    'android',
    (project) => {
      const file = join(project.modRequest.platformProjectRoot, 'gradlew');
      writeFileSync(
        file,
        readFileSync(file, 'utf8').replace('#!/bin/sh\n', (first) => first + OWN_NODE),
      );
      return project;
    },
  ]);

const withReleaseKey: ConfigPlugin = (config) =>
  withAppBuildGradle(config, (project) => {
    const signed = project.modResults.contents
      .replace(/signingConfigs \{/, (start) => start + KEY)
      .replace(/(buildTypes \{[\s\S]*?release \{[\s\S]*?signingConfig signingConfigs\.)debug/, '$1release');
    if (!signed.includes('signingConfig signingConfigs.release'))
      throw new Error('The release could not be signed anew');
    project.modResults.contents = signed + CHECK;
    return project;
  });

const releaseBuild: ConfigPlugin = (config) => withOwnNode(withReleaseKey(config));

export default releaseBuild;
