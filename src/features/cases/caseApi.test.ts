/*
 * Reads cases from a test server to check that unchanged answers are reused, and that a change of
 * user ends the reuse. The statuses that the server recorded are the evidence.
 */
import { restart } from 'tests/restart';
import type { HeldCase } from 'tests/server/cases';
import { standInForTests } from 'tests/server/inJest';
import { runAppReset } from '~/core/appReset';
import { authClient } from '~/features/session/authClient';
import { fetchCaseDetail, fetchCases } from './caseApi';

const server = standInForTests();
/**
 * Other paths give an empty list, which `flatMap` drops, so sign-in requests do not count.
 */
const statuses = () => server.current.seen.flatMap(({ path, status }) => (path.startsWith('/api/cases') ? status : []));

beforeEach(async () => {
  restart();
  server.current.cases.length = 0;
  await authClient.signInAnonymously();
});

/**
 * Needs the sign-in from `beforeEach`, as the case is stored under that account. It returns the
 * server's own object, so changing `held.status` changes the next answer.
 */
async function holdCase(): Promise<HeldCase> {
  const at = new Date().toISOString();
  const accountId = (await authClient.getSession()).data.session?.user.id ?? '';
  const id = '3f2504e0-4f89-41d3-9a0c-0305e82c3301';
  const summary = { schemaVersion: '1.0', workflow: {} } as const;
  const times = { created_at: at, updated_at: at };
  const held = { id, accountId, idempotencyKey: 'k', pathway: 'referral', status: 'submitted', summary, ...times };
  server.current.cases.push({ ...held, events: [], reply: {} });
  return server.current.cases[0] as HeldCase;
}

test('what has not changed is not sent again', async () => {
  const held = await holdCase();
  for (const read of [fetchCases, () => fetchCaseDetail(held.id)]) {
    server.current.seen.length = 0;
    const first = await read();
    expect(await read()).toBe(first);
    // Both rounds share one case, so the status flips: to closed in the first, back to submitted
    // in the second.
    held.status = held.status === 'closed' ? 'submitted' : 'closed';
    expect(await read()).not.toEqual(first);
    expect(statuses()).toEqual([200, 304, 200]);
  }
});

test('nobody gets the answer that somebody else was given', async () => {
  await holdCase();
  server.current.disturb({ path: '/api/cases', delay: 100, times: 1 });
  const late = fetchCases();
  // Lets the request leave first, so that the reset falls while its answer is still held back.
  await new Promise((resolve) => setTimeout(resolve, 30));
  await runAppReset('user-switch');
  expect(await late).toHaveLength(1);
  await fetchCases();
  await runAppReset('user-switch');
  await fetchCases();
  expect(statuses()).toEqual([200, 200, 200]);
});
