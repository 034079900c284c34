// The stand-in server for Jest's tests: the app under test speaks with it over a real line.
import { runInThisContext } from 'node:vm';
import { clearRuntimeConfigOverride, setRuntimeConfigOverride } from '../../src/core/config/runtimeConfig';
import { type StandIn, startStandIn } from './standIn.ts';

/** One for the whole test file, calm again before each test. */
export function standInForTests(): { readonly current: StandIn } {
  const holder = {} as { current: StandIn };
  beforeAll(async () => {
    // Jest hides the web's own classes, or has the phone's in their place, which need native code.
    Object.assign(globalThis, runInThisContext('({ fetch, Headers, Request, Response, URLPattern, FormData, Blob })'));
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
