import { phone } from 'tests/phone';
import { encryptLocalDataString } from '~/core/storage/localEncryption';
import { DRAFT_STORAGE_KEY, DRAFT_UNREADABLE_FALLBACK_KEY } from '~/core/storage/storageKeys';
import type { ReportDraft } from '../record/draftRecord';
import { DraftQuarantine, fingerprint } from './draftQuarantine';

const stored = (id: string, day = 1) => ({ id, createdAt: '2026-01-01', updatedAt: `2026-01-0${day}` });
const seal = (context: string, value: unknown) => encryptLocalDataString(context, JSON.stringify(value));
const setAside = (value: unknown) =>
  phone.keyValues.set(DRAFT_UNREADABLE_FALLBACK_KEY, typeof value === 'string' ? value : JSON.stringify(value));

/** Restores into a list and gives the ids there. */
async function restore(quarantine: DraftQuarantine, drafts: ReportDraft[] = []) {
  let held: readonly ReportDraft[] = drafts;
  const holder = {
    readAll: async () => [...held],
    replaceAll: async (all: readonly ReportDraft[]) => {
      held = all;
    },
  };
  await quarantine.restoreInto(holder);
  return held;
}

test('fingerprints stay the same in every version', () => {
  expect([fingerprint(''), fingerprint('a'), fingerprint('foobar')]).toEqual([
    '811c9dc5:0',
    'e40c292c:1',
    'bf9cf968:6',
  ]);
});

test('the same payload is kept once, and never in the clear', async () => {
  const quarantine = new DraftQuarantine();
  const entry = { aad: '', payload: 'He followed me', fp: '1' };
  await quarantine.add([entry, entry]);
  await quarantine.add([entry]);
  await quarantine.add([{ ...entry, fp: '2' }]);
  expect(quarantine.count).toBe(2);
  expect(phone.keyValues.get(DRAFT_UNREADABLE_FALLBACK_KEY)).not.toContain('followed');
});

test('opens what older versions set aside', async () => {
  const list = await seal(DRAFT_STORAGE_KEY, [stored('a'), stored('b')]);
  const item = await seal(DRAFT_UNREADABLE_FALLBACK_KEY, stored('c'));
  setAside([list, item, 7, { payload: 8 }, { payload: 'no draft' }]);
  const quarantine = new DraftQuarantine();
  expect((await restore(quarantine)).map(({ id }) => id)).toEqual(['a', 'b', 'c']);
  expect(await quarantine.read()).toEqual([expect.objectContaining({ fp: fingerprint('no draft') })]);
  setAside(list);
  expect((await restore(quarantine)).map(({ id }) => id)).toEqual(['a', 'b']);
  expect(await quarantine.clear()).toBe(0);
});

test('a list with one item that is no draft gives back all others', async () => {
  setAside([{ aad: DRAFT_STORAGE_KEY, payload: await seal(DRAFT_STORAGE_KEY, [stored('a'), {}]), fp: 'x' }]);
  const quarantine = new DraftQuarantine();
  expect(await restore(quarantine)).toHaveLength(1);
  expect(await quarantine.read()).toEqual([expect.objectContaining({ fp: 'x#1' })]);
  expect(await restore(quarantine)).toHaveLength(0);
  expect(quarantine.count).toBe(1);
});

test('a newer stored copy stays, and the older one goes', async () => {
  setAside([await seal(DRAFT_STORAGE_KEY, stored('a', 1)), await seal(DRAFT_STORAGE_KEY, stored('b', 3))]);
  const day = new Date('2026-01-02');
  const drafts = ['a', 'b'].map((id) => ({ id, createdAt: new Date('2026-01-01'), updatedAt: day }));
  const quarantine = new DraftQuarantine();
  const restored = await restore(quarantine, drafts);
  expect(restored.map(({ updatedAt }) => updatedAt)).toEqual([day, new Date('2026-01-03')]);
  expect(phone.keyValues.has(DRAFT_UNREADABLE_FALLBACK_KEY)).toBe(false);
});
