// What keeps settings from becoming a release: people would write into an app that speaks with nobody, or with a stranger.
import { isPlaceholder, isPublicHost, normalizedHost, parseUrl } from './settingText.ts';

type Settings = Record<string, Record<string, unknown>>;

const ADDRESSES = [
  ['api', 'baseUrl'],
  ['websocket', 'baseUrl'],
  ['auth', 'baseUrl'],
  ['storage', 'baseUrl'],
  ['remoteConfig', 'url'],
  ['website', 'baseUrl'],
] as const;
const ENVIRONMENTS: readonly unknown[] = ['staging', 'production'];

/** Each names the setting that has to change. */
export function releaseProblems(settings: Settings): string[] {
  // A missing group or name becomes empty text and is reported as a missing address instead of
  // throwing.
  const addresses = ADDRESSES.flatMap(([group, name]) => {
    const problem = addressProblem(String(settings[group]?.[name] ?? ''), group === 'websocket' ? 'wss:' : 'https:');
    return problem ? [`${group}.${name} ${problem}`] : [];
  });
  const { environment } = settings.runtime ?? {};
  const [, mailHost = ''] = String(settings.support?.email ?? '').split('@');
  return [
    ...(ENVIRONMENTS.includes(environment) ? [] : [`runtime.environment is "${environment}", which is no release`]),
    ...addresses,
    ...(isRealHost(mailHost) ? [] : ['support.email is missing or a placeholder']),
  ];
}

function addressProblem(text: string, protocol: string): string | null {
  const url = parseUrl(text);
  if (!url) return 'is missing or no address';
  if (!isRealHost(normalizedHost(url))) return 'is a placeholder, or leads to a private machine';
  return url.protocol === protocol ? null : `has to begin with ${protocol}//`;
}

function isRealHost(host: string): boolean {
  // The reserved word must follow the start or a dot: api.example.com matches, myexample.com
  // doesn't.
  const isReserved = /(?:^|\.)(?:example(?:\.\w+)?|invalid|test|localhost)$/.test(host);
  return host.includes('.') && isPublicHost(host) && !isPlaceholder(host) && !isReserved;
}
