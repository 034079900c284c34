// Whatever people do and whatever fails on the phone: no report is lost, and none can be read from outside.

import fc from 'fast-check';
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { rotateLocalEncryptionKey } from '~/core/storage/localDataKey';
import { DRAFT_UNREADABLE_FALLBACK_KEY } from '~/core/storage/storageKeys';
import { database } from '~/phone/database';
import { draftStorage } from './draftStorage';

// Whoever tries again doesn't keep the test waiting.
jest.mock('~/core/startupTiming', () => ({ wait: async () => {} }));

/**
 * The calls that a fail step may break. Opening the database is left to loseDatabase.
 */
const CALLS = [
  ...['get', 'set', 'remove', 'removeMany'].map((name) => `keyValueStore.${name}`),
  ...['get', 'set', 'isAvailable'].map((name) => `secureStore.${name}`),
  ...['exec', 'run', 'first', 'all', 'transaction'].map((name) => `database.${name}`),
  ...['crypto.seal', 'crypto.open', 'files.remove'],
];
const WRITES = ['keyValueStore.set', 'keyValueStore.setMany', 'secureStore.set', 'database.run', 'database.exec'];

type Step = { do: keyof ReturnType<typeof createLife>['steps']; id: string; field: Field; call: string; times: number };
type Field = 'textEvidence' | 'impactSummary';

const often = (weight: number, ...names: Step['do'][]) => ({ weight, arbitrary: fc.constantFrom(...names) });
/**
 * The weights add up to 12, and a group shares its weight: save comes up in 5 of 12 steps, restart
 * in 1 of 24, delete in 1 of 84. Three ids are few enough for steps to meet on the same draft.
 */
const step: fc.Arbitrary<Step> = fc.record({
  do: fc.oneof(
    often(5, 'save'),
    often(4, 'fail'),
    often(2, 'attach', 'heal', 'restart', 'wait'),
    often(1, 'copy', 'delete', 'rotateKey', 'litter', 'removeUnreadable', 'replaceAll', 'loseDatabase'),
  ),
  id: fc.constantFrom('a', 'b', 'c'),
  field: fc.constantFrom('textEvidence', 'impactSummary'),
  call: fc.constantFrom(...CALLS),
  times: fc.integer({ min: 1, max: 12 }),
});

/** What a draft may hold: only what was last acknowledged, and what was tried since. */
type Expected = {
  /**
   * An undefined in a set means that the field may be missing.
   */
  words: Partial<Record<Field, Set<string | undefined>>>;
  /** Every word that it was ever given. */
  given: [Field, string][];
  evidence: Set<string>;
  mayBeGone: boolean;
  /** The files go first: should the rest fail, the draft stays to be deleted again, without them. */
  deletedAt: number;
};

/**
 * The steps and check share one model of what the store may hold. Where a step throws, the model
 * keeps what was noted before the call.
 */
