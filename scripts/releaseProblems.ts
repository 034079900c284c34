// What keeps settings from becoming a release: people would write into an app that doesn't start, speaks with nobody, or
// with a stranger.

import { parseRuntimeEnv, RELEASE_ENVIRONMENTS } from '../src/core/config/runtimeEnv.ts';
import { isPlaceholder, isPublicHost, normalizedHost, parseUrl } from '../src/core/config/settingText.ts';
import { normalizeKenyanMobile } from '../src/i18n/kenyanMobile.ts';

type Settings = Record<string, Record<string, unknown>>;

/** Each address, and the list that has to hold its host. The app refuses a configuration from elsewhere. */
const ADDRESSES = [
  ['api', 'baseUrl', 'releaseEndpointHosts'],
  ['websocket', 'baseUrl', 'releaseEndpointHosts'],
  ['auth', 'baseUrl', 'releaseEndpointHosts'],
  ['storage', 'baseUrl', 'releaseStorageHosts'],
  ['remoteConfig', 'url', null],
  ['website', 'baseUrl', null],
] as const;

/** Each names the setting that has to change. `known` holds every setting that there is. */
export function releaseProblems(settings: Settings, known: Settings): string[] {
  const { environment } = settings.runtime ?? {};
  const [, mailHost = ''] = String(settings.support?.email ?? '').split('@');
  const partnerPhone = settings.partner?.phone;
  return [
    ...unknownNames(settings, known).map((name) => `${name} is no setting: is its name mistyped?`),
    ...(RELEASE_ENVIRONMENTS.some((release) => release === environment)
      ? []
      : [`runtime.environment is "${environment}", which is no release`]),
    ...ADDRESSES.flatMap(([group, name, list]) => {
      const text = String(settings[group]?.[name] ?? '');
      const problem = addressProblem(text, group === 'websocket' ? 'wss:' : 'https:');
      if (problem) return [`${group}.${name} ${problem}`];
      const host = normalizedHost(new URL(text));
      const hosts = list ? settings.runtime?.[list] : [host];
      return Array.isArray(hosts) && hosts.includes(host)
        ? []
        : [`runtime.${list} lacks "${host}", from ${group}.${name}`];
    }),
    ...(isRealHost(mailHost) ? [] : ['support.email is missing or a placeholder']),
    ...(!partnerPhone || normalizeKenyanMobile(partnerPhone) ? [] : ['partner.phone is no Kenyan mobile number']),
    ...appProblems(settings),
  ];
}

function unknownNames(settings: Settings, known: Settings): string[] {
  return Object.entries(settings).flatMap(([group, values]) => {
    const names = known[group];
    if (!names) return [group];
    return Object.keys(values ?? {}).flatMap((name) => (Object.hasOwn(names, name) ? [] : [`${group}.${name}`]));
  });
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

function addressProblem(text: string, protocol: string): string | null {
  const url = parseUrl(text);
  if (!url) return 'is missing or no address';
  if (!isRealHost(normalizedHost(url))) return 'is a placeholder, or leads to a private machine';
  return url.protocol === protocol ? null : `has to begin with ${protocol}//`;
}

function isRealHost(host: string): boolean {
  const isReserved = /(?:^|\.)(?:example(?:\.\w+)?|your-domain|invalid|test|localhost)$/.test(host);
  return host.includes('.') && isPublicHost(host) && !isPlaceholder(host) && !isReserved;
}
