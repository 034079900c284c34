// The stand-in server for Jest's tests: the app under test speaks with it over a real line.
import { runInThisContext } from 'node:vm';
import {
  clearRuntimeConfigOverride,
  refreshRemoteRuntimeConfig,
  setRuntimeConfigOverride,
} from '~/core/config/runtimeConfig';
import { keepingAnswers } from '../phone/keptAnswers';
import { type StandIn, startStandIn } from './standIn.ts';

/** One for the whole test file, calm again before each test. */
export function standInForTests(): { readonly current: StandIn } {
  const holder = {} as { current: StandIn };
  beforeAll(async () => {
    // Jest hides the web's own classes or replaces them with the phone's, which need native code.
    Object.assign(
      globalThis,
      runInThisContext('({ fetch, Headers, Request, Response, URLPattern, FormData, Blob, WebSocket })'),
    );
    globalThis.fetch = keepingAnswers(globalThis.fetch);
    holder.current = await startStandIn();
    await setRuntimeConfigOverride({
      apiBaseUrl: `${holder.current.url}/api`,
      authBaseUrl: `${holder.current.url}/auth`,
    });
  });
  beforeEach(() => {
    holder.current.calm();
    holder.current.seen.length = 0;
  });
  afterAll(async () => {
    await clearRuntimeConfigOverride();
    await holder.current.close();
  });
  return holder;
}

/** The app's configuration as the server itself gives it: some things are on only so. */
export async function applyServerConfiguration({ url, configuration }: StandIn, document: object): Promise<void> {
  Object.assign(
    configuration,
    { apiBaseUrl: `${url}/api`, authBaseUrl: `${url}/auth`, wsBaseUrl: url.replace('http', 'ws') },
    document,
  );
  const { fetch } = globalThis;
  // The build has another address for it.
  globalThis.fetch = (input, init) => fetch(String(input).replace(/^http:\/\/localhost:8090/, url), init);
  await refreshRemoteRuntimeConfig().finally(() => {
    globalThis.fetch = fetch;
  });
}
