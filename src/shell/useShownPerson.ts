import { useState } from 'react';
import type { RootStage } from './rootStage';

/** Who uses the app, and what that allows. */
export type Here = {
  stage: RootStage;
  /** Changes with the person, not with their account. */
  person: number;
  /** The account's id, or `LOCAL_GUEST`. */
  identity: string | null;
  /** Whether the screen they are on is restored at the next start. */
  persists: boolean;
  /** True when it is certain who uses the app. Only then is another person's saved screen deleted. */
  mayClear: boolean;
};

export const LOCAL_GUEST = 'local-guest';

/**
 * Each stage and each new person starts with new screens, so that nothing the last one had open is shown to the next.
 * Whoever connects, or signs in from inside the app, keeps theirs. While the calculator is in front, a change of
 * person is not shown yet, because new screens would replace the calculator.
 */
export function useShownPerson(now: Here, isCalculatorInFront: boolean): Here & { containerKey: string } {
  const [here, setHere] = useState(now);
  const isNews = (Object.keys(now) as (keyof Here)[]).some((key) => now[key] !== here[key]);
  if (isNews && !isCalculatorInFront) setHere(now);
  return { ...here, containerKey: `nav-${here.stage}-${here.person}` };
}
