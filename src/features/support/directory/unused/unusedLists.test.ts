/*
 * Checks the tag list against the JSON it is built from, and the ranking of tips against scores
 * that can be added up by hand.
 */
import builtInTags from '~/data/legalTags.json';
import { getBundledTips } from '../catalogLists';
import { getLegalTags } from './getLegalTags';
import { getReportSupportTips } from './getReportSupportTips';

test('the built-in kinds of wrong can be read alone', async () => {
  expect(await getLegalTags()).toEqual(builtInTags);
});

test('the tips that fit a report best come first, and equal ones in the order of the library', () => {
  const tip = { title: '', body: '', updated: '', category: '', tags: [] as string[], hasCopySteps: false };
  const rights = { ...tip, id: 'a', tags: ['Rights'] };
  const care = { ...tip, id: 'b', body: 'Ask for PEP.', tags: ['consent'] };
  const line = { ...tip, id: 'c', title: 'Support' };
  const tips = [rights, care, { ...tip, id: 'd' }, line];
  const idsFor = (report: Partial<Parameters<typeof getReportSupportTips>[1]>) =>
    getReportSupportTips(tips, { immediateHelp: false, severity: 'low', patterns: [], ...report }).map(({ id }) => id);
  // Only the extra point for "rights" or "consent" counts here: a and b get 1 each and keep their
  // order, c and d get 0 and drop out.
  expect(idsFor({})).toEqual(['a', 'b']);
  // c gets 12 for "support", b 5 + 5 + 1 = 11, a 5 + 1 = 6.
  expect(idsFor({ immediateHelp: true, severity: 'high', patterns: ['physical_assault'] })).toEqual(['c', 'b', 'a']);
  expect(getReportSupportTips(getBundledTips(), { immediateHelp: true, severity: 'high', patterns: [] })).toHaveLength(
    3,
  );
});
