// The screen a person is on, saved encrypted after every step. Before it is restored it is checked, because drafts may
// be gone and screens may have changed since.
import type { NavigationState, PartialState } from '@react-navigation/native';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { LocalEncryptionKeyUnavailableError } from '~/core/storage/localDataKey';
import { NAVIGATION_STATE_KEY } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { REPORT_SCREENS, ROOT_SCREENS, screensOf, TAB_SCREENS } from './screens';

/**
 * Saves the navigation state as JSON text under one key and decides how much of a saved state may
 * be shown again. The persister's queue runs load, save and clear one at a time, and load hands
 * back raw text. findDraftIds collects the draft ids in a parsed state, and
 * normalizeRestoredNavigationState takes the sets of existing and final drafts. It drops root
 * screens that can't be restored, folds repeated ones, then cleans nested states recursively; null
 * means there is nothing to restore.
 */
export const PERSISTENCE_KEY = NAVIGATION_STATE_KEY;

type TextStore = {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
};

export type SavedRoute = { name: string; params?: Record<string, unknown>; state?: SavedState } & Record<
  string,
  unknown
>;
export type SavedState = { index?: number; routes: SavedRoute[] } & Record<string, unknown>;

/**
 * Typed by plain string, so that a root or tab name can be looked up too and gives undefined.
 */
const reportScreens: Readonly<Record<string, (typeof REPORT_SCREENS)[keyof typeof REPORT_SCREENS]>> = REPORT_SCREENS;
const restorableRoots = new Set<string>(
  screensOf(ROOT_SCREENS).flatMap(({ name, isFirstRun, isOfLink }) => (isFirstRun || isOfLink ? [] : name)),
);

/** Runs one operation after the other in call order, so that a clear after a save always wins. */
export function createNavigationStatePersister(store: TextStore) {
  const inTurn = createWriteQueue();
  // A failed save or clear is noted and doesn't reject, unlike load, which passes its error on.
  const orNote = (work: Promise<void>) =>
    work.catch((error) => noteFailure('navigation state persistence failed', error));
  return {
    load: () =>
      inTurn(async () => {
        try {
          return await store.getItem(PERSISTENCE_KEY);
        } catch (error) {
          // While the key is merely unavailable the saved text is kept for a later try. After
          // another error it is removed, and a failure of that removal is swallowed so that the
          // caller gets the first error.
          const mayOpenLater = error instanceof LocalEncryptionKeyUnavailableError;
          if (!mayOpenLater) await store.removeItem(PERSISTENCE_KEY).catch(() => {});
          throw error;
        }
      }),
    save(state: NavigationState | PartialState<NavigationState>) {
      // Made into text before queueing, so the write holds the state as it was at the call.
      const text = JSON.stringify(state);
      return inTurn(() => orNote(store.setItem(PERSISTENCE_KEY, text)));
    },
    clear: () => inTurn(() => orNote(store.removeItem(PERSISTENCE_KEY))),
  };
}

export function shouldPersistNavigationState(user: {
  hasSession: boolean;
  isLocalGuest: boolean;
  isOnboardingComplete: boolean;
}): boolean {
  return (user.hasSession || user.isLocalGuest) && user.isOnboardingComplete;
}

/** Only when it is known for certain that nobody is here. */
export function shouldClearNavigationState(state: {
  isAuthProvisional: boolean;
  isStorageUnavailable: boolean;
}): boolean {
  // A provisional session or unreadable storage may still belong to somebody, so either one
  // prevents clearing.
  return !state.isAuthProvisional && !state.isStorageUnavailable;
}

/**
 * Without an index the last route counts as focused. No state or no routes gives false.
 */
export function isCalculatorInFront(state?: { index?: number; routes: { name: string }[] } | null): boolean {
  return state?.routes[state.index ?? state.routes.length - 1]?.name === 'Calculator';
}

/** Of the drafts that the saved screens work on. */
export function findDraftIds({ routes = [] }: Partial<SavedState>): string[] {
  // Goes down into nested states. Routes without a draft yield undefined, which the next line
  // filters out: d1, undefined, d1, d2 becomes d1, d2.
  const ids = routes.flatMap(({ params, state }) => [params?.draftId, ...(state ? findDraftIds(state) : [])]);
  return [...new Set(ids)].filter((id) => typeof id === 'string');
}

const NO_IDS: ReadonlySet<string> = new Set();

/**
 * With the default empty sets, each screen that needs a draft is dropped.
 */
export function normalizeRestoredNavigationState(
  saved: SavedState | null | undefined,
  draftIds = NO_IDS,
  finalDraftIds = NO_IDS,
): SavedState | null {
  if (!Array.isArray(saved?.routes)) return null;
  // A tab that is no longer in the table discards the whole state, not just that tab.
  const tabs = saved.routes.find((route) => route.name === 'MainTabs')?.state?.routes ?? [];
  if (tabs.some((tab) => !(tab.name in TAB_SCREENS))) return null;

  let state = saved;
  if (state.routes.some((route) => !restorableRoots.has(route.name))) {
    // Routes above the focused one go as well. MainTabs, PhoneSetup, Cases with index 1 becomes
    // MainTabs alone with index 0.
    const routes = upToFocused(state).filter((route) => restorableRoots.has(route.name));
    if (routes.length === 0) return null;
    state = focusedOnLast(state, routes);
  }
  return sanitizeStateRoutes(collapseRepeatedRoots(state), draftIds, {}, finalDraftIds);
}

