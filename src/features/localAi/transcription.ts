// Recordings turned into text. Nothing in this build can: no model on the phone that listens, and no service.

export class TranscriptionError extends Error {
  override name = 'TranscriptionError';
}

export type TranscriptionRequest = { uri: string; fileName: string; allowRemoteUpload: boolean };

export const isTranscriptionEngineReady = (): boolean => false;

/** Whether the sound would leave the phone, which the person has to be asked about first. */
export const transcriptionNeedsUploadConsent = (): boolean => false;

export async function transcribeAudio(_request: TranscriptionRequest): Promise<string> {
  throw new TranscriptionError(
    'No transcription engine configured. Configure the on-device assistant or a backend transcription proxy.',
  );
}
