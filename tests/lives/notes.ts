// What the app promises about the notes that somebody keeps with a case: none is lost, comes back, or is read by the next person.
import type { Area } from './life';

/**
 * A kept note must be found and a gone one must not. A maybe is let pass until check() has seen
 * what the phone holds.
 */
type Note = { owners: Set<string>; state: 'kept' | 'maybe' | 'gone' };
export type Notes = Map<string, Note>;

const load = () =>
  require('~/features/cases/detail/caseAdditionalInfo') as typeof import('~/features/cases/detail/caseAdditionalInfo');

/**
 * States and owners are changed in place, so both are copied. With shared sets, a later share()
 * would also change what a backup is expected to bring back.
 */
const copyOf = (notes: Notes): Notes =>
  new Map([...notes].map(([text, { owners, state }]) => [text, { owners: new Set(owners), state }]));

export function caseNotes(whoIsHere: () => string | null) {
  let notes: Notes = new Map();
  /** What the phone holds instead, if the app was closed while a backup was being restored. */
  let instead: Notes | undefined;
  let count = 0;

  // While a restore is undecided, a change goes into both expectations, since either may turn out
  // to be what the phone holds.
  const both = () => (instead ? [notes, instead] : [notes]);
  const read = async () => new Set((await load().getAllCaseAdditionalInfo()).map(({ body }) => body));

  const operations: Area['operations'] = {
    async addNote(random) {
      const person = whoIsHere();
      if (person === null) return;
      count += 1;
      const text = `secret note ${count}`;
      // Marked before the store is asked: if the call fails or never ends, the note stays a maybe
      // and may be found or not.
      for (const each of both()) each.set(text, { owners: new Set([person]), state: 'maybe' });
      await load().addCaseAdditionalInfo({ caseId: `case-${random.number(3)}`, body: text });
      for (const each of both()) each.set(text, { owners: new Set([person]), state: 'kept' });
    },
  };

  function compare(expected: Notes, found: ReadonlySet<string>) {
    for (const [text, note] of expected) {
      if (note.state !== 'maybe') expect([text, found.has(text)]).toEqual([text, note.state === 'kept']);
    }
  }

  return {
    operations,
    start() {},
    async check() {
      const found = await read();
      if (instead) {
        // All of the one or all of the other.
        try {
          // compare() throws at the first mismatch and changes nothing, so the other expectation
          // can be taken whole. It then has to pass the comparison below.
          compare(notes, found);
        } catch {
          notes = instead;
        }
        instead = undefined;
      }
      compare(notes, found);
      const person = whoIsHere();
      for (const [text, note] of notes) {
        note.state = found.has(text) ? 'kept' : 'gone';
        if (found.has(text) && person) expect([text, ...note.owners]).toContain(person);
      }
    },
    letGo() {
      for (const each of both()) for (const [, note] of each) if (note.state === 'kept') note.state = 'maybe';
    },
    share(from: string, to: string) {
      for (const each of both()) for (const [, { owners }] of each) if (owners.has(from)) owners.add(to);
    },
    /** What a backup made now has to bring back. */
    async remember(): Promise<Notes> {
      const found = await read();
      const now = copyOf(notes);
      for (const [text, note] of now) if (note.state === 'maybe') note.state = found.has(text) ? 'kept' : 'gone';
      return now;
    },
    async replaceBy(backup: Notes, restore: () => Promise<unknown>) {
      const person = whoIsHere();
      if (instead || person === null) return restore();
      const restored = copyOf(backup);
      for (const [, { owners }] of restored) owners.add(person);
      // With notes 1 and 2 in the backup and 1 to 3 on the phone, note 3 has to be gone
      // afterwards. The spread makes a new object, so `notes` keeps its own state if the restore
      // fails.
      for (const [text, note] of notes) if (!restored.has(text)) restored.set(text, { ...note, state: 'gone' });
      // Set before the restore begins. If that rejects or never ends, the lines after it are not
      // reached, and check() decides between the two.
      instead = restored;
      await restore();
      notes = restored;
      instead = undefined;
    },
    allGone() {
      instead = undefined;
      for (const [, note] of notes) note.state = 'gone';
    },
  };
}
