// npm run manifest: generates the Android project in a throw-away copy and reads what its manifest lets the app do.
// Permissions count with those of the libraries, as far as their manifests lie in node_modules.
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { cpSync, existsSync, globSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { AndroidConfig } from 'expo/config-plugins';

const USED = {
  INTERNET: 'the server, when the person chose to reach it',
  ACCESS_NETWORK_STATE: 'telling whether there is a connection',
  CAMERA: 'photos as evidence',
  RECORD_AUDIO: 'sound as evidence',
  FOREGROUND_SERVICE: 'recording while another app is open',
  FOREGROUND_SERVICE_MICROPHONE: 'the same',
  ACCESS_COARSE_LOCATION: 'where it happened',
  ACCESS_FINE_LOCATION: 'the same',
  HIGH_SAMPLING_RATE_SENSORS: 'noticing every shake; asks nobody anything',
  VIBRATE: 'cues without a sound',
  USE_BIOMETRIC: 'opening protected places',
  USE_FINGERPRINT: 'the same before Android 9',
  WRITE_EXTERNAL_STORAGE: 'taking photos before Android 10',
};

const copy = 'dist/native';
rmSync(copy, { recursive: true, force: true });
mkdirSync(copy, { recursive: true });
for (const part of ['package.json', 'app.config.ts', 'build.settings.ts', 'assets', 'plugins']) {
  cpSync(part, `${copy}/${part}`, { recursive: true });
}
execFileSync('expo', ['prebuild', '--platform', 'android', '--no-install'], { cwd: copy, stdio: 'inherit' });

assert.match(
  readFileSync(`${copy}/android/gradlew`, 'utf8'),
  /node_modules\/\.bin/,
  "Gradle finds the project's own Node",
);

const main = `${copy}/android/app/src/main`;
const { manifest } = await read(`${main}/AndroidManifest.xml`);
const application = manifest.application?.[0];
assert(application);

const libraries = await Promise.all(globSync('node_modules/{*,@*/*}/android/src/main/AndroidManifest.xml').map(read));
const permissions = [{ manifest }, ...libraries].flatMap((each) => each.manifest['uses-permission'] ?? []);
const nameOf = ({ $ }: (typeof permissions)[number]) => $['android:name'].replace('android.permission.', '');
const removed = permissions.filter(({ $ }) => 'tools:node' in $ && $['tools:node'] === 'remove').map(nameOf);
const asked = new Set(permissions.map(nameOf)).difference(new Set(removed));
assert.deepEqual([...asked].sort(), Object.keys(USED).sort(), 'The app asks for exactly the permissions it uses');

const { $: attributes } = application;
assert.equal(attributes['android:allowBackup'], 'false', 'Reports are not copied to a cloud');
assert.match(String(Reflect.get(attributes, 'android:dataExtractionRules')), /nothing_transferred/);
assert(existsSync(`${main}/res/xml/nothing_transferred.xml`), 'Reports are not copied to a new phone');
assert.equal(attributes['android:usesCleartextTraffic'], 'false', 'A release speaks only over encrypted connections');

assert.equal(attributes['android:supportsRtl'], 'false', 'No language of the phone mirrors the calculator');
const { $: activity } = AndroidConfig.Manifest.getMainActivityOrThrow({ manifest });
const handled = activity['android:configChanges']?.split('|') ?? [];
for (const change of ['fontScale', 'locale', 'layoutDirection'])
  assert(handled.includes(change), `${change}: a change leaves the views as they are`);
const gradle = readFileSync(`${copy}/android/gradle.properties`, 'utf8');
assert.match(gradle, /^reactNativeArchitectures=armeabi-v7a,arm64-v8a$/m, 'The package is for phones only');

const schemesOf = (holders: { data?: { $: object }[] }[]) =>
  holders.flatMap(({ data }) => (data ?? []).map(({ $ }) => String(Reflect.get($, 'android:scheme'))));
const filters = (application.activity ?? []).flatMap((activity) => activity['intent-filter'] ?? []);
assert.deepEqual(schemesOf(filters), ['koralune'], 'Links open the app by its own scheme only');
const queried = schemesOf((manifest.queries ?? []).flatMap(({ intent }) => intent ?? []));
for (const scheme of ['tel', 'sms', 'mailto', 'https'])
  assert(queried.includes(scheme), `${scheme}: links can be offered`);

rmSync(copy, { recursive: true });
console.log('The manifest lets the app do what it needs, and no more.');

function read(file: string) {
  return AndroidConfig.Manifest.readAndroidManifestAsync(file);
}
