/*
 * Tests keyProblems against a shell script that stands in for keytool and is written anew for each
 * call. One temporary folder serves as Java's home, as the Android SDK and as the place of the
 * keystore, so everything exists unless a test changes it. The whole list of problems is compared,
 * so one too many fails as well.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { keyProblems } from './keyProblems';

const folder = mkdtempSync(join(tmpdir(), 'key-'));
afterAll(() => rmSync(folder, { recursive: true }));

/** In place of Java's keytool, which few machines have: it answers `says` and fails like the real one. */
function problems(changes: Record<string, string>, says = '', status = 0) {
  mkdirSync(join(folder, 'bin'), { recursive: true });
  // The answer stands in single quotes in the script, so it can't hold an apostrophe. The mode
  // lets the script be started.
  writeFileSync(join(folder, 'bin', 'keytool'), `#!/bin/sh\necho '${says}'\nexit ${status}\n`, { mode: 0o755 });
  return keyProblems({
    ...process.env,
    JAVA_HOME: folder,
    ANDROID_HOME: folder,
    KORALUNE_KEYSTORE: join(folder, 'bin', 'keytool'),
    KORALUNE_KEYSTORE_PASSWORD: 'secret',
    KORALUNE_KEY_ALIAS: 'upload',
    ...changes,
  });
}

test('a key that signs has no problem', () => {
  expect(problems({}, '-----BEGIN NEW CERTIFICATE REQUEST-----')).toEqual([]);
});

test('everything that is missing is named at once', () => {
  // The order counts too, and an empty alias is the same as none.
  expect(problems({ KORALUNE_KEYSTORE: '/nowhere.jks', KORALUNE_KEY_ALIAS: '', ANDROID_HOME: '/nowhere' })).toEqual([
    'KORALUNE_KEY_ALIAS is missing',
    'KORALUNE_KEYSTORE names no file: /nowhere.jks',
    'ANDROID_HOME does not name the folder of the Android SDK',
  ]);
  // Only the beginning is compared.
  expect(problems({ JAVA_HOME: '/nowhere' })).toEqual([expect.stringMatching(/^Java's keytool can't be started/)]);
});

// The third and fourth answers are turned into the setting to look at. The fourth comes with
// status 0: a warning alone is a problem even though keytool reports success.
test.each([
  [
    'keytool error: java.lang.Exception: Alias <upload> does not exist',
    1,
    "The key can't be used: Alias <upload> does",
  ],
  [
    'keytool error: java.io.IOException: keystore password was incorrect',
    1,
    "The key can't be used: keystore password",
  ],
  ['keytool error: java.security.UnrecoverableKeyException: Cannot recover key', 1, 'KORALUNE_KEY_PASSWORD is missing'],
  [
    'Warning:  Different store and key passwords not supported for PKCS12',
    0,
    'KORALUNE_KEY_PASSWORD is missing or wrong',
  ],
])('"%s" is told before anything is built', (says, status, problem) => {
  expect(problems({}, says, status)).toEqual([expect.stringContaining(problem)]);
});
