import { phone } from 'tests/phone';
import { putFile } from 'tests/phone/files';
import { transfers } from '~/phone/transfers';
import * as assistant from './assistant/activeModel';
import * as remote from './remoteTranscription';
import {
  isTranscriptionEngineReady,
  resolveTranscriptionEngine,
  transcribeAudio,
  transcriptionNeedsUploadConsent,
} from './transcription';

const uri = `${phone.documents}Audio/a.WAV`;

beforeEach(() => putFile(uri, new Uint8Array(3)));
afterEach(() => jest.restoreAllMocks());

test('this build turns no recording into text, and offers none of it', async () => {
  expect([isTranscriptionEngineReady(), transcriptionNeedsUploadConsent()]).toEqual([false, false]);
  await expect(transcribeAudio({ uri: 'file:///gone' })).rejects.toThrow('Audio file not found at provided URI.');
  await expect(transcribeAudio({ uri: uri.replace('file://', ''), allowRemoteUpload: true })).rejects.toMatchObject({
    name: 'TranscriptionError',
    message: 'No transcription engine configured. Configure the on-device assistant or a backend transcription proxy.',
  });
});

test('the phone is asked before any service', () => {
  const all = { localEnabled: true, localCanTranscribe: true, localPreferredOrReady: true, remoteConfigured: true };
  expect(resolveTranscriptionEngine(all)).toBe('on-device');
  expect(resolveTranscriptionEngine({ ...all, localPreferredOrReady: false })).toBe('remote');
  expect(resolveTranscriptionEngine({ ...all, localCanTranscribe: false, remoteConfigured: false })).toBe('none');
});

test('a recording leaves the phone only with an agreement', async () => {
  jest.spyOn(remote, 'isAzureConfigured').mockReturnValue(true);
  const upload = jest.spyOn(transfers, 'upload').mockResolvedValue({ status: 200, body: '{"text":" Hello "}' });
  await expect(transcribeAudio({ uri })).rejects.toThrow('Audio was not sent');
  expect(upload).not.toHaveBeenCalled();
  expect(await transcribeAudio({ uri, allowRemoteUpload: true })).toBe('Hello');
  expect(upload.mock.calls[0]?.[1]).toEqual({ uri, name: 'a.WAV', mimeType: 'audio/wav' });
});

test.each([
  [500, '', 'Transcription failed with status 500'],
  [200, '', 'Received invalid response from transcription service.'],
  [200, '"text"', 'Received invalid response from transcription service.'],
  [200, '[]', 'No transcript returned from the transcription service.'],
  [200, '{"text":"  "}', 'No transcript returned from the transcription service.'],
])('an answer %s %s is no transcript', async (status, body, message) => {
  jest.spyOn(transfers, 'upload').mockResolvedValue({ status, body });
  await expect(remote.transcribeRemotely(uri)).rejects.toThrow(message);
});

test('a model on the phone that fails lets the service try, if it may', async () => {
  const descriptor = assistant.getLocalAssistantDescriptor();
  const capabilities = { ...descriptor.capabilities, audioTranscription: true };
  jest.spyOn(assistant, 'getLocalAssistantDescriptor').mockReturnValue({ ...descriptor, capabilities });
  await expect(transcribeAudio({ uri })).rejects.toThrow('is not ready for KoraLune mobile release yet');
  jest.spyOn(remote, 'isAzureConfigured').mockReturnValue(true);
  jest.spyOn(transfers, 'upload').mockResolvedValue({ status: 200, body: '{"text":"Hello"}' });
  expect(await transcribeAudio({ uri, allowRemoteUpload: true })).toBe('Hello');
});
