/*
 * Checks how tips are searched, narrowed, coloured and previewed. Small tips made by a helper keep
 * the cases independent of the bundled texts, apart from one test that ties the starting guides to
 * the built-in list.
 */
import { type CatalogTip, getBundledTips } from '~/features/support/directory/catalogLists';
import { themeColors } from '~/ui/theme/tokens';
import {
  filterTips,
  getTipCategoryStyle,
  isTipFilterActive,
  PRIORITY_TIP_GUIDES,
  previewTip,
  type TipFilter,
} from './tipsLibrary';

/**
 * The category "Care" belongs to no focus and has no tone, so what a test passes decides the
 * outcome.
 */
const tip = (fields: Partial<CatalogTip>): CatalogTip => ({
  id: '1',
  title: 'Ask for PEP',
  body: 'within 72 hours',
  updated: '19 Oct 2025',
  category: 'Care',
  tags: [],
  hasCopySteps: false,
  ...fields,
});
const NO_FILTER = { query: '', focus: null, savedOnly: false };

test('the built-in guides hold all that the screen starts with', () => {
  const ids = getBundledTips().map(({ id }) => id);
  expect(PRIORITY_TIP_GUIDES.every(({ tipId }) => ids.includes(tipId))).toBe(true);
});

test('search, focus and saved guides narrow the list together', () => {
  const tips = [
    tip({ id: 'a' }),
    tip({ id: 'b', category: 'Your data' }),
    tip({ id: 'c', tags: ['Screenshots'], title: 'PEPPER' }),
  ];
  const found = (filter: Partial<TipFilter>, saved: string[] = []) =>
    filterTips(tips, { ...NO_FILTER, ...filter }, saved).map(({ id }) => id);
  expect(found({ query: '  ' })).toEqual(['a', 'b', 'c']);
  // The space ends the word, so "PEPPER" in the third tip does not match.
  expect(found({ query: 'pep ' })).toEqual(['a', 'b']);
  // The second tip gets in by its category, the third by its tag, whatever its capitals.
  expect(found({ focus: 'privacy' })).toEqual(['b', 'c']);
  expect(found({ focus: 'privacy', savedOnly: true }, ['a', 'c'])).toEqual(['c']);
  expect(isTipFilterActive({ ...NO_FILTER, query: '  ' })).toBe(false);
});

test('an urgent tag decides the colour before the category does', () => {
  const colors = themeColors.light;
  expect(getTipCategoryStyle(tip({ tags: ['Time-Sensitive'] }), colors).color).toBe(colors.critical);
  expect(getTipCategoryStyle(tip({ category: 'Advocacy' }), colors).color).toBe(colors.consent);
  // Every plain object inherits "toString", so a bare lookup would find a function instead of no
  // tone.
  expect(getTipCategoryStyle(tip({ category: 'toString' }), colors).color).toBe(colors.primary);
});

// A limit of 7 cuts right behind "two", but with no space in the slice to prove the word complete,
// it is dropped. With 8 the space is included and "two" stays. A text without spaces is cut
// mid-word.
test.each([
  ['short  text', 20, { text: 'short text', isCut: false }],
  ['one two three', 7, { text: 'one', isCut: true }],
  ['one two three', 8, { text: 'one two', isCut: true }],
  ['unbroken', 4, { text: 'unbr', isCut: true }],
])('previews "%s" in %i characters', (text, limit, preview) => {
  expect(previewTip(text, limit)).toEqual(preview);
});
