// npm run release              checks the settings and the key, and builds the signed packages
// npm run release -- --code    builds only the app's code with these settings: that needs no key and no Android SDK
import { execFileSync } from 'node:child_process';
import { existsSync, globSync } from 'node:fs';

const hasPassed = [
  () => run('node', ['scripts/checkRelease.ts']),
  ...(process.argv.includes('--code')
    ? [() => run('npm', ['run', 'build:android'])]
    : [
        checkTools,
        () => run('expo', ['prebuild', '--platform', 'android', '--clean', '--no-install']),
        () => run('./gradlew', ['assembleRelease', 'bundleRelease'], 'android'),
        tellPackages,
      ]),
].every((step) => step());
process.exitCode = hasPassed ? 0 : 1;

function run(command: string, args: string[], cwd = '.'): boolean {
  try {
    execFileSync(command, args, { cwd, stdio: 'inherit', env: { ...process.env, CI: '1' } });
    return true;
  } catch {
    return false;
  }
}

function checkTools(): boolean {
  const { KORALUNE_KEYSTORE: key = '', ANDROID_HOME, ANDROID_SDK_ROOT } = process.env;
  const missing = [
    ...(existsSync(key) ? [] : [`KORALUNE_KEYSTORE names no file: "${key}"`]),
    ...['KORALUNE_KEYSTORE_PASSWORD', 'KORALUNE_KEY_ALIAS'].flatMap((name) =>
      process.env[name] ? [] : [`${name} is missing`],
    ),
    ...(ANDROID_HOME || ANDROID_SDK_ROOT ? [] : ['ANDROID_HOME does not name the Android SDK']),
  ];
  for (const each of missing) console.error(`- ${each}`);
  return missing.length === 0;
}

function tellPackages(): boolean {
  const packages = globSync('android/app/build/outputs/{apk,bundle}/release/*.{apk,aab}');
  for (const file of packages) console.log(file);
  return packages.length > 0;
}
