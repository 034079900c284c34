// npm run release              checks the settings and the key, and builds the signed packages
// npm run release -- --code    builds only the app's code with these settings: that needs no key and no Android SDK
import { execFileSync } from 'node:child_process';
import { globSync } from 'node:fs';
import { keyProblems } from './keyProblems.ts';

const hasPassed = [
  () => run('node', ['scripts/checkRelease.ts']),
  ...(process.argv.includes('--code')
    ? [() => run('npm', ['run', 'build:android'])]
    : [
        checkKey,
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

function checkKey(): boolean {
  const problems = keyProblems(process.env);
  for (const problem of problems) console.error(`- ${problem}`);
  return problems.length === 0;
}

function tellPackages(): boolean {
  const packages = globSync('android/app/build/outputs/{apk,bundle}/release/*.{apk,aab}');
  for (const file of packages) console.log(file);
  return packages.length > 0;
}