function createLife() {
  const expected = new Map<string, Expected>();
  let count = 0;
  // Stays true while no step has made a call fail; only then must the ids match exactly at the
  // end.
  let isUntroubled = true;

  function track(id: string): Expected {
    const known = expected.get(id) ?? { words: {}, given: [], evidence: new Set(), mayBeGone: true, deletedAt: 0 };
    expected.set(id, known);
    return known;
  }

  // The old words stay allowed, because a deletion that fails may leave the draft as it was.
  function mayLose(id: string) {
    const known = track(id);
    known.mayBeGone = true;
    known.evidence.clear();
    for (const words of Object.values(known.words)) words.add(undefined);
  }

  const steps = {
    async save({ id, field }: Step) {
      count += 1;
      const word = `secret ${count}`;
      const draft = track(id);
      // With secret 1 acknowledged, a save of secret 2 first allows both. If it throws, both stay
      // allowed; if it returns, only secret 2 does.
      draft.words[field] ??= new Set([undefined]);
      draft.words[field].add(word);
      draft.given.push([field, word]);
      await draftStorage.saveDraft({ id, [field]: word });
      draft.words[field] = new Set([word]);
      draft.mayBeGone = false;
    },
    async attach({ id }: Step) {
      count += 1;
      const name = `evidence-${count}.jpg`;
      const uri = `${phone.documents}koralune-evidence/${name}`;
      phone.files.set(uri, new Uint8Array([1]));
      const item = { id: name, type: 'photo', uri, fileName: name, size: 1, timestamp: new Date() } as const;
      const saved = await draftStorage.updateExistingDraft(id, ({ mediaFiles = [] }) => ({
        mediaFiles: [...mediaFiles, item],
      }));
      // An attachment is owed only once the store has confirmed it; one that was written before an
      // error may turn up as well.
      if (saved) track(id).evidence.add(name);
    },
    async copy({ id }: Step) {
      const draft = await draftStorage.getDraft(id);
      if (!draft) return;
      count += 1;
      const copy = await draftStorage.saveDraft({ ...draft, id: `copy ${count}`, createdAt: new Date() });
      const known = track(copy.id);
      known.words = { textEvidence: new Set([draft.textEvidence]), impactSummary: new Set([draft.impactSummary]) };
      // The copy lists the same files as its source, so deleting one of the two must not take them
      // from the other.
      known.evidence = new Set(draft.mediaFiles?.map((item) => item.id));
      known.mayBeGone = false;
    },
    async delete({ id }: Step) {
      const known = track(id);
      mayLose(id);
      known.deletedAt = Date.now();
      await draftStorage.deleteDraft(id);
      // People can't begin a report again under its old id, as `save` does here. While the database is out of reach, only
      // the new copy is deleted, and the first one returns.
      if (draftStorage.areDraftsOutOfReach()) for (const [field, word] of known.given) known.words[field]?.add(word);
      // Without trouble the id must really be gone, so the model forgets it and check would object
      // to its return.
      if (isUntroubled) expected.delete(id);
    },
    async replaceAll() {
      const drafts = await draftStorage.getAllDrafts();
      const isLeftOut = (id: string) => drafts.every((draft) => draft.id !== id);
      // Drafts that the read did not return are not in the new list either, so they may be lost.
      // The others stay owed in full.
      for (const id of [...expected.keys()].filter(isLeftOut)) mayLose(id);
      await draftStorage.setDrafts(drafts);
    },
    async removeUnreadable() {
      await draftStorage.removeUnreadableDrafts();
    },
    /** Something that nobody can open any more. */
    async litter() {
      const known = JSON.parse(phone.keyValues.get(DRAFT_UNREADABLE_FALLBACK_KEY) ?? '[]');
      phone.keyValues.set(DRAFT_UNREADABLE_FALLBACK_KEY, JSON.stringify([...known, 'damaged']));
    },
    async rotateKey() {
      await rotateLocalEncryptionKey();
    },
    async fail({ call, times }: Step) {
      isUntroubled = false;
      phone.fail(call, new Error('phone busy'), { times });
    },
    async heal() {
      phone.heal();
    },
    async restart() {
      restart();
    },
    /** Until the app looks for it again. */
    async loseDatabase() {
      isUntroubled = false;
      await steps.restart();
      phone.fail('database.open', new Error('disk busy'), { times: 3 });
      await draftStorage.getAllDrafts();
    },
    async wait() {
      // The test leaves setTimeout real, so this moves the clock without setting off timeouts.
      jest.advanceTimersByTime(3000);
    },
  };

  async function check() {
    phone.heal();
    await steps.restart();
    await draftStorage.removeUnreadableDrafts();
    const drafts = new Map((await draftStorage.getAllDrafts()).map((draft) => [draft.id, draft]));
    expect(draftStorage.getUnreadableDraftCount()).toBe(0);
    for (const [id, { words, evidence, mayBeGone, deletedAt }] of expected) {
      const draft = drafts.get(id);
      if (mayBeGone && !draft) continue;
      expect(draft).toBeDefined();
      for (const [field, allowed] of Object.entries(words)) expect([...allowed]).toContain(draft?.[field as Field]);
      const files = draft?.mediaFiles ?? [];
      expect(files.map((item) => item.id)).toEqual(expect.arrayContaining([...evidence]));
      // The clock moves by at least 1 ms before each step, so times tell the order: with a
      // deletion at 6, a file attached at 5 may be missing, one attached at 7 may not.
      const lost = files.filter(({ uri, timestamp }) => !phone.files.has(uri) && timestamp.getTime() > deletedAt);
      expect(lost).toEqual([]);
    }
    if (isUntroubled) expect([...drafts.keys()].sort()).toEqual([...expected.keys()].sort());
    // Saved words start with secret and attached file names with evidence-, so either of them in
    // these calls means unsealed text.
    expect(JSON.stringify(WRITES.map((name) => phone.calls(name)))).not.toMatch(/secret|evidence-/);
  }

  return { steps, check };
}

test.each(['a database', 'none'])('on a phone with %s', async (place) => {
  if (place === 'none') jest.spyOn(database, 'open').mockResolvedValue(null);
  const logs = (['log', 'info', 'warn', 'error', 'debug'] as const).map((name) => jest.spyOn(console, name));
  // Starting at 1 puts every attachment after the deletedAt of 0 that an undeleted draft has. The
  // functions left real keep promises and waits going.
  jest.useFakeTimers({ now: 1, doNotFake: ['nextTick', 'queueMicrotask', 'setImmediate', 'setTimeout'] });
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 25 }), async (steps) => {
      // One test runs the property hundreds of times, so each run clears the phone and starts a
      // new model.
      phone.reset();
      const life = createLife();
      await life.steps.restart();
      for (const step of steps) {
        jest.advanceTimersByTime(1);
        // A step may reject; check then decides whether anything acknowledged was lost.
        await life.steps[step.do](step).catch(() => {});
      }
      await life.check();
    }),
    { numRuns: 300 },
  );
  // The spies collect over all runs, so a single line on the console in any of them fails the
  // test.
  expect(logs.flatMap(({ mock }) => mock.calls)).toEqual([]);
  jest.useRealTimers();
  jest.restoreAllMocks();
});
