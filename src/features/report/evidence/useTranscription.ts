/*
 * Turns a recording into text, asking first where an upload needs consent, and hands the text to
 * `saveTranscript`. `transcribe` takes an item from loading to success or error in a map by item
 * id. `getState` reads that map first and falls back on the item's own transcript.
 */
import { useState } from 'react';
import { isFeatureVisible } from '~/core/config/featureVisibility';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import type { EvidenceMediaFile } from '~/features/drafts/record/draftRecord';
import {
  isTranscriptionEngineReady,
  transcribeAudio,
  transcriptionNeedsUploadConsent,
} from '~/features/localAi/transcription';
import { EVIDENCE_DETAILS_COPY, TRANSCRIPTION_UPLOAD_CONFIRM } from '~/i18n/reportCopy';
import { useToast } from '~/ui';
import type { TranscriptionState } from './evidenceVault';

const COPY = EVIDENCE_DETAILS_COPY.transcript;

export function shouldShowTranscribe(options: { transcriptionEngineReady: boolean }): boolean {
  return isFeatureVisible('evidenceTranscription', options);
}

/** Turns recordings into text, and remembers for as long as the screen lives how that went. */
export function useTranscription(saveTranscript: (id: string, transcript: string) => Promise<unknown>) {
  const toast = useToast();
  const [states, setStates] = useState<Record<string, TranscriptionState>>({});
  // Built on the latest map, so that two items transcribed at the same time don't wipe out each
  // other's state.
  const setState = (id: string, state: TranscriptionState) => setStates((before) => ({ ...before, [id]: state }));
  // A state set here wins over the transcript: after a failed new try, an item that already has
  // text shows the error.
  const getState = ({ id, transcript }: EvidenceMediaFile): TranscriptionState =>
    states[id] ?? { status: transcript ? 'success' : 'idle' };

  async function transcribe(item: EvidenceMediaFile) {
    if (!isTranscriptionEngineReady()) return;
    // Once past the next line, true also means that the person agreed to the upload.
    const allowRemoteUpload = transcriptionNeedsUploadConsent();
    if (allowRemoteUpload && !(await mayLeaveThePhone())) return;
    // Set only after the question, so that a "no" leaves the earlier state as it was.
    setState(item.id, { status: 'loading' });
    try {
      const transcript = await transcribeAudio({ uri: item.uri, fileName: item.fileName, allowRemoteUpload });
      // Awaited inside the `try`, so that a text whose saving rejects ends as an error and not as
      // a success.
      await saveTranscript(item.id, transcript);
      setState(item.id, { status: 'success' });
      toast.show({ title: COPY.completeToast, variant: 'success' });
    } catch (failure) {
      const error = failure instanceof Error ? failure.message : COPY.failedMessage;
      setState(item.id, { status: 'error', error });
      toast.show({ title: COPY.failedToast, message: error, variant: 'error' });
    }
  }

  return {
    isOffered: shouldShowTranscribe({ transcriptionEngineReady: isTranscriptionEngineReady() }),
    getState,
    transcribe,
    /** A text written by hand replaces the messages about the automatic one. */
    noteEdit: (id: string, transcript: string) => setState(id, { status: transcript ? 'success' : 'idle' }),
  };
}

/** Only a real "yes" counts, not a question that could not be shown. */
async function mayLeaveThePhone(): Promise<boolean> {
  const { title, message, cancelLabel, confirmLabel } = TRANSCRIPTION_UPLOAD_CONFIRM;
  const { outcome, actionId } = await confirmCenter.show({
    title,
    message,
    actions: [
      { id: 'cancel', label: cancelLabel, role: 'cancel' },
      { id: 'send', label: confirmLabel, role: 'primary' },
    ],
  });
  return outcome === 'chosen' && actionId === 'send';
}