/** "MainTabs" and "Cases" may be in the stack several times; only the newest of each is kept. */
function collapseRepeatedRoots(state: SavedState): SavedState {
  const visited = upToFocused(state);
  const count = (name: string) => visited.filter((route) => route.name === name).length;
  if (count('MainTabs') < 2 && count('Cases') < 2) return state;
  // Cutting at the newest MainTabs also removes the other screens below it. MainTabs, CaseDetail,
  // MainTabs, Cases, Settings, Cases, focused on the last, becomes MainTabs, Settings, Cases with
  // index 2.
  const fromTabs = count('MainTabs') > 1 ? visited.slice(lastIndexNamed(visited, 'MainTabs')) : visited;
  // Counted within fromTabs, because the filter below compares positions in that list.
  const lastCases = lastIndexNamed(fromTabs, 'Cases');
  return focusedOnLast(
    state,
    fromTabs.filter((route, index) => route.name !== 'Cases' || index === lastCases),
  );
}

export function sanitizeStateRoutes(
  state: SavedState,
  draftIds: ReadonlySet<string>,
  { fallbackRoute }: { fallbackRoute?: string } = {},
  finalDraftIds = NO_IDS,
): SavedState | null {
  const fallback = fallbackRoute ? { index: 0, routes: [{ name: fallbackRoute }] } : null;
  if (!Array.isArray(state.routes) || state.routes.length === 0) return fallback;
  // Remembered as an object, since positions shift when routes are dropped and cleaned routes may
  // be copies.
  const focused = state.routes[focusedIndex(state)];
  const kept = state.routes.flatMap((route) => {
    const clean = isRouteRestorable(route, draftIds, finalDraftIds) && cleanNested(route, draftIds, finalDraftIds);
    return clean ? [{ from: route, route: clean }] : [];
  });
  if (kept.length === 0) return fallback;
  // Focus stays on the same route if it was kept, else goes to the fallback route, else to the
  // first. In the report, ReportHome and WhereWhen with index 1 becomes ReportHome with index 0
  // once the draft is gone.
  const index = [
    kept.findIndex(({ from }) => from === focused),
    kept.findIndex(({ route }) => route.name === fallbackRoute),
    0,
  ].find((position) => position >= 0);
  return { ...state, index, routes: kept.map(({ route }) => route) };
}

function isRouteRestorable(
  { name, params }: SavedRoute,
  draftIds: ReadonlySet<string>,
  finalDraftIds: ReadonlySet<string>,
): boolean {
  const draftId = params?.draftId;
  const isKnownDraft = typeof draftId === 'string' && draftIds.has(draftId);
  // WhatHappened is bound to a draft only if it names one. Looking up by name alone covers the
  // root StatementReview too.
  const isDraftBound = reportScreens[name]?.needsDraft || (name === 'WhatHappened' && typeof draftId === 'string');
  if (isDraftBound && !isKnownDraft) return false;
  const isFinal = typeof draftId === 'string' && finalDraftIds.has(draftId);
  // A final draft closes WhereWhen unless editCompleted is exactly true, while ReferralPicker,
  // without endsWithDraft, stays.
  return !(isFinal && reportScreens[name]?.endsWithDraft && params?.editCompleted !== true);
}

/** Removes the parameters that once opened a nested screen: they would open it again over the restored state. */
function cleanNested(
  route: SavedRoute,
  draftIds: ReadonlySet<string>,
  finalDraftIds: ReadonlySet<string>,
): SavedRoute | null {
  // Without a nested state the parameters stay, as nothing restored can be overridden by them.
  if (!route.state) return route;
  // The Report tab falls back to its home and so survives losing all its steps. Other routes are
  // dropped when their nested state comes back null.
  const fallbackRoute = route.name === 'Report' ? 'ReportHome' : undefined;
  const state = sanitizeStateRoutes(route.state, draftIds, { fallbackRoute }, finalDraftIds);
  if (!state) return null;
  if ((route.name !== 'MainTabs' && route.name !== 'Report') || !route.params) return { ...route, state };
  const { state: _state, screen: _screen, params: _params, initial: _initial, ...params } = route.params;
  return { ...route, params, state };
}

/**
 * A missing, fractional or out-of-range index means the last route: index 5 of two routes gives 1.
 * No routes gives -1, which upToFocused turns into an empty list.
 */
function focusedIndex({ index, routes }: SavedState): number {
  return Number.isInteger(index) && (index as number) in routes ? (index as number) : routes.length - 1;
}

const upToFocused = (state: SavedState) => state.routes.slice(0, focusedIndex(state) + 1);
const focusedOnLast = (state: SavedState, routes: SavedRoute[]) => ({ ...state, index: routes.length - 1, routes });
const lastIndexNamed = (routes: SavedRoute[], name: string) => routes.map((route) => route.name).lastIndexOf(name);
