/*
 * Builds release settings by replacing the environment, addresses and mail of the build's own
 * settings, then compares the problems that releaseProblems lists. Unchanged and empty settings
 * both give eight: one for the environment, six for the addresses and one for the mail.
 */
import { buildSettings } from '../../../build.settings';
import { releaseProblems } from './releaseProblems';

const host = 'koralune.ke';
const release = {
  ...buildSettings,
  runtime: { ...buildSettings.runtime, environment: 'production' },
  api: { baseUrl: `https://api.${host}` },
  websocket: { baseUrl: `wss://api.${host}` },
  auth: { baseUrl: `https://api.${host}/auth` },
  storage: { baseUrl: `https://files.${host}` },
  remoteConfig: { url: `https://api.${host}/runtime-config.json` },
  website: { baseUrl: `https://${host}` },
  support: { email: `help@${host}` },
};

test('settings become a release only when every address is a real one', () => {
  expect(releaseProblems(release)).toEqual([]);
  expect(releaseProblems(buildSettings)).toHaveLength(8);
  expect(releaseProblems({})).toHaveLength(8);
});

test.each([
  ['http://api.koralune.ke', 'has to begin with https://'],
  ['https://api.example.com', 'is a placeholder, or leads to a private machine'],
  ['https://your-server.ke', 'is a placeholder, or leads to a private machine'],
  ['https://192.168.1.4', 'is a placeholder, or leads to a private machine'],
  ['', 'is missing or no address'],
])('an address such as "%s" %s', (baseUrl, problem) => {
  // The whole list is compared, so the changed address has to be the only problem and to be
  // reported once.
  expect(releaseProblems({ ...release, api: { baseUrl } })).toEqual([`api.baseUrl ${problem}`]);
});
