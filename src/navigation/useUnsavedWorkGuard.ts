import { useEffect, useEffectEvent, useRef } from 'react';
import { type GuardedNavigation, type RemoveEvent, shouldAskOnLeave, type UnsavedWorkState } from './leaveGuard';
import { wantsToLeave } from './wantsToLeave';

/** Asks before going back loses what was typed or a recording. `discard` runs before a leave that was confirmed. */
export function useUnsavedWorkGuard(
  navigation: GuardedNavigation,
  work: UnsavedWorkState,
  discard?: () => unknown,
): { allowNextLeave: () => void } {
  const isAllowed = useRef(false);
  const isAsking = useRef(false);

  const runDiscard = useEffectEvent(async () => {
    if (!discard) return;
    try {
      await discard();
    } catch {
      // The person has decided to leave, so a failed clean-up doesn't stop them.
    }
  });

  const onRemove = useEffectEvent(async (event: RemoveEvent) => {
    const { action } = event.data;
    const wasAllowed = isAllowed.current;
    isAllowed.current = false;
    if (!shouldAskOnLeave(work, action, wasAllowed)) return;
    event.preventDefault();
    if (isAsking.current) return;
    isAsking.current = true;
    if (await wantsToLeave(work)) {
      await runDiscard();
      isAllowed.current = true;
      // A new action, because a repeated one would skip all listeners, including the one that finds the previous step.
      const { type, payload, source, target } = action;
      navigation.dispatch({ type, payload, source, target });
      isAllowed.current = false;
    }
    isAsking.current = false;
  });

  useEffect(() => navigation.addListener('beforeRemove', (event) => void onRemove(event)), [navigation]);

  return {
    allowNextLeave() {
      isAllowed.current = true;
    },
  };
}
