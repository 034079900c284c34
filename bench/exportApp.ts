import { execFileSync } from 'node:child_process';

export type Platform = 'android' | 'web';

/** Exports the app in the folder as a release would be, and tells where it lies. */
export function exportApp(platform: Platform, folder = '.') {
  const output = folder === '.' ? `dist/bench/${platform}` : platform;
  execFileSync('expo', ['export', '--platform', platform, '--output-dir', output], {
    cwd: folder,
    env: { ...process.env, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  return `${folder}/${output}`;
}
