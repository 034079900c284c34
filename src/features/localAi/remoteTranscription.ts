// A service that turns recordings into text. No build has one so far: the app holds no key for it.
import { env } from '~/core/config/env';
import { transfers } from '~/phone/transfers';

/** Its message is for the person. */
export class TranscriptionError extends Error {
  override name = 'TranscriptionError';
}

export const azureOpenAIConfig = {
  endpoint: env.azureOpenAI.endpoint ?? '',
  deployment: env.azureOpenAI.deployment ?? '',
  apiVersion: env.azureOpenAI.apiVersion ?? '',
  apiKey: '',
};

/** Whatever the build's settings say. */
export function isAzureConfigured(): boolean {
  return false;
}

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  wav: 'audio/wav',
  m4a: 'audio/mp4',
  mp3: 'audio/mpeg',
  aac: 'audio/aac',
  ogg: 'audio/ogg',
};

/** Sends the recording away: only ever after the person agreed to that. */
export async function transcribeRemotely(uri: string, givenName?: string): Promise<string> {
  const { endpoint, deployment, apiVersion, apiKey } = azureOpenAIConfig;
  const name = givenName ?? uri.replace(/^.*\//, '');
  const query = `api-version=${encodeURIComponent(apiVersion)}`;
  const { status, body } = await transfers.upload(
    {
      url: `${endpoint.replace(/\/$/, '')}/openai/deployments/${deployment}/audio/transcriptions?${query}`,
      method: 'POST',
      fields: { model: deployment },
      headers: { Authorization: `Bearer ${apiKey}`, 'api-key': apiKey, Accept: 'application/json' },
    },
    {
      uri,
      name,
      mimeType: CONTENT_TYPES[name.toLowerCase().replace(/^.*\./, '')] ?? 'application/octet-stream',
    },
  );
  if (status < 200 || status > 299) throw new TranscriptionError(`Transcription failed with status ${status}`);
  const answer = parseJson(body);
  if (typeof answer !== 'object' || answer === null) {
    throw new TranscriptionError('Received invalid response from transcription service.');
  }
  const transcript = 'text' in answer && typeof answer.text === 'string' ? answer.text.trim() : '';
  if (!transcript) throw new TranscriptionError('No transcript returned from the transcription service.');
  return transcript;
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
