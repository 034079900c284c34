import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { addPersistentEvidence } from '~/features/drafts/files/evidenceFiles';
import { recorder } from '~/features/drafts/files/recorder';
import { isInTheOpen } from '~/features/drafts/files/recordingFiles';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { EVIDENCE_CAPTURE_COPY as COPY } from '~/i18n/reportCopy';
import { audioRecorder } from '~/phone/audioRecorder';
import type { Picked } from '~/phone/contracts';
import { useToast } from '~/ui';
import type { ToastController } from '~/ui/states/toastStack';
import { EVIDENCE_SOURCES, type EvidenceSource, toPickedEvidence } from './evidenceSources';
import { removeCacheCopy } from './removeCacheCopy';
import type { EvidenceSelection, SelectEvidence } from './useEvidenceSelection';

/** Adds files and recordings to the report, and shows the result if the person is still on the screen. */
export function useEvidenceCapture(select: SelectEvidence) {
  const toast = useToast();
  const recording = useSyncExternalStore(recorder.subscribe, () => recorder.current(isInTheOpen));
  /** A recording could not be saved, for example on a full phone, and can be tried again. */
  const [hasUnsaved, setUnsaved] = useState(false);

  /** Stops the recording and adds it to its report. */
  async function save(isMeant = isInTheOpen) {
    const ended = await recorder.stop(isMeant);
    if (!ended) return;
    const kept = await recorder.keep(ended).catch((error) => {
      setUnsaved(true);
      throw error;
    });
    if (typeof kept === 'string') throw new Error(`The recording is ${kept}`);
  }

  async function retry(openDraftId?: string) {
    const left = await recorder.keepLeft(openDraftId);
    setUnsaved(left.some(isInTheOpen));
    if (left.some(isInTheOpen)) throw new Error('A recording could not be saved');
  }

  const saveBehind = useEffectEvent(() => void save().catch(waitsForAnotherTry));
  const takeUp = useEffectEvent(() => void retry().catch(waitsForAnotherTry));
  useEffect(() => {
    // Recordings that could not be saved earlier may fit now.
    takeUp();
    // However the screen was closed, for example by quick exit, the recording is added to the report.
    return () => saveBehind();
  }, []);

  const capture = async (source: EvidenceSource) => {
    if (!recorder.current(isInTheOpen)) await select((selection) => addFrom(source, selection, toast));
  };

  const startRecording = () =>
    select(async ({ draftId, isCurrent }) => {
      try {
        const { granted } = await audioRecorder.requestPermission();
        if (!isCurrent()) return;
        if (granted) {
          await recorder.start({ draftId, onEnded: (isMeant) => void save(isMeant).catch(waitsForAnotherTry) });
        } else toast.show({ title: COPY.microphoneTitle, message: COPY.microphoneMessage, variant: 'error' });
      } catch {
        if (isCurrent()) toast.show({ title: COPY.recordingFailed, variant: 'error' });
      }
    });

  const tell = (work: (draftId: string) => Promise<void>) =>
    select(async ({ draftId, isCurrent }) => {
      try {
        await work(draftId);
        if (isCurrent()) toast.show({ title: COPY.recordingSaved, variant: 'success' });
      } catch (error) {
        const message = isPhoneFull(error) ? DRAFT_COPY.phoneFull : undefined;
        if (isCurrent()) toast.show({ title: COPY.recordingNotSaved, message, variant: 'error' });
      }
    });

  return {
    recording,
    hasUnsaved,
    capture,
    startRecording,
    saveRecording: () => tell(() => save()),
    retryRecording: () => tell(retry),
  };
}

async function addFrom(source: EvidenceSource, { draftId, isCurrent }: EvidenceSelection, toast: ToastController) {
  const { findRefusal, open, added, failed } = EVIDENCE_SOURCES[source];
  let picked: Picked[] = [];
  try {
    const refusal = await findRefusal();
    // Nothing may open over the calculator.
    if (!isCurrent()) return;
    if (refusal) {
      toast.show({ ...refusal, variant: 'error' });
      return;
    }
    picked = (await open()) ?? [];
    for (const file of picked) {
      const media = toPickedEvidence(source, file, Date.now());
      if (!(await addPersistentEvidence({ draftId, media, isCurrent }))) throw new Error('The report is gone');
    }
    if (picked.length > 0 && isCurrent()) toast.show({ title: added, variant: 'success' });
  } catch (error) {
    const message = isPhoneFull(error) ? DRAFT_COPY.phoneFull : undefined;
    if (isCurrent()) toast.show({ title: failed, message, variant: 'error' });
  } finally {
    await Promise.all(picked.map(({ uri }) => removeCacheCopy(uri)));
  }
}

/** Nobody waits for this: the next visit takes care of what is left. */
function waitsForAnotherTry() {}
