/*
 * Checks what is left of a saved navigation state when the app starts again, and how that state is
 * stored. Small builders make saved states and `read` turns the result into text, so each row
 * compares one line. The last test runs the persister on a store in memory that can be told to
 * fail.
 */
import { createNavigationStatePersister, normalizeRestoredNavigationState, type SavedRoute } from './navigationState';

/**
 * A plain string becomes a route with only a name, and the last route has the focus:
 * at('MainTabs', 'Cases') gives index 1.
 */
const at = (...routes: (SavedRoute | string)[]) => ({
  index: routes.length - 1,
  routes: routes.map((route) => (typeof route === 'string' ? { name: route } : route)),
});
/**
 * Puts the given routes into the Report tab, two levels down, to show that the rules reach nested
 * stacks too.
 */
const report = (...routes: (SavedRoute | string)[]) =>
  at({ name: 'MainTabs', state: at('Home', { name: 'Report', state: at(...routes) }) });
const step = (name: string, draftId: string, more = {}) => ({ name, params: { draftId, ...more } });
/**
 * A finished report still counts as an existing draft, so 'final' is in both sets, while 'gone' is
 * in neither.
 */
const drafts = new Set(['open', 'final']);
const final = new Set(['final']);

/** Names in brackets nest; the focused one carries a star. A stack shows its last one, wherever the star is. */
function read(state: { index?: number; routes: SavedRoute[] } | null | undefined): string | null {
  if (!state) return null;
  return state.routes
    .map(
      (route, index) =>
        `${route.name}${index === state.index ? '*' : ''}${route.state ? `(${read(route.state)})` : ''}`,
    )
    .join(' ');
}

// A report step goes when its draft is gone or finished, but stays if it is being edited or is the
// statement of a finished report. Where the focused route goes, the star can fall back to the
// first one: without its statement, 'MainTabs CaseDetail' has it on MainTabs. A root that appears
// twice is kept once. Null means that nothing could be restored.
test.each([
  [
    'a draft that still exists',
    report('ReportHome', step('WhatHappened', 'open'), step('WhereWhen', 'open')),
    'MainTabs*(Home Report*(ReportHome WhatHappened WhereWhen*))',
  ],
  [
    'a draft that is gone',
    report('ReportHome', step('WhatHappened', 'gone'), step('WhereWhen', 'gone')),
    'MainTabs*(Home Report*(ReportHome*))',
  ],
  [
    'a report that was finished',
    report('ReportHome', step('WhatHappened', 'final'), step('WhereWhen', 'final')),
    'MainTabs*(Home Report*(ReportHome*))',
  ],
  [
    'a finished step being edited',
    report('ReportHome', step('WhatHappened', 'final'), step('WhereWhen', 'final', { editCompleted: true })),
    'MainTabs*(Home Report*(ReportHome WhereWhen*))',
  ],
  [
    'the statement of a finished report',
    report('ReportHome', step('StatementReview', 'final')),
    'MainTabs*(Home Report*(ReportHome StatementReview*))',
  ],
  [
    'a statement above its case',
    at('MainTabs', 'CaseDetail', step('StatementReview', 'final')),
    'MainTabs CaseDetail StatementReview*',
  ],
  [
    'a case whose statement is gone',
    at('MainTabs', 'CaseDetail', step('StatementReview', 'gone')),
    'MainTabs* CaseDetail',
  ],
  [
    'a report not yet started',
    report('ReportHome', 'WhatHappened'),
    'MainTabs*(Home Report*(ReportHome WhatHappened*))',
  ],
  ['a tab of an older layout', at({ name: 'MainTabs', state: at('Home', 'Profile') }), null],
  ['first-run screens', at('MainTabs', 'PhoneSetup', 'Cases'), 'MainTabs Cases*'],
  ['nothing but first-run screens', at('PrivacyPromise'), null],
  [
    'roots opened over themselves',
    at('MainTabs', 'Cases', 'MainTabs', 'Cases', 'CaseDetail'),
    'MainTabs Cases CaseDetail*',
  ],
  ['the calculator', at('Calculator'), 'Calculator*'],
])('restores %s', (_, saved, expected) => {
  expect(read(normalizeRestoredNavigationState(saved, drafts, final))).toBe(expected);
});

test('what the tabs were once told to open does not open again', () => {
  // Saved `screen` and `params` are an old order to open a tab; they have to go, while other
  // parameters such as `keep` stay.
  const saved = at({ name: 'MainTabs', params: { screen: 'Report', params: {}, keep: 1 }, state: at('Home') });
  expect(normalizeRestoredNavigationState(saved)?.routes[0]?.params).toEqual({ keep: 1 });
});

test('the persister keeps call order, survives failures and removes what it cannot read', async () => {
  const kept = new Map<string, string>();
  // Switched during the test. Writing fails from the start, so the first save has to settle
  // without throwing.
  const failing = { get: false, set: true };
  const store = {
    getItem: async (key: string) => {
      if (failing.get) throw new Error('sealed with a lost key');
      return kept.get(key) ?? null;
    },
    setItem: async (key: string, value: string) => {
      // Lets the write land a little later, so that a load which didn't wait its turn would read
      // too early.
      await Promise.resolve();
      if (failing.set) throw new Error('disk full');
      kept.set(key, value);
    },
    removeItem: async (key: string) => void kept.delete(key),
  };
  const persister = createNavigationStatePersister(store);
  await persister.save(at('MainTabs'));
  failing.set = false;
  // Started together without waiting. The load was called last, so it has to see the second save,
  // Cases, and not the first.
  const [, , text] = await Promise.all([persister.save(at('MainTabs')), persister.save(at('Cases')), persister.load()]);
  expect(text).toBe(JSON.stringify(at('Cases')));
  // The removal has to come after the write that was called before it, or the saved state would
  // outlive the clearing.
  await Promise.all([persister.save(at('MainTabs')), persister.clear()]);
  expect(kept.size).toBe(0);
  // Leaves an entry in the store, so that the failing read has something to remove.
  await persister.save(at('MainTabs'));
  failing.get = true;
  // The caller is still told of the failure, but the unreadable entry is gone, so the next start
  // doesn't meet it again.
  await expect(persister.load()).rejects.toThrow('lost key');
  expect(kept.size).toBe(0);
});
