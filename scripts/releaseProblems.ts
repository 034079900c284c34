// What keeps settings from becoming a release: people would write into an app that doesn't start, speaks with nobody, or
// with a stranger.

import { parseRuntimeEnv, RELEASE_ENVIRONMENTS } from '../src/core/config/runtimeEnv.ts';
import { isPublicHost, normalizedHost, parseUrl } from '../src/core/config/settingText.ts';
import { normalizeKenyanMobile } from '../src/i18n/kenyanMobile.ts';

type Group = Record<string, unknown>;
type Settings = Record<string, Group>;
type Problem = string | null;

/** What these texts have to be. `runtime` lists the hosts that the app may speak with. */
const TEXTS: Readonly<Record<string, (text: string, runtime: Group) => Problem>> = {
  'runtime.environment': (text) =>
    RELEASE_ENVIRONMENTS.some((release) => release === text) ? null : 'has to be "production" or "staging"',
  'api.baseUrl': (text, runtime) => serverProblem(text, 'https://', 'releaseEndpointHosts', runtime),
  'websocket.baseUrl': (text, runtime) => serverProblem(text, 'wss://', 'releaseEndpointHosts', runtime),
  'auth.baseUrl': (text, runtime) => serverProblem(text, 'https://', 'releaseEndpointHosts', runtime),
  'storage.baseUrl': (text, runtime) => serverProblem(text, 'https://', 'releaseStorageHosts', runtime),
  // Whoever answers there decides whether reports are sent, and to which partners.
  'remoteConfig.url': (text, runtime) =>
    addressProblem(text, 'https://') ?? hostProblem(text, 'releaseEndpointHosts', runtime),
  'website.baseUrl': (text) => addressProblem(text, 'https://'),
  'support.email': (text) => {
    const [, host = ''] = text.match(/^[^\s@:,;<>]+@([^\s@]+)$/) ?? [];
    return isRealHost(host.toLowerCase()) ? null : 'is a placeholder, or no e-mail address';
  },
  'partner.phone': (text) =>
    normalizeKenyanMobile(text) ? null : 'is no Kenyan mobile number (07… or +254 7…), and the app shows no other',
};

/** Each names the setting that has to change. `development` holds every setting that there is. */
export function releaseProblems(settings: Settings, development: Settings): string[] {
  const { runtime = {} } = settings;
  const problems = Object.entries(settings).flatMap(([group, values]) =>
    Object.entries(values).flatMap(([key, value]) => {
      const name = `${group}.${key}`;
      const known = development[group] ?? {};
      if (!Object.hasOwn(known, key)) return `${name} is no setting: is its name mistyped?`;
      const problem = kindProblem(value, known[key]) ?? textProblem(name, String(value), known[key], runtime);
      return problem ? `${name} ${problem}` : [];
    }),
  );
  return problems.length > 0 ? problems : appProblems(settings);
}

function kindProblem(value: unknown, example: unknown): Problem {
  if (Array.isArray(example)) {
    const isList = Array.isArray(value) && value.every((each) => typeof each === 'string');
    return isList ? null : 'has to be a list of texts, like ["…"]';
  }
  if (typeof example === 'number')
    return Number.isInteger(value) && Number(value) > 0 ? null : 'has to be a whole number above 0, without quotes';
  if (typeof value === typeof example || example === undefined) return null;
  return typeof example === 'boolean' ? 'has to be true or false, without quotes' : 'has to be a text in quotes';
}

function textProblem(name: string, text: string, example: unknown, runtime: Group): Problem {
  const check = TEXTS[name];
  // What is empty for development may stay so.
  if (!check || (text === '' && example === '')) return null;
  return text === '' || text === example ? 'is missing, or still the one for development' : check(text, runtime);
}

/** What the app itself would stop at when it starts. */
function appProblems(settings: Settings): string[] {
  try {
    parseRuntimeEnv(settings);
    return [];
  } catch (error) {
    return [error instanceof Error ? error.message : String(error)];
  }
}

function serverProblem(text: string, start: string, list: string, runtime: Group): Problem {
  if (/[?#]/.test(text)) return 'must not hold "?" or "#": the app adds its paths behind it';
  return addressProblem(text, start) ?? hostProblem(text, list, runtime);
}

function addressProblem(text: string, start: string): Problem {
  if (/\s/.test(text)) return 'must not hold a space';
  const url = parseUrl(text);
  if (!url || !text.toLowerCase().startsWith(start)) return `has to be an address that begins with ${start}`;
  if (url.username) return 'must not hold a name or password';
  return isRealHost(normalizedHost(url)) ? null : 'is a placeholder, mistyped, or leads to a private machine';
}

/** The app refuses a server whose host isn't in its list. */
function hostProblem(text: string, list: string, runtime: Group): Problem {
  const host = normalizedHost(new URL(text));
  const hosts = runtime[list];
  return !Array.isArray(hosts) || hosts.includes(host) ? null : `leads to "${host}", which runtime.${list} lacks`;
}

function isRealHost(host: string): boolean {
  const isReserved = /(?:^|\.)(?:(?:example|your-?domain)(?:\.\w+)?|invalid|test|localhost)$/.test(host);
  return /^[\w-]+(?:\.[\w-]+)+$/.test(host) && isPublicHost(host) && !isReserved;
}
