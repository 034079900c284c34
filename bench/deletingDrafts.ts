/*
 * Compares deleting 1,000 drafts at once with deleting 100, with storing and listing them outside
 * the clock.
 */
import { draftStorage, storeDrafts } from './draftsOnThePhone.ts';
import { ratioOfMedians } from './ratio.ts';

export const row = 'Deleting all of 1,000 drafts, against all of 100';

/**
 * Time that grows in line with the count gives about 10, and with its square about 100.
 */
export const limit = 15;

async function deleteAll(count: number): Promise<number> {
  await storeDrafts(count);
  const drafts = await draftStorage.getAllDrafts();
  const start = performance.now();
  await Promise.all(drafts.map(({ id }) => draftStorage.deleteDraft(id)));
  return performance.now() - start;
}

export const measure = () =>
  ratioOfMedians(
    () => deleteAll(1000),
    () => deleteAll(100),
    5,
  );
