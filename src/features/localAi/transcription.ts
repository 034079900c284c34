// Recordings turned into text: on the phone where a model can listen, and elsewhere only with the person's agreement.
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { files } from '~/phone/files';
import { getLocalAssistantDescriptor } from './assistant/activeModel';
import { getLocalAssistantStatus } from './assistant/assistantStatus';
import { transcribeWithLocalAssistant } from './assistant/replies';
import { localAssistantConfig } from './localAssistantConfig';
import { isAzureConfigured, TranscriptionError, transcribeRemotely } from './remoteTranscription';

export { TranscriptionError } from './remoteTranscription';

export type TranscriptionEngineInputs = {
  localEnabled: boolean;
  localCanTranscribe: boolean;
  localPreferredOrReady: boolean;
  remoteConfigured: boolean;
};
export type TranscriptionEngine = 'on-device' | 'remote' | 'none';
export type TranscriptionRequest = { uri: string; fileName?: string; allowRemoteUpload?: boolean };

export function resolveTranscriptionEngine(inputs: TranscriptionEngineInputs): TranscriptionEngine {
  const { localEnabled, localCanTranscribe, localPreferredOrReady, remoteConfigured } = inputs;
  if (localEnabled && localCanTranscribe && localPreferredOrReady) return 'on-device';
  return remoteConfigured ? 'remote' : 'none';
}

export function transcriptionMayUpload({ remoteConfigured }: TranscriptionEngineInputs): boolean {
  return remoteConfigured;
}

export const getTranscriptionEngine = (): TranscriptionEngine => resolveTranscriptionEngine(currentInputs());
export const isTranscriptionEngineReady = (): boolean => getTranscriptionEngine() !== 'none';

/** Whether the sound would leave the phone, which the person has to be asked about first. */
export const transcriptionNeedsUploadConsent = (): boolean => transcriptionMayUpload(currentInputs());

export async function transcribeAudio({ uri, fileName, allowRemoteUpload }: TranscriptionRequest): Promise<string> {
  const address = uri.startsWith('file://') ? uri : `file://${uri}`;
  if (!(await files.info(address)).exists) throw new TranscriptionError('Audio file not found at provided URI.');
  const inputs = currentInputs();
  const mayUpload = inputs.remoteConfigured && allowRemoteUpload === true;
  if (resolveTranscriptionEngine(inputs) === 'on-device') {
    try {
      return await transcribeWithLocalAssistant(address);
    } catch (error) {
      warnOfFailure('local assistant transcription failed; trying configured fallback', error);
      if (!mayUpload) throw error instanceof Error ? error : new Error(String(error));
    }
  }
  if (!inputs.remoteConfigured) {
    throw new TranscriptionError(
      'No transcription engine configured. Configure the on-device assistant or a backend transcription proxy.',
    );
  }
  if (!mayUpload) {
    throw new TranscriptionError('Audio was not sent: sending it for transcription needs your agreement first.');
  }
  return transcribeRemotely(address, fileName);
}

function currentInputs(): TranscriptionEngineInputs {
  const { enabled, preferOnDevice } = localAssistantConfig;
  return {
    localEnabled: enabled,
    localCanTranscribe: enabled && canModelListen(),
    localPreferredOrReady: enabled && (preferOnDevice || getLocalAssistantStatus().state === 'ready'),
    remoteConfigured: isAzureConfigured(),
  };
}

function canModelListen(): boolean {
  try {
    return getLocalAssistantDescriptor().capabilities.audioTranscription;
  } catch {
    return false;
  }
}
