/*
 * Compares 50 saves of one draft among 1,000 with the same among 10. Loading the module also
 * counts what an autosave without changes writes, for the row's text.
 */
import { draftStorage, phone, storeDrafts } from './draftsOnThePhone.ts';
import { ratioOfMedians } from './ratio.ts';

const SAVES = 50;

async function saveAmong(count: number): Promise<number> {
  await storeDrafts(count);
  // Whatever only the first save after filling the store has to do happens before the clock
  // starts.
  await draftStorage.saveDraft({ id: 'draft_1', textEvidence: 'Warm-up' });
  const start = performance.now();
  // Each note differs from the one before, so no save finds the draft unchanged.
  for (let save = 0; save < SAVES; save++)
    await draftStorage.saveDraft({ id: 'draft_1', textEvidence: `Note ${save}` });
  return performance.now() - start;
}

async function countWritesOfIdleAutoSave(): Promise<number> {
  await storeDrafts(1);
  const writes = () => ['database.run', 'keyValueStore.set'].flatMap((name) => phone.calls(name)).length;
  const draft = await draftStorage.saveDraft({ id: 'draft_0' });
  const before = writes();
  await draftStorage.saveExistingDraft({ ...draft, lastAutoSave: new Date() }, { explicitKeys: new Set() });
  return writes() - before;
}

const idleWrites = await countWritesOfIdleAutoSave();

export const row = `Saving a draft among 1,000, against among 10 (an autosave of an unchanged one: ${idleWrites} writes)`;

export const measure = () =>
  ratioOfMedians(
    () => saveAmong(1000),
    () => saveAmong(10),
  );
