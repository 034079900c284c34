// Reports stay on this phone. Since Android 12 `allowBackup` no longer stops the copying of an app's data to a new
// phone; only these rules do.
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { AndroidConfig, type ConfigPlugin, withAndroidManifest, withDangerousMod } from 'expo/config-plugins';

const DOMAINS = ['root', 'file', 'database', 'sharedpref', 'external'];
/**
 * The same places again in the storage that Android can read before the phone is first unlocked.
 * They are domains of their own, so the list above doesn't cover them.
 */
const DEVICE_DOMAINS = ['device_root', 'device_file', 'device_database', 'device_sharedpref'];

/**
 * A rule names one domain, so each gets its own, and the path "." stands for all that lies in it.
 */
const excluded = [...DOMAINS, ...DEVICE_DOMAINS].map((domain) => `<exclude domain="${domain}" path="." />`).join('');
/**
 * Both sections are needed: Android copies everything in a mode whose section is missing.
 */
const rules = `<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
  <cloud-backup>${excluded}</cloud-backup>
  <device-transfer>${excluded}</device-transfer>
</data-extraction-rules>
`;

const nothingTransferred: ConfigPlugin = (config) => {
  const named = withAndroidManifest(config, (manifest) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest.modResults);
    Object.assign(application.$, { 'android:dataExtractionRules': '@xml/nothing_transferred' });
    return manifest;
  });
  return withDangerousMod(named, [
    'android',
    async (project) => {
      const folder = join(project.modRequest.platformProjectRoot, 'app/src/main/res/xml');
      await mkdir(folder, { recursive: true });
      await writeFile(join(folder, 'nothing_transferred.xml'), rules);
      return project;
    },
  ]);
};

export default nothingTransferred;
