// What keeps the packages from being signed. Gradle would tell it only after it has built them.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';

/** Each names what has to change in the environment. */
export function keyProblems(env: NodeJS.ProcessEnv): string[] {
  const { KORALUNE_KEYSTORE: file, KORALUNE_KEY_ALIAS: alias = '', ANDROID_HOME, ANDROID_SDK_ROOT } = env;
  const sdk = ANDROID_HOME || ANDROID_SDK_ROOT;
  const problems = [
    ...['KORALUNE_KEYSTORE', 'KORALUNE_KEYSTORE_PASSWORD', 'KORALUNE_KEY_ALIAS'].flatMap((name) =>
      env[name] ? [] : `${name} is missing`,
    ),
    ...(file && !existsSync(file) ? [`KORALUNE_KEYSTORE names no file: ${resolve(file)}`] : []),
    ...(sdk && existsSync(sdk) ? [] : ['ANDROID_HOME does not name the folder of the Android SDK']),
  ];
  return problems.length > 0 || !file ? problems : signingProblems(file, alias, env);
}

/** Signs something small, which takes the right key and both passwords. */
function signingProblems(file: string, alias: string, env: NodeJS.ProcessEnv): string[] {
  const keytool = env.JAVA_HOME ? join(env.JAVA_HOME, 'bin', 'keytool') : 'keytool';
  const keyPassword = env.KORALUNE_KEY_PASSWORD ? 'KORALUNE_KEY_PASSWORD' : 'KORALUNE_KEYSTORE_PASSWORD';
  const args = ['-J-Duser.language=en', '-certreq', '-keystore', file, '-alias', alias];
  const passwords = ['-storepass:env', 'KORALUNE_KEYSTORE_PASSWORD', '-keypass:env', keyPassword];
  const { error, status, stdout, stderr } = spawnSync(keytool, [...args, ...passwords], { env, encoding: 'utf8' });
  if (error)
    return [`Java's keytool can't be started, and JAVA_HOME has to name the folder of a JDK: ${error.message}`];
  const output = stdout + stderr;
  // Most keys have the password of their file. There it only warns of another one, but Gradle stops.
  if (/Cannot recover key|Different store and key passwords/.test(output))
    return ['KORALUNE_KEY_PASSWORD is missing or wrong'];
  return status === 0 ? [] : [`The key can't be used: ${output.replace(/^keytool error: [\w.]+: /, '').trim()}`];
}
