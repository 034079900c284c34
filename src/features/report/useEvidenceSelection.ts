import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { registerAppResetHandler } from '../../core/appReset';
import { draftStorage } from '../drafts/draftStorage';

/** One pick, recording or removal while it runs. */
export type EvidenceSelection = {
  draftId: string;
  /** False once the screen was left or its draft is gone: then nothing may be shown or added any more. */
  isCurrent: () => boolean;
};

/** Does nothing while another selection runs, or once the screen was left; before the draft is open it says so. */
export type SelectEvidence = (work: (selection: EvidenceSelection) => Promise<void>) => Promise<void>;

/** Lets one selection at a time work on the evidence of a draft. */
export function useEvidenceSelection(
  draftId: string | null,
  tellOpening: () => void,
): [isBusy: boolean, select: SelectEvidence] {
  const isHere = useRef(false);
  const running = useRef<EvidenceSelection | null>(null);
  const [isBusy, setBusy] = useState(false);

  const hold = (selection: EvidenceSelection | null) => {
    running.current = selection;
    setBusy(selection !== null);
  };
  const release = useEffectEvent(() => hold(null));

  useFocusEffect(
    useCallback(() => {
      isHere.current = true;
      return () => {
        isHere.current = false;
        release();
      };
    }, []),
  );
  useEffect(() => registerAppResetHandler(release), []);
  useEffect(
    () =>
      draftStorage.subscribe((event) => {
        if (event.type !== 'save' && (event.type !== 'delete' || event.draftId === draftId)) release();
      }),
    [draftId],
  );

  const select: SelectEvidence = async (work) => {
    if (!isHere.current || running.current) return;
    if (!draftId) return tellOpening();
    const selection: EvidenceSelection = { draftId, isCurrent: () => running.current === selection };
    hold(selection);
    try {
      await work(selection);
    } finally {
      if (selection.isCurrent()) hold(null);
    }
  };
  return [isBusy, select];
}
