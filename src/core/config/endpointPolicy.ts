// Where the app may send anything: a release speaks only with the maker's own servers, and only encrypted.
import { type AppConfig, type Environment, RELEASE_ENVIRONMENTS } from './runtimeEnv';
import { isPublicHost, normalizedHost, parseUrl } from './settingText';

export type ReleaseEndpointPolicy = AppConfig['releaseEndpointPolicy'];

export type Endpoints = {
  environment: Environment;
  apiBaseUrl: string;
  authBaseUrl: string;
  storageBaseUrl: string;
  wsBaseUrl: string;
};
type EndpointField = Exclude<keyof Endpoints, 'environment'>;

/** A rented backend that no endpoint may point to, whatever a document says. */
const REFUSED_BACKEND = { domain: 'hosted-backend.example', name: 'the hosted backend service' };

const HTTP_SCHEMES = ['http:', 'https:'];
const SOCKET_SCHEMES = ['ws:', 'wss:'];

export const OWNED_BACKEND_MESSAGE = 'must point to the owned KoraLune backend';

export function pointsToRefusedBackend(url: URL): boolean {
  const host = normalizedHost(url);
  // The dot in front lets api.hosted-backend.example match but not nothosted-backend.example.
  return host === REFUSED_BACKEND.domain || host.endsWith(`.${REFUSED_BACKEND.domain}`);
}

/** Throws for the first endpoint that this build must not use. */
export function validateEndpoints(endpoints: Endpoints, policy: ReleaseEndpointPolicy): void {
  const { environment } = endpoints;
  // Judged before any address, so a release-like build with a development environment fails even
  // when all its addresses are allowed.
  if (policy.releaseLike && !RELEASE_ENVIRONMENTS.includes(environment)) {
    throw new Error('Runtime config cannot change a release build environment to a non-release environment.');
  }
  for (const field of ['apiBaseUrl', 'authBaseUrl', 'storageBaseUrl'] as const) {
    validateEndpoint(field, endpoints[field], HTTP_SCHEMES, environment, policy);
  }
  validateEndpoint('wsBaseUrl', endpoints.wsBaseUrl, SOCKET_SCHEMES, environment, policy);
}

export function validateEndpoint(
  field: EndpointField,
  text: string,
  schemes: readonly string[],
  environment: Environment,
  policy: ReleaseEndpointPolicy,
): void {
  // Returns never, so the compiler knows that url is not null after the line that parses it.
  const refuse = (reason: string): never => {
    throw new Error(`Runtime config ${field} ${reason}`);
  };
  const url = parseUrl(text) ?? refuse('must be a valid URL.');
  if (!schemes.includes(url.protocol)) refuse('uses an unsupported protocol.');
  if (pointsToRefusedBackend(url)) refuse(`${OWNED_BACKEND_MESSAGE}, not ${REFUSED_BACKEND.name}.`);
  // Development ends here, with plain http and private hosts accepted. Either a release-like
  // policy or a release environment is enough to go on: staging under an open policy still has to
  // use https.
  if (!policy.releaseLike && !RELEASE_ENVIRONMENTS.includes(environment)) return;

  // The schemes tell the kind of endpoint: a list with wss: demands wss, the other https.
  const secure = schemes.includes('wss:') ? 'wss' : 'https';
  if (url.protocol !== `${secure}:`) refuse(`must use ${secure} in ${environment}.`);
  const host = normalizedHost(url);
  if (!isPublicHost(host)) refuse(`must use a public remote hostname in ${environment}.`);
  // Storage has a list of its own, so an API host is refused for storage unless it stands there
  // too.
  const allowed = field === 'storageBaseUrl' ? policy.storageHosts : policy.endpointHosts;
  // Only a whole host matches; a subdomain needs its own entry, and an empty list refuses
  // everything.
  if (!allowed.includes(host)) refuse('host is not in the configured release host allowlist.');
}
