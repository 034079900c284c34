// What differs between one build and the next, embedded in the app by app.config.ts.
//
// These are the values for development: they point at the stand-in server on this machine, so nothing typed while
// trying the app leaves it. A release keeps its values outside the repository, in a JSON file that KORALUNE_SETTINGS
// names: each group there replaces the one here. An address that is missing or still a placeholder stops the app.
import { readFileSync } from 'node:fs';

const server = process.env.KORALUNE_SERVER ?? 'http://localhost:8090';

const development = {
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
  },
  measurement: { moderatedTestMode: false },
  azureOpenAI: { transcriptionEnabled: false },
  /** The product's own pages: terms and privacy policy lie under it. */
  website: { baseUrl: server },
  support: { email: 'support@localhost' },
  /** Empty until the partner gives the number: a made-up one would ring at a stranger's. */
  partner: { phone: '' },
};

export type BuildSettings = typeof development;

const file = process.env.KORALUNE_SETTINGS;

export const buildSettings: BuildSettings = {
  ...development,
  ...(file ? (JSON.parse(readFileSync(file, 'utf8')) as Partial<BuildSettings>) : undefined),
};

/** Whether this build carries the runtime of the on-device model: its native library, its code, and what they need. */
export const linksLocalModel =
  buildSettings.localAssistant.enabled && buildSettings.localAssistant.allowRealLiteRtLmRuntime === true;

/** Whether this build may measure a moderated test. Nearly none does, and the others carry no code for it. */
export const allowsModeratedTests = buildSettings.measurement.moderatedTestMode === true;

/** Whether this build may take notes for the pilot of the on-device model, which only testers do. */
export const allowsModelPilot = buildSettings.runtime.environment === 'staging';
