import { useState } from 'react';
import type { RootStage } from './rootStage';

/** Who uses the app, and what that allows. */
export type Here = {
  stage: RootStage;
  /** The account's id, or `LOCAL_GUEST`. */
  identity: string | null;
  /** Whether the screen they are on is restored at the next start. */
  persists: boolean;
  /** True when it is certain who uses the app. Only then is another person's saved screen deleted. */
  mayClear: boolean;
};

export const LOCAL_GUEST = 'local-guest';

/**
 * Each stage and each new account starts with new screens, so that nothing the last person had open is shown to the
 * next. Connecting or naming the account in use keeps the screens. While the calculator is in front, a change of
 * person is not shown yet, because new screens would replace the calculator.
 */
export function useShownPerson(now: Here, isCalculatorInFront: boolean): Here & { containerKey: string } {
  const [here, setHere] = useState({ ...now, person: 0 });
  const isNews = (Object.keys(now) as (keyof Here)[]).some((key) => now[key] !== here[key]);
  if (isNews && !isCalculatorInFront) {
    const isLeft = here.identity !== null && here.identity !== LOCAL_GUEST && here.identity !== now.identity;
    setHere({ ...now, person: here.person + (isLeft ? 1 : 0) });
  }
  return { ...here, containerKey: `nav-${here.stage}-${here.person}` };
}
