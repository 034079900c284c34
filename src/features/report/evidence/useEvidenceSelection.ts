import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { registerAppResetHandler } from '~/core/appReset';
import { draftStorage } from '~/features/drafts/store/draftStorage';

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

  const release = useCallback(() => {
    running.current = null;
    setBusy(false);
  }, []);

  useFocusEffect(
    useCallback(() => {
      isHere.current = true;
      return () => {
        isHere.current = false;
        release();
      };
    }, [release]),
  );
  useEffect(() => registerAppResetHandler(release), [release]);
  useEffect(
    () =>
      draftStorage.subscribe((event) => {
        if (event.type !== 'save' && (event.type !== 'delete' || event.draftId === draftId)) release();
      }),
    [draftId, release],
  );

  const select: SelectEvidence = async (work) => {
    if (!isHere.current || running.current) return;
    if (!draftId) return tellOpening();
    const selection: EvidenceSelection = { draftId, isCurrent: () => running.current === selection };
    running.current = selection;
    setBusy(true);
    await work(selection).finally(() => selection.isCurrent() && release());
  };
  return [isBusy, select];
}
