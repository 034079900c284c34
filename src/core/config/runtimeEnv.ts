// Checks the settings of a build. A release is checked with the same rules before it is built, outside the app.
import { z } from 'zod';
import { isPlaceholder, PLACEHOLDER_MESSAGE, parseUrl, URL_MESSAGE } from './settingText.ts';

/**
 * Trimming comes before the length check, so a text of blanks fails. A placeholder is an error
 * here, while `setting` turns it into undefined.
 */
const requiredName = z
  .string()
  .trim()
  .min(1)
  .refine((text) => !isPlaceholder(text), PLACEHOLDER_MESSAGE);
const requiredUrl = z.url().refine((text) => !isPlaceholder(text), PLACEHOLDER_MESSAGE);
/**
 * Zero, negative numbers and fractions are refused.
 */
const positiveInteger = z.int().positive();

/** Blank or still a placeholder: the setting is off. */
const setting = z
  .string()
  .trim()
  .transform((text) => (text === '' || isPlaceholder(text) ? undefined : text));
/**
 * A missing, blank or placeholder value all end as undefined, so code that uses the setting has
 * one case to test.
 */
const optionalSetting = setting.optional();
/**
 * The check sees the text after `setting` has changed it: `your-endpoint` is already undefined and
 * passes, while `nowhere` is still a text and fails.
 */
const optionalUrl = setting.refine((text) => text === undefined || parseUrl(text) !== null, URL_MESSAGE).optional();

/**
 * The server's document is checked against this list too, so a new name is accepted there as well
 * as in a build.
 */
export const environmentSchema = z.enum(['local', 'development', 'staging', 'production', 'test']);
export type Environment = z.infer<typeof environmentSchema>;

export const RELEASE_ENVIRONMENTS: readonly Environment[] = ['staging', 'production'];

/**
 * Fields with a default may be left out; the other booleans must be given. Unknown keys are
 * dropped, and `readonly` freezes the outer object but not the groups inside it.
 */
export const runtimeEnvSchema = z
  .object({
    environment: environmentSchema,
    buildProfile: optionalSetting,
    releaseLike: z.boolean().default(false),
    releaseEndpointHosts: z.array(requiredName).default([]),
    releaseStorageHosts: z.array(requiredName).default([]),
    openAIEnabled: z.boolean(),
    apiBaseUrl: requiredUrl,
    apiTimeoutMs: positiveInteger,
    wsBaseUrl: requiredUrl,
    authBaseUrl: requiredUrl,
    storageBaseUrl: requiredUrl,
    runtimeConfigUrl: optionalUrl,
    configRefreshSeconds: positiveInteger,
    localAssistant: z.object({
      enabled: z.boolean(),
      preferOnDevice: z.boolean(),
      modelId: requiredName,
      allowRealLiteRtLmRuntime: z.boolean().default(false),
      qaTunedArtifactManifestId: optionalSetting,
      artifact: z
        .object({
          fileName: requiredName,
          downloadUrl: requiredUrl,
          sha256: z
            .string()
            .trim()
            .regex(/^[0-9a-f]{64}$/i, 'must be a 64-character SHA-256 hex digest')
            .toLowerCase(),
          sizeBytes: positiveInteger,
          contextWindow: positiveInteger.optional(),
          gpuLayers: z.int().nonnegative().optional(),
          vramRequiredMb: positiveInteger.optional(),
        })
        .optional(),
    }),
    measurement: z.object({
      moderatedTestMode: z.boolean().default(false),
      controlVersion: optionalSetting,
    }),
    azureOpenAI: z.object({
      transcriptionEnabled: z.boolean(),
      endpoint: optionalUrl,
      deployment: optionalSetting,
      apiVersion: optionalSetting,
    }),
  })
  .readonly();

/**
 * The type after parsing: `releaseLike` is a plain boolean here, though the settings may omit it.
 */
export type RuntimeEnv = z.infer<typeof runtimeEnvSchema>;

/** Throws with everything that is wrong, so that a build is mended in one go. */
export function parseRuntimeEnv(buildSettings: Record<string, unknown>): RuntimeEnv {
  // Spreading undefined gives an empty object, so a missing group doesn't throw here but shows up
  // as missing fields in the schema's issues.
  const group = (name: string): Record<string, unknown> => ({ ...(buildSettings[name] as object | undefined) });
  const runtime = group('runtime');
  // Moves grouped settings to the flat names of the schema. A new setting outside the last three
  // groups needs a line here, or it never reaches the check.
  const result = runtimeEnvSchema.safeParse({
    environment: runtime.environment,
    buildProfile: runtime.buildProfile,
    releaseLike: runtime.releaseLike,
    releaseEndpointHosts: runtime.releaseEndpointHosts,
    releaseStorageHosts: runtime.releaseStorageHosts,
    openAIEnabled: runtime.openAIEnabled,
    apiBaseUrl: group('api').baseUrl,
    apiTimeoutMs: group('api').timeoutMs,
    wsBaseUrl: group('websocket').baseUrl,
    authBaseUrl: group('auth').baseUrl,
    storageBaseUrl: group('storage').baseUrl,
    runtimeConfigUrl: group('remoteConfig').url,
    configRefreshSeconds: group('remoteConfig').refreshSeconds,
    localAssistant: group('localAssistant'),
    measurement: group('measurement'),
    azureOpenAI: group('azureOpenAI'),
  });
  if (result.success) return result.data;
  // The path `['releaseEndpointHosts', 0]` becomes `releaseEndpointHosts.0`; an issue with an
  // empty path is listed as `env`.
  const issues = result.error.issues.map(({ path, message }) => `${path.join('.') || 'env'}: ${message}`);
  throw new Error(`Invalid KoraLune runtime environment: ${issues.join('; ')}`);
}

/**
 * Groups the checked values again for the app; the assistant, measurement and transcription
 * settings are not carried over. One sign is enough for `releaseLike`: `development` with the
 * profile `preview` counts as a release and gets its endpoint rules.
 */
export function toAppConfig(from: RuntimeEnv) {
  const { environment, buildProfile } = from;
  return {
    environment,
    buildProfile,
    api: { baseUrl: from.apiBaseUrl, timeoutMs: from.apiTimeoutMs },
    websocket: { baseUrl: from.wsBaseUrl },
    auth: { baseUrl: from.authBaseUrl },
    storage: { baseUrl: from.storageBaseUrl },
    remoteConfig: { url: from.runtimeConfigUrl, refreshSeconds: from.configRefreshSeconds },
    releaseEndpointPolicy: {
      releaseLike:
        from.releaseLike ||
        RELEASE_ENVIRONMENTS.includes(environment) ||
        buildProfile === 'preview' ||
        buildProfile === 'production',
      endpointHosts: from.releaseEndpointHosts,
      storageHosts: from.releaseStorageHosts,
    },
  } as const;
}

export type AppConfig = ReturnType<typeof toAppConfig>;
