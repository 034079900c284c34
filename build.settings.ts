// What differs between one build and the next, embedded in the app by app.config.ts.
//
// These are the values for development: they point at the stand-in server on this machine, so nothing typed while
// trying the app leaves it. A release keeps its values outside the repository, in a JSON file that KORALUNE_SETTINGS
// names: each setting there replaces the one here. An address that is missing or still a placeholder stops the app.
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';

const server = process.env.KORALUNE_SERVER ?? 'http://localhost:8090';

/** Every setting there is. An empty text switches a setting off. */
export const development = {
  runtime: {
    environment: 'development',
    buildProfile: 'development',
    releaseLike: false,
    releaseEndpointHosts: [] as string[],
    releaseStorageHosts: [] as string[],
    openAIEnabled: false,
  },
  api: { baseUrl: `${server}/api`, timeoutMs: 15_000 },
  websocket: { baseUrl: server.replace(/^http/, 'ws') },
  auth: { baseUrl: `${server}/auth` },
  storage: { baseUrl: `${server}/storage` },
  remoteConfig: { url: `${server}/runtime-config.json`, refreshSeconds: 300 },
  localAssistant: {
    enabled: true,
    preferOnDevice: true,
    modelId: 'litert-community/gemma-4-E2B-it-litert-lm',
    allowRealLiteRtLmRuntime: false,
    qaTunedArtifactManifestId: '',
    artifact: undefined as object | undefined,
  },
  measurement: { moderatedTestMode: false, controlVersion: '' },
  azureOpenAI: { transcriptionEnabled: false, endpoint: '', deployment: '', apiVersion: '' },
  /** The product's own pages: terms and privacy policy lie under it. */
  website: { baseUrl: server },
  support: { email: 'support@localhost' },
  /** Empty until the partner gives the number: a made-up one would ring at a stranger's. */
  partner: { phone: '' },
};

export type BuildSettings = typeof development;

export const buildSettings: BuildSettings = withSettingsFrom(process.env.KORALUNE_SETTINGS);

/** A relative path starts at the project, from wherever the build asks. */
function withSettingsFrom(path: string | undefined): BuildSettings {
  if (!path) return development;
  const file = resolve(import.meta.dirname, path);
  const given = readSettings(file);
  const groups = new Set([...Object.keys(development), ...Object.keys(given)]);
  const both: [string, object][] = [...groups].map((group) => [
    group,
    { ...development[group as keyof BuildSettings], ...given[group] },
  ]);
  return Object.fromEntries(both) as BuildSettings;
}

function readSettings(file: string): Record<string, object> {
  let text: string;
  try {
    text = readFileSync(file, 'utf8');
  } catch {
    throw new Error(`KORALUNE_SETTINGS names a file that can't be read: ${file}`);
  }
  let settings: unknown;
  try {
    // Editors on Windows put an invisible mark in front.
    settings = JSON.parse(text.replace(/^\uFEFF/, ''));
  } catch (error) {
    throw new Error(`The settings in ${file} are no JSON: ${error instanceof Error ? error.message : error}`);
  }
  if (!isRecord(settings)) throw new Error(`The settings in ${file} have to stand in { }`);
  for (const [group, values] of Object.entries(settings)) {
    if (!isRecord(values)) throw new Error(`The settings of "${group}" in ${file} have to stand in { }`);
  }
  return settings as Record<string, object>;
}

function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Whether this build carries the runtime of the on-device model: its native library, its code, and what they need. */
export const linksLocalModel =
  buildSettings.localAssistant.enabled && buildSettings.localAssistant.allowRealLiteRtLmRuntime === true;

/** Whether this build may measure a moderated test. Nearly none does, and the others carry no code for it. */
export const allowsModeratedTests = buildSettings.measurement.moderatedTestMode === true;

/** Whether this build may take notes for the pilot of the on-device model, which only testers do. */
export const allowsModelPilot = buildSettings.runtime.environment === 'staging';
