import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { PhotoWaits, takePhoto } from '~/features/drafts/files/camera';
import { type Capture, isInTheOpen, isPhoto } from '~/features/drafts/files/capturedFiles';
import { captures } from '~/features/drafts/files/captures';
import { addChosenFiles, takeCutOff } from '~/features/drafts/files/evidenceFiles';
import { recorder } from '~/features/drafts/files/recorder';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { EVIDENCE_CAPTURE_COPY as COPY } from '~/i18n/reportCopy';
import { audioRecorder } from '~/phone/audioRecorder';
import type { Picked } from '~/phone/contracts';
import { useToast } from '~/ui';
import type { ToastController } from '~/ui/states/toastStack';
import {
  chooseFrom,
  EVIDENCE_SOURCES,
  type EvidenceSource,
  findCameraRefusal,
  toPickedEvidence,
} from './evidenceSources';
import type { EvidenceSelection, SelectEvidence } from './useEvidenceSelection';

/** Adds files and recordings to the report, and shows the result if the person is still on the screen. */
export function useEvidenceCapture(select: SelectEvidence, draftId: string | null) {
  const toast = useToast();
  const recording = useSyncExternalStore(recorder.subscribe, () => recorder.current(isInTheOpen));
  /** Photos and recordings that could not be saved, for example on a full phone. They can be tried again. */
  const [unsaved, setUnsaved] = useState<readonly Capture[]>([]);

  /** Stops the recording and adds it to its report. */
  async function save(isMeant = isInTheOpen) {
    const ended = await recorder.stop(isMeant);
    if (!ended) return;
    const kept = await recorder.keep(ended).catch((error) => {
      setUnsaved([ended]);
      throw error;
    });
    if (typeof kept === 'string') throw new Error(`The recording is ${kept}`);
  }

  async function retry(openDraftId?: string) {
    const left = (await captures.keepLeft(openDraftId)).filter(isInTheOpen);
    setUnsaved(left);
    if (left.length > 0) throw new Error('A recording or photo could not be saved');
  }

  const saveBehind = useEffectEvent(() => void save().catch(waitsForAnotherTry));
  const takeUp = useEffectEvent(() => void retry().catch(waitsForAnotherTry));
  useEffect(() => {
    // What could not be saved earlier may fit now, and a photo may wait that Android closed the app for.
    takeUp();
    // However the screen was closed, for example by quick exit, the recording is added to the report.
    return () => saveBehind();
  }, []);

  useEffect(() => {
    let isCurrent = true;
    if (draftId) {
      takeCutOff(draftId).then((cutOff) => {
        if (!cutOff || !isCurrent) return;
        const message = COPY.cutOff(cutOff.added, cutOff.chosen);
        toast.show({ title: COPY.partlyAddedTitle, message, variant: 'error' });
      }, waitsForAnotherTry);
    }
    return () => {
      isCurrent = false;
    };
  }, [draftId, toast]);

  async function addPhoto({ draftId, isCurrent }: EvidenceSelection) {
    const refusal = await findCameraRefusal();
    // Nothing may open over the calculator.
    if (!isCurrent()) return;
    if (refusal) return toast.show({ ...refusal, variant: 'error' });
    const isTaken = await takePhoto(draftId).catch((error) => {
      if (error instanceof PhotoWaits) setUnsaved([error.photo]);
      throw error;
    });
    if (isTaken && isCurrent()) toast.show({ title: EVIDENCE_SOURCES.camera.added, variant: 'success' });
  }

  async function capture(source: EvidenceSource) {
    if (recorder.current(isInTheOpen)) return;
    await select(async (selection) => {
      try {
        await (source === 'camera' ? addPhoto(selection) : addFiles(source, selection, toast));
      } catch (error) {
        const message = isPhoneFull(error) ? DRAFT_COPY.phoneFull : undefined;
        if (selection.isCurrent()) toast.show({ title: EVIDENCE_SOURCES[source].failed, message, variant: 'error' });
      }
    });
  }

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

  const tell = (work: (draftId: string) => Promise<void>, saved: string, notSaved: string) =>
    select(async ({ draftId, isCurrent }) => {
      try {
        await work(draftId);
        if (isCurrent()) toast.show({ title: saved, variant: 'success' });
      } catch (error) {
        const message = isPhoneFull(error) ? DRAFT_COPY.phoneFull : undefined;
        if (isCurrent()) toast.show({ title: notSaved, message, variant: 'error' });
      }
    });

  const isPhotoUnsaved = unsaved.some(isPhoto);
  const unsavedTitle = isPhotoUnsaved ? COPY.photoFailed : COPY.recordingNotSaved;
  return {
    recording,
    /** What the person reads beside the button for another try; `null` when nothing waits. */
    unsavedTitle: unsaved.length > 0 ? unsavedTitle : null,
    capture,
    startRecording,
    saveRecording: () => tell(() => save(), COPY.recordingSaved, COPY.recordingNotSaved),
    saveAgain: () => tell(retry, isPhotoUnsaved ? COPY.photoAdded : COPY.recordingSaved, unsavedTitle),
  };
}

async function addFiles(source: EvidenceSource, { draftId, isCurrent }: EvidenceSelection, toast: ToastController) {
  const chosen = await chooseFrom(source);
  if (!chosen || chosen.length === 0) return;
  const describe = (picked: Picked) => toPickedEvidence(source, picked, Date.now());
  const { added, failure } = await addChosenFiles(draftId, chosen, describe);
  if (added === 0) throw failure;
  if (!isCurrent()) return;
  if (added === chosen.length) toast.show({ title: EVIDENCE_SOURCES[source].added, variant: 'success' });
  else {
    const parts = [COPY.partlyAdded(added, chosen.length), isPhoneFull(failure) && DRAFT_COPY.phoneFull];
    toast.show({ title: COPY.partlyAddedTitle, message: parts.filter(Boolean).join(' '), variant: 'error' });
  }
}

/** Nobody waits for this: the next visit takes care of what is left. */
function waitsForAnotherTry() {}
