/*
 * Checks when a saved copy of a case may be written, what of it can be read back, and when the
 * case page falls back on it. The write tests go through the phone's store, while the parsing
 * tests pass their text in directly.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { runAppReset } from '~/core/appReset';
import {
  getCaseDetailCacheGeneration,
  parseCachedCaseDetail,
  pauseCaseDetailCache,
  readCachedCaseDetail,
  resumeCaseDetailCache,
  saveCachedCaseDetail,
} from './caseDetailCache';
import type { CaseDetail } from './caseRecords';
import { decideCaseDetailLoad } from './detail/caseDetailLoad';

const now = new Date('2026-03-01T10:00:00.000Z');
const event = { id: 'e', eventType: 'note', payload: {}, createdAt: now };
const detail = {
  caseRecord: { id: 'c', status: 'submitted', createdAt: now, updatedAt: now },
  attachments: [],
  events: [event],
} as unknown as CaseDetail;

beforeEach(restart);

test('a copy comes back as it was saved, times and all', async () => {
  await saveCachedCaseDetail('c', detail, now);
  expect(await readCachedCaseDetail('c')).toEqual({ savedAt: now, detail });
  // The case inside is still `c`, so nothing is saved under `C`: the ids must match to the letter.
  await saveCachedCaseDetail('C', detail);
  expect(await readCachedCaseDetail('C')).toBeNull();
});

test('nothing is written for somebody who has gone, or while everything is being deleted', async () => {
  // The pause raises the generation and resuming does not lower it. A save that names `before` is
  // therefore dropped, although writing is allowed again.
  const before = getCaseDetailCacheGeneration();
  pauseCaseDetailCache();
  resumeCaseDetailCache();
  await saveCachedCaseDetail('c', detail, now, before);
  const afterPause = getCaseDetailCacheGeneration();
  await runAppReset('sign-out');
  // The sign-out raised the generation once more, so `afterPause` is out of date too.
  await saveCachedCaseDetail('c', detail, now, afterPause);
  expect(await readCachedCaseDetail('c')).toBeNull();

  // The pause falls in the middle of the slow write. The check before writing has passed by then,
  // so the one after it has to remove the copy.
  phone.delay('keyValueStore.set', 20);
  const writing = saveCachedCaseDetail('c', detail);
  await new Promise((resolve) => setTimeout(resolve, 10));
  pauseCaseDetailCache();
  await writing;
  resumeCaseDetailCache();
  expect(await readCachedCaseDetail('c')).toBeNull();
});

// The last column counts the events that survive; `null` means that the whole copy counts as
// missing.
test.each<[string, object, number | null]>([
  ['no time of saving', { lastModified: null }, null],
  ['a record without its times', { data: { caseRecord: { id: 'c', createdAt: now } } }, null],
  ['neither files nor events', { data: { caseRecord: detail.caseRecord } }, 0],
  ['no list of events', { data: { ...detail, events: 'none' } }, 0],
  ['one event that makes no sense', { data: { ...detail, events: [event, { id: 4 }, null] } }, 1],
])('a copy with %s', (_what, change, events) => {
  const text = JSON.stringify({ lastModified: now, data: detail, ...change });
  expect(parseCachedCaseDetail(text, 'c')?.detail.events.length ?? null).toBe(events);
});

// A 404 outweighs the copy, while a 500 lets it be shown.
test.each([
  [{ status: 404 }, true, 'not-found'],
  [{ status: 500 }, true, 'cached'],
  [new Error('no session'), false, 'unreachable'],
])('after %j with a copy (%s) the case is %s', (error, hasCache, kind) => {
  expect(decideCaseDetailLoad({ fetched: false, error, hasCache }).kind).toBe(kind);
});
