import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffectEvent, useState } from 'react';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { lookUntilRead } from '~/core/storage/readAgain';
import type { ReportDraft } from '../record/draftRecord';
import { getEditableReportDrafts, isUntouchedReferral } from '../record/wizardSteps';
import { draftStorage } from '../store/draftStorage';
import { joinSaves } from '../store/joinSaves';

type EditableDrafts = {
  /** Newest first; `null` until they are known. */
  drafts: ReportDraft[] | null;
  /** "failed": none could be read. "some": others are on this phone too. Either way they are looked for again. */
  outOfReach: 'failed' | 'some' | null;
  /** There are reports that were saved or sent: they are found in Cases. */
  hasFinished: boolean;
};

async function read(): Promise<EditableDrafts> {
  const all = await draftStorage.getAllDrafts();
  const drafts = getEditableReportDrafts(all);
  return {
    drafts,
    outOfReach: draftStorage.areDraftsOutOfReach() ? 'some' : null,
    hasFinished: all.some((draft) => !drafts.includes(draft) && !isUntouchedReferral(draft)),
  };
}

async function readWhole(): Promise<EditableDrafts> {
  const found = await read();
  if (found.outOfReach) throw new Error('Some drafts are out of reach.');
  return found;
}

/** The drafts that can go on. They are kept current while the screen is looked at. */
export function useEditableDrafts({ onRead, onFailed }: { onRead?: () => void; onFailed: () => void }): EditableDrafts {
  'use no memo';
  const [state, setState] = useState<EditableDrafts>({ drafts: null, outOfReach: null, hasFinished: false });
  const tellRead = useEffectEvent(() => onRead?.());
  const tellFailed = useEffectEvent(() => onFailed());

  useFocusEffect(
    useCallback(() => {
      let isFocused = true;
      let stopLooking = () => {};
      function apply(next: EditableDrafts) {
        if (!isFocused) return;
        stopLooking();
        setState(next);
        if (next.outOfReach) stopLooking = lookUntilRead(readWhole, apply);
      }

      async function load() {
        try {
          apply(await read());
        } catch (failure) {
          warnOfFailure('drafts could not be read', failure);
          if (!isFocused) return;
          setState(({ drafts, hasFinished }) => ({ drafts: drafts ?? [], outOfReach: 'failed', hasFinished }));
          stopLooking = lookUntilRead(readWhole, apply);
          tellFailed();
          return;
        }
        if (isFocused) tellRead();
      }

      void load();
      // If a change can't be read, the list stays as it is until the next change or visit.
      const follow = joinSaves(() => read().then(apply, () => {}));
      const stopFollowing = draftStorage.subscribe(() => void follow());
      return () => {
        isFocused = false;
        stopLooking();
        stopFollowing();
      };
    }, []),
  );
  return state;
}
