import { useEffect, useRef } from 'react';
import { useEditableDrafts } from '~/features/drafts/open/useEditableDrafts';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';

/** The draft that was last worked on; it follows every change while it is looked at. */
export function useLatestDraft(onUnavailable: () => void) {
  const { drafts, outOfReach, hasFinished } = useEditableDrafts({ onFailed: onUnavailable });
  const latest = drafts?.[0] ?? null;

  // A draft that could be read only now makes its card higher, and what is below moves.
  const wasOutOfReach = useRef(false);
  useEffect(() => {
    if (wasOutOfReach.current && !outOfReach) shieldForAMoment();
    wasOutOfReach.current = outOfReach !== null;
  }, [outOfReach]);

  return {
    latest,
    count: drafts?.length ?? 0,
    isKnown: drafts !== null,
    isOutOfReach: outOfReach !== null,
    hasFinished,
  };
}
