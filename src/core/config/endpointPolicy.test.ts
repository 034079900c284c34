/*
 * Passes sets of endpoints to validateEndpoints under two policies, a release with host lists and
 * an open one without, and looks for a part of the message. The checks run in a fixed order and
 * the first failure throws, so each refused address has to get through every check before the one
 * it is meant for.
 */
import { type ReleaseEndpointPolicy, validateEndpoints } from './endpointPolicy';

const release: ReleaseEndpointPolicy = {
  releaseLike: true,
  endpointHosts: ['api.koralune.example'],
  storageHosts: ['files.koralune.example'],
};
const open: ReleaseEndpointPolicy = { releaseLike: false, endpointHosts: [], storageHosts: [] };

const endpoints = {
  environment: 'production',
  apiBaseUrl: 'https://api.koralune.example/v1',
  authBaseUrl: 'https://API.koralune.example.',
  storageBaseUrl: 'https://files.koralune.example',
  wsBaseUrl: 'wss://api.koralune.example',
} as const;

test('a release speaks with its own servers', () => {
  expect(() => validateEndpoints(endpoints, release)).not.toThrow();
});

// The last row begins with an allowed host but continues into another domain, so it must not
// match.
test.each([
  [{ environment: 'development' as const }, 'cannot change a release build environment'],
  [{ apiBaseUrl: 'nowhere' }, 'apiBaseUrl must be a valid URL.'],
  [{ apiBaseUrl: 'ftp://api.koralune.example' }, 'apiBaseUrl uses an unsupported protocol.'],
  [{ apiBaseUrl: 'https://x.hosted-backend.example' }, 'apiBaseUrl must point to the owned KoraLune backend'],
  [{ apiBaseUrl: 'http://api.koralune.example' }, 'apiBaseUrl must use https in production.'],
  [{ wsBaseUrl: 'ws://api.koralune.example' }, 'wsBaseUrl must use wss in production.'],
  [{ storageBaseUrl: 'https://api.koralune.example' }, 'storageBaseUrl host is not in the configured release host'],
  [{ authBaseUrl: 'https://api.koralune.example.evil.example' }, 'authBaseUrl host is not in the configured release'],
])('a release refuses %j', (change, message) => {
  expect(() => validateEndpoints({ ...endpoints, ...change }, release)).toThrow(message);
});

test.each([
  'localhost',
  '127.0.0.1',
  '10.1.2.3',
  '172.16.0.1',
  '172.31.9.9',
  'desk.local',
  '[::1]',
  '[fd12::1]',
  '[FE80::1]',
])('%s is no public host', (host) => {
  expect(() => validateEndpoints({ ...endpoints, apiBaseUrl: `https://${host}` }, release)).toThrow('public remote');
});

// These lie just outside 172.16 to 172.31, and fd12.example is a name, not an IPv6 address. They
// pass the public host check and fail one step later.
test.each(['172.15.0.1', '172.32.0.1', 'fd12.example'])('%s is public, but still not ours', (host) => {
  expect(() => validateEndpoints({ ...endpoints, apiBaseUrl: `https://${host}` }, release)).toThrow('allowlist');
});

test('development may use any server but the refused one, until it claims to be a release', () => {
  const local = { ...endpoints, environment: 'development' as const, apiBaseUrl: 'http://10.0.2.2:8090/api' };
  expect(() => validateEndpoints(local, open)).not.toThrow();
  expect(() => validateEndpoints({ ...local, environment: 'staging' }, open)).toThrow('must use https in staging.');
  // The refused backend is checked before development is let off the remaining rules.
  expect(() => validateEndpoints({ ...local, apiBaseUrl: 'http://hosted-backend.example' }, open)).toThrow('owned');
});
