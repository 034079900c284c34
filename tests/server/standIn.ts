// A stand-in for the maker's server, for development and tests: the real protocols and honest state, in memory only.
// Each protocol is a file that gives its routes: add yours to the list.
import type { AddressInfo } from 'node:net';
import { assistant } from './assistant.ts';
import { auth } from './auth.ts';
import { cases } from './cases.ts';
import { chat, openChatSocket } from './chat.ts';
import { consents } from './consents.ts';
import { controlPage } from './controlPage.ts';
import { models } from './models.ts';
import { providerPack } from './providerPack.ts';
import { createRouter } from './routing.ts';
import { runtimeConfig } from './runtimeConfig.ts';
import { signals } from './signals.ts';
import { tipsAndRights } from './tipsAndRights.ts';
import { createWorld } from './world.ts';

const protocols = [
  runtimeConfig,
  auth,
  consents,
  cases,
  providerPack,
  tipsAndRights,
  signals,
  models,
  assistant,
  chat,
  controlPage,
];

export type StandIn = Awaited<ReturnType<typeof startStandIn>>;

/** Port 0 takes a free one. */
export async function startStandIn(port = 0) {
  const world = createWorld();
  const server = createRouter(Object.assign({}, ...protocols.map((protocol) => protocol(world))), world);
  const chatSocket = openChatSocket(server, world);
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, 'localhost', resolve);
  });
  async function close() {
    const closed = chatSocket.close();
    server.closeAllConnections();
    await closed;
  }
  return {
    ...world,
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    close,
    /** Node would wait for a server that a failed test has left running. */
    [Symbol.asyncDispose]: close,
  };
}
