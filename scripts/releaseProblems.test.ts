import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { development } from '../build.settings';
import { releaseProblems } from './releaseProblems';

/** The example that docs/release.md gives to whoever makes a release, with a domain in place of its gap. */
const example = readFileSync('docs/release.md', 'utf8').match(/```json\n([\s\S]*?)```/)?.[1] ?? '';
const problemsOf = (text: string, changes: Record<string, object> = {}) => {
  const given: Record<string, object> = JSON.parse(text);
  const groups = Object.keys({ ...development, ...given, ...changes });
  const settings = groups.map((group) => [
    group,
    { ...development[group as keyof typeof development], ...given[group], ...changes[group] },
  ]);
  return releaseProblems(Object.fromEntries(settings), development);
};
const filledIn = example.replaceAll('your-domain', 'koralune.ke');
const NO_HOST = 'is a placeholder, mistyped, or leads to a private machine';

test('the example in docs/release.md becomes a release once its domain is filled in', () => {
  expect(problemsOf(filledIn)).toEqual([]);
  expect(problemsOf(example)).toHaveLength(7);
});

test('the settings for development are none for a release', () => {
  expect(releaseProblems(development, development)).toHaveLength(8);
});

test.each<[Record<string, object>, string]>([
  [{ api: { baseUrl: 'http://api.koralune.ke' } }, 'api.baseUrl has to be an address that begins with https://'],
  [{ websocket: { baseUrl: 'api.koralune.ke' } }, 'websocket.baseUrl has to be an address that begins with wss://'],
  [{ api: { baseUrl: 'https://api.example.com' } }, `api.baseUrl ${NO_HOST}`],
  [{ auth: { baseUrl: 'https://192.168.1.4' } }, `auth.baseUrl ${NO_HOST}`],
  [{ website: { baseUrl: 'https://koralune,ke' } }, `website.baseUrl ${NO_HOST}`],
  [{ website: { baseUrl: 'https://koralune.ke ' } }, 'website.baseUrl must not hold a space'],
  [{ remoteConfig: { url: '' } }, 'remoteConfig.url is missing, or still the one for development'],
  [{ remoteConfig: { url: 'https://me:secret@api.koralune.ke' } }, 'remoteConfig.url must not hold a name or password'],
  [
    { api: { baseUrl: 'https://api.koralune.ke/api?v=1' } },
    'api.baseUrl must not hold "?" or "#": the app adds its paths behind it',
  ],
  [
    { api: { baseUrl: 'https://other.ke' } },
    'api.baseUrl leads to "other.ke", which runtime.releaseEndpointHosts lacks',
  ],
  [
    { remoteConfig: { url: 'https://other.ke/a.json' } },
    'remoteConfig.url leads to "other.ke", which runtime.releaseEndpointHosts lacks',
  ],
  [
    { runtime: { releaseStorageHosts: [] } },
    'storage.baseUrl leads to "files.koralune.ke", which runtime.releaseStorageHosts lacks',
  ],
  [
    { runtime: { releaseEndpointHosts: 'api.koralune.ke' } },
    'runtime.releaseEndpointHosts has to be a list of texts, like ["…"]',
  ],
  [{ runtime: { environment: 'Production' } }, 'runtime.environment has to be "production" or "staging"'],
  [{ runtime: { releaseLike: 'true' } }, 'runtime.releaseLike has to be true or false, without quotes'],
  [{ api: { baseURL: 'https://api.koralune.ke' } }, 'api.baseURL is no setting: is its name mistyped?'],
  [{ api: { timeoutMs: 0 } }, 'api.timeoutMs has to be a whole number above 0, without quotes'],
  [{ support: { email: 'KoraLune <help@koralune.ke>' } }, 'support.email is a placeholder, or no e-mail address'],
  [{ partner: { phone: 712345678 } }, 'partner.phone has to be a text in quotes'],
  [
    { partner: { phone: '0800 720 000' } },
    'partner.phone is no Kenyan mobile number (07… or +254 7…), and the app shows no other',
  ],
  [
    { azureOpenAI: { endpoint: 'nowhere' } },
    'Invalid KoraLune runtime environment: azureOpenAI.endpoint: must be a valid URL',
  ],
])('%j is refused by name', (changes, problem) => {
  expect(problemsOf(filledIn, changes)).toEqual([problem]);
});

test.each<Record<string, object>>([
  { api: { baseUrl: 'https://API.koralune.ke:8443/api/' } },
  { remoteConfig: { url: 'https://api.koralune.ke/runtime-config.json?v=2' } },
  { website: { baseUrl: 'https://changemakers.or.ke/koralune/' }, support: { email: 'help+app@changemakers.or.ke' } },
  { partner: { phone: '0712 345 678' } },
  { partner: { phone: '+254 712 345 678' } },
  { partner: { phone: '254-712-345678' } },
])('%j is a release too', (changes) => {
  expect(problemsOf(filledIn, changes)).toEqual([]);
});

describe('the file of settings', () => {
  const folder = mkdtempSync(join(tmpdir(), 'settings-'));
  afterAll(() => rmSync(folder, { recursive: true }));

  function read(text: string) {
    const file = join(folder, 'release.json');
    writeFileSync(file, text);
    return readFrom(file);
  }
  function readFrom(path: string): typeof development {
    jest.resetModules();
    jest.replaceProperty(process, 'env', { ...process.env, KORALUNE_SETTINGS: path });
    return jest.requireActual('../build.settings').buildSettings;
  }

  test('changes only what it names, also with the mark that Windows puts in front', () => {
    const { api } = read('\uFEFF{ "api": { "baseUrl": "https://api.koralune.ke" } }');
    expect(api).toEqual({ ...development.api, baseUrl: 'https://api.koralune.ke' });
  });

  test('is told in a sentence when it is missing or mistyped', () => {
    expect(() => readFrom('/nowhere/release.json')).toThrow(
      "KORALUNE_SETTINGS names a file that can't be read: /nowhere/release.json",
    );
    expect(() => read('{ "api": {}, }')).toThrow(/^The settings in .*release\.json are no JSON: /);
    expect(() => read('null')).toThrow(/^The settings in .*release\.json have to stand in \{ \}/);
    expect(() => read('{ "api": "https://api.koralune.ke" }')).toThrow(/^The settings of "api" in .* have to stand in/);
  });
});
