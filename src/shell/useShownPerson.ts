import { useState } from 'react';
import type { RootStage } from './rootStage';

/** Who uses the app, and what that allows. */
export type Here = {
  stage: RootStage;
  /** The account's id, or `LOCAL_GUEST`. */
  identity: string | null;
  /** Their place in the app is kept for the next start. */
  persists: boolean;
  /** It is certain who is here, so that a place kept for somebody else can go. */
  mayClear: boolean;
};

export const LOCAL_GUEST = 'local-guest';

/**
 * Gives new screens to each stage and to each new account: nothing the last person had open may show to the next. Somebody
 * who only connects or names the account they already use stays where they are. While the calculator is in front, whoever
 * comes or goes waits behind it: new screens would bring the app back.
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
