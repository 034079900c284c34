import { randomUUID } from 'node:crypto';
import { openApp } from '../tests/browser/app.ts';
import { sees, startWithoutAccount, until } from '../tests/browser/hands.ts';
import type { StandIn } from '../tests/server/standIn.ts';
import { exportApp } from './exportApp.ts';

export const row = 'Data for an hour with 300 cases open, against loading them once';
export const limit = 2;

const ROUND_MS = 30_000;

export async function measure() {
  process.env.KORALUNE_PREVIEW ??= exportApp('web');
  await using app = await openApp();
  const { page, server } = app;
  await startWithoutAccount(page);
  holdCases(server, 300);
  // Installed before the cases page loads, so that its timers run on the clock that runFor moves.
  await page.clock.install();
  const network = await page.context().newCDPSession(page);
  await network.send('Network.enable');
  const received: number[] = [];
  // The event that tells a response's size carries no address, so the ids of requests to the
  // server are kept here to match.
  const own = new Set<string>();
  network.on('Network.requestWillBeSent', ({ requestId, request }) => {
    if (request.url.startsWith(server.url)) own.add(requestId);
  });
  network.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    if (own.has(requestId)) received.push(encodedDataLength);
  });
  const asked = () => server.seen.filter(({ path, status }) => path === '/api/cases' && status !== null).length;

  await page.goto(new URL('/cases', page.url()).href);
  await sees(page, 'Active 300');
  for (let time = 0; time < 3_600_000; time += ROUND_MS) {
    const before = asked();
    await page.clock.runFor(ROUND_MS);
    await until(() => asked() > before, 'the list asks again');
  }
  const total = received.reduce((sum, bytes) => sum + bytes, 0);
  // The largest response stands for one full load. One of 100 KB and 120 answers of 0.5 KB give
  // 160 / 100 = 1.6, within the limit.
  return total / Math.max(...received);
}

function holdCases({ accounts, cases }: StandIn, count: number) {
  const accountId = [...accounts.all.keys()].at(-1) ?? '';
  const content = { incidentDescription: 'What happened. '.repeat(100), location: 'Kencom | stage_or_stop' };
  const submission = { packet: { content, evidenceManifest: [] } };
  const summary = { schemaVersion: '1.0', workflow: { workflowType: 'submitted-case', submission } } as const;
  for (let number = 0; number < count; number += 1) {
    const at = new Date(Date.now() - number * 3_600_000).toISOString();
    const id = randomUUID();
    const times = { created_at: at, updated_at: at };
    const held = { id, accountId, idempotencyKey: id, pathway: 'escalation', status: 'submitted', summary };
    cases.push({ ...held, ...times, events: [], reply: {} });
  }
}
