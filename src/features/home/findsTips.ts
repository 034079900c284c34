/*
 * Tells whether a query matches at least one tip, searching the bundled tips when the saved ones
 * are empty or can't be read.
 */
import { filterTips } from '~/features/learn/tipsLibrary';
import { getBundledTips, getTips } from '~/features/support/directory/catalogLists';

/** Whether "Tips & Rights" finds something. */
export async function findsTips(query: string): Promise<boolean> {
  const saved = await getTips().catch(() => []);
  const tips = saved.length > 0 ? saved : getBundledTips();
  return filterTips(tips, { query, focus: null, savedOnly: false }, []).length > 0;
}
