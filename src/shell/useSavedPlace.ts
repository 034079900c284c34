// Where the app opens: at the link that started it, else where the person left off, else at the stage's first screen.
// A calculator that was in front stays in front, whatever opened the app.
import type { NavigationState, PartialState } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import { holdForDecoy, isDecoyHeld } from '~/core/decoyHold';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { devPrivacyInfo } from '~/core/diagnostics/privacyDiagnostics';
import { withStartupFallback } from '~/core/startupTiming';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { READ_AGAIN_MS } from '~/core/storage/readAgain';
import { isFinalReportDraftState } from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { QUICK_EXIT_RESET_STATE } from '~/navigation/resetToCalculator';
import { links } from '~/phone/links';
import { mayCalculatorStay, resumeHold } from './calculatorMark';
import { type AppLinking, resolveLink } from './linking';
import {
  createNavigationStatePersister,
  findDraftIds,
  isCalculatorInFront,
  normalizeRestoredNavigationState,
  type SavedState,
} from './navigationState';
import type { useShownPerson } from './useShownPerson';

/**
 * The link, the saved place and the drafts are waited for one after the other, so these budgets
 * add up: at worst 450 + 450 + 650 = 1550 ms, plus READ_AGAIN_MS. The drafts are looked up side by
 * side and together cost one budget at most.
 */
const INITIAL_LINK_BUDGET_MS = 450;
/** A keystore that was busy for a moment costs nobody their place. */
const SAVED_STATE_BUDGET_MS = 450 + READ_AGAIN_MS;
const DRAFT_VALIDATION_BUDGET_MS = 650;

type Place = PartialState<NavigationState>;

/**
 * One for the whole module: what the hook saves or clears is what the next search loads.
 */
const persister = createNavigationStatePersister(encryptedKeyValueStore);

const noteBudget = (message: string) => () => devPrivacyInfo(message, { reason: 'startup-budget-expired' });

/**
 * Goes from the strongest claim to the weakest and stops at the first that holds. Undefined means
 * no particular place, and the stage's first screen opens.
 */
async function findPlace(linking: AppLinking, persists: boolean): Promise<Place | undefined> {
  // Has to be settled before isDecoyHeld is asked. Asked too early, it could say no, and a report
  // would open where the calculator had been in front.
  await (await resumeHold()).isSure;
  if (isDecoyHeld()) return QUICK_EXIT_RESET_STATE;

  const link = await withStartupFallback(
    links.initial(),
    INITIAL_LINK_BUDGET_MS,
    null,
    noteBudget('initial link restore released after budget'),
  );
  if (link) {
    const place = resolveLink(link, linking);
    if (!isCalculatorInFront(place)) return place;
    // A link to the calculator never becomes a place itself. It may only set the hold, and the
    // saved place is not read either, so nothing private opens instead.
    if (await mayCalculatorStay()) holdForDecoy();
    return undefined;
  }
  // Where places aren't kept for this person, not even one that is still stored is read.
  const text = persists
    ? await withStartupFallback(
        persister.load(),
        SAVED_STATE_BUDGET_MS,
        null,
        noteBudget('navigation state restore released after budget'),
      )
    : null;
  // Text that can't be parsed throws. The hook catches that and opens without a place.
  const saved: SavedState | null = text && JSON.parse(text);
  if (!saved) return undefined;

  // Its screen tells by itself if a report that wasn't looked up in time is gone.
  const named = findDraftIds(saved);
  // A lookup that runs out of time counts as 'there', so a slow phone doesn't cost anybody their
  // report's screen.
  const looked = await Promise.all(
    named.map((id) =>
      withStartupFallback(
        lookUpDraft(id),
        DRAFT_VALIDATION_BUDGET_MS,
        'there' as const,
        noteBudget('navigation draft validation released after budget'),
      ),
    ),
  );
  // Promise.all keeps the order, so an index means the same draft in both lists. With drafts a, b
  // and c found 'there', 'gone' and 'final', ids holds a and c, and finalIds only c.
  const ids = new Set(named.filter((_, index) => looked[index] !== 'gone'));
  const finalIds = new Set(named.filter((_, index) => looked[index] === 'final'));
  return (normalizeRestoredNavigationState(withoutCalculator(saved), ids, finalIds) ?? undefined) as Place | undefined;
}

/** A report that can't be read now is there. */
async function lookUpDraft(id: string): Promise<'there' | 'final' | 'gone'> {
  try {
    const draft = await draftStorage.getDraft(id);
    if (!draft) return 'gone';
    return isFinalReportDraftState(draft) ? 'final' : 'there';
  } catch {
    return 'there';
  }
}

/**
 * Only a hold may bring the calculator back, never a saved place. Home and Calculator become Home
 * alone with index 0, since the old index could point past the end. If the calculator was the only
 * route, nothing is left and the result is null.
 */
function withoutCalculator(saved: SavedState): SavedState | null {
  const routes = saved.routes.filter((route) => route.name !== 'Calculator');
  if (routes.length === saved.routes.length) return saved;
  return routes.length > 0 ? { ...saved, index: routes.length - 1, routes } : null;
}

export function useSavedPlace(
  linking: AppLinking,
  { containerKey, person, identity, persists, mayClear }: ReturnType<typeof useShownPerson>,
) {
  // Carries the key it was found for, so that an answer for one person's screens can't be taken
  // for the next one's.
  const [found, setFound] = useState<{ for: string; place?: Place } | null>(null);
  const lastPerson = useRef(person);

  // Clears the saved place when the person changes, or when it is certain who is here and they
  // have no identity or keep no place. While that is uncertain and the person is the same, it
  // stays. On the first run the ref equals the person, so a start alone doesn't count as a change.
  // This effect stands before the search, so the clearing begins before the next load.
  useEffect(() => {
    const hasLeft = lastPerson.current !== person;
    lastPerson.current = person;
    if (!hasLeft && !(mayClear && !(identity && persists))) return;
    void persister.clear();
  }, [person, identity, persists, mayClear]);

  useEffect(() => {
    let isCurrent = true;
    const open = (place?: Place) => isCurrent && setFound({ for: containerKey, place });
    // A failed search still opens, without a place. Otherwise isReady would stay false and the app
    // would never get past its start.
    findPlace(linking, persists).then(open, (error) => {
      noteFailure('navigation state restore failed', error);
      open();
    });
    return () => {
      // A search that ends after the person or the linking has changed is ignored, so it can't
      // overwrite the newer one.
      isCurrent = false;
    };
  }, [linking, containerKey, persists]);

  // False from the very render in which the key changes, before any effect has run. Whoever calls
  // this must wait for it, because initialState still holds the former place until the new search
  // ends.
  return {
    isReady: found?.for === containerKey,
    initialState: found?.place,
    save(state: NavigationState) {
      if (persists) void persister.save(state);
    },
  };
}
