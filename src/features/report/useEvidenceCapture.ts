/*
 * Connects the evidence sources and the shared recorder to one report screen. Picking a file,
 * starting a recording and keeping one all run inside `select`, which hands over the draft id and
 * a check that the screen still waits for the result. That check is asked again after each wait,
 * before a message is shown. The recorder lives outside the hook, so its state is subscribed to
 * here and outlasts the screen.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { EVIDENCE_CAPTURE_COPY as COPY } from '../../i18n/reportCopy';
import { audioRecorder } from '../../phone/audioRecorder';
import type { Picked } from '../../phone/contracts';
import { useToast } from '../../ui';
import { addPersistentEvidence } from '../drafts/evidenceFiles';
import { evidenceRecorder, toldByState } from './evidenceRecorder';
import { EVIDENCE_SOURCES, type EvidenceSource, toPickedEvidence } from './evidenceSources';
import { removeCacheCopy } from './removeCacheCopy';
import type { EvidenceSelection, SelectEvidence } from './useEvidenceSelection';

/** Brings files and recordings into the report, and says how it went to whoever is still there to read it. */
export function useEvidenceCapture(select: SelectEvidence) {
  const toast = useToast();
  const recorder = useSyncExternalStore(evidenceRecorder.subscribe, evidenceRecorder.current);
  const isRecording = recorder.startedAt !== null;

  useEffect(() => {
    // What an earlier visit could not save may fit by now.
    evidenceRecorder.retry().catch(toldByState);
    // Whatever took the screen away, such as a quick exit: the recording goes into the report.
    return () => void evidenceRecorder.save().catch(toldByState);
  }, []);

  async function addFrom(source: EvidenceSource, { draftId, isCurrent }: EvidenceSelection) {
    const { findRefusal, open, added, failed } = EVIDENCE_SOURCES[source];
    // Declared outside the `try` so that `finally` can see it; it stays empty if the work ends
    // before anything was picked.
    let picked: Picked[] = [];
    try {
      const refusal = await findRefusal();
      // Nothing may open over the calculator.
      if (!isCurrent()) return;
      if (refusal) {
        toast.show({ ...refusal, variant: 'error' });
        return;
      }
      // A missing result becomes an empty list: nothing is added and no message appears.
      picked = (await open()) ?? [];
      for (const file of picked) {
        const media = toPickedEvidence(source, file, Date.now());
        // A falsy result is turned into an error to stop the loop. If the second of three files
        // fails, the first stays added and the third is not tried.
        if (!(await addPersistentEvidence({ draftId, media, isCurrent }))) throw new Error('The report is gone');
      }
      if (picked.length > 0 && isCurrent()) toast.show({ title: added, variant: 'success' });
    } catch {
      if (isCurrent()) toast.show({ title: failed, variant: 'error' });
    } finally {
      // Runs after success and failure alike, for every picked file, including those the loop did
      // not reach.
      await Promise.all(picked.map(({ uri }) => removeCacheCopy(uri)));
    }
  }

  const capture = async (source: EvidenceSource) => {
    // Asks the recorder itself and not `isRecording`, which is only as new as the last render.
    if (evidenceRecorder.current().startedAt === null) await select((selection) => addFrom(source, selection));
  };

  const startRecording = () =>
    select(async ({ draftId, isCurrent }) => {
      try {
        const { granted } = await audioRecorder.requestPermission();
        // The permission question may stay open for long; if the screen was left meanwhile, no
        // recording starts.
        if (!isCurrent()) return;
        if (granted) await evidenceRecorder.start(draftId);
        else toast.show({ title: COPY.microphoneTitle, message: COPY.microphoneMessage, variant: 'error' });
      } catch {
        if (isCurrent()) toast.show({ title: COPY.recordingFailed, variant: 'error' });
      }
    });

  // `isCurrent` decides only about the message here: a save that has begun is not stopped by
  // leaving.
  const keep = (save: () => Promise<void>) =>
    select(async ({ isCurrent }) => {
      try {
        await save();
        if (isCurrent()) toast.show({ title: COPY.recordingSaved, variant: 'success' });
      } catch {
        if (isCurrent()) toast.show({ title: COPY.recordingNotSaved, variant: 'error' });
      }
    });

  return {
    recorder,
    isRecording,
    capture,
    startRecording,
    saveRecording: () => keep(evidenceRecorder.save),
    retryRecording: () => keep(evidenceRecorder.retry),
  };
}
