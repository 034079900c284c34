// A release is built only with its own servers' addresses, and signed only with the maker's own key: whoever has the public
// debug key could replace the app on people's phones with another one.
import { type ConfigPlugin, withAppBuildGradle } from 'expo/config-plugins';

const KEY = `
        release {
            storeFile file(System.getenv('KORALUNE_KEYSTORE') ?: 'KORALUNE_KEYSTORE-names-no-file')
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

const releaseBuild: ConfigPlugin = (config) =>
  withAppBuildGradle(config, (project) => {
    const signed = project.modResults.contents
      .replace(/signingConfigs \{/, (start) => start + KEY)
      .replace(/(buildTypes \{[\s\S]*?release \{[\s\S]*?signingConfig signingConfigs\.)debug/, '$1release');
    if (!signed.includes('signingConfig signingConfigs.release'))
      throw new Error('The release could not be signed anew');
    project.modResults.contents = signed + CHECK;
    return project;
  });

export default releaseBuild;
