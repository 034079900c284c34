import { readFileSync } from 'node:fs';
import { development } from '../build.settings';
import { releaseProblems } from './releaseProblems';

/** The example that the README gives to whoever makes a release, with a domain in place of its gap. */
const example = readFileSync('README.md', 'utf8').match(/```json\n([\s\S]*?)```/)?.[1] ?? '';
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

test('the example of the README becomes a release once its domain is filled in', () => {
  expect(problemsOf(filledIn)).toEqual([]);
  expect(problemsOf(example)).toHaveLength(7);
});

test('the settings for development are none for a release', () => {
  expect(releaseProblems(development, development)).toHaveLength(8);
});

test.each<[Record<string, object>, string]>([
  [{ api: { baseUrl: 'http://api.koralune.ke' } }, 'api.baseUrl has to begin with https://'],
  [{ api: { baseUrl: 'https://api.example.com' } }, 'api.baseUrl is a placeholder, or leads to a private machine'],
  [{ auth: { baseUrl: 'https://192.168.1.4' } }, 'auth.baseUrl is a placeholder, or leads to a private machine'],
  [{ remoteConfig: { url: '' } }, 'remoteConfig.url is missing or no address'],
  [{ api: { baseUrl: 'https://other.ke' } }, 'runtime.releaseEndpointHosts lacks "other.ke", from api.baseUrl'],
  [
    { runtime: { releaseStorageHosts: [] } },
    'runtime.releaseStorageHosts lacks "files.koralune.ke", from storage.baseUrl',
  ],
  [{ api: { baseURL: 'https://api.koralune.ke' } }, 'api.baseURL is no setting: is its name mistyped?'],
  [{ partner: { phone: '12345' } }, 'partner.phone is no Kenyan mobile number'],
  [
    { api: { timeoutMs: 0 } },
    'Invalid KoraLune runtime environment: apiTimeoutMs: Too small: expected number to be >0',
  ],
])('%j is refused by name', (changes, problem) => {
  expect(problemsOf(filledIn, changes)).toEqual([problem]);
});
