// The document with which the maker's server changes the configuration of a running app. Whatever else it holds is
// dropped; a field that breaks its rule refuses the whole document.
import { z } from 'zod';
import { OWNED_BACKEND_MESSAGE, pointsToRefusedBackend } from './endpointPolicy';
import { environmentSchema } from './runtimeEnv';
import { isPlaceholder, PLACEHOLDER_MESSAGE, parseUrl, URL_MESSAGE } from './settingText';

const someText = z.string().min(1);
const version = z.string().min(1).max(120).nullable();
const sha256 = z.string().regex(/^[0-9a-f]{64}$/);

const endpoint = z
  .string()
  .trim()
  .min(1)
  .refine((text) => !isPlaceholder(text), PLACEHOLDER_MESSAGE)
  .refine((text) => parseUrl(text) !== null, URL_MESSAGE)
  .refine((text) => {
    const url = parseUrl(text);
    return url === null || !pointsToRefusedBackend(url);
  }, OWNED_BACKEND_MESSAGE);

/** The remote switch of the tuned on-device model. */
const localAiRuntimeControlSchema = z.object({
  enabled: z.boolean(),
  reasonCode: someText,
  controlId: someText.nullable(),
  activeManifestId: someText.nullable(),
  activeManifestSha256: sha256.nullable(),
  rolloutPercent: z.int().min(0).max(100),
  minimumAppVersion: z
    .string()
    .regex(/^\d+\.\d+\.\d+$/)
    .nullable(),
  remoteDisableSupported: z.literal(true),
  revokedManifestIds: z.array(someText),
  revokedArtifactSha256: z.array(sha256),
  rollbackTargetManifestId: someText,
  expiresAt: z.iso.datetime().nullable(),
});

/** For some servers null says the same as leaving the field out. */
const withoutNulls = (record: unknown) =>
  isRecord(record) ? Object.fromEntries(Object.entries(record).filter(([, value]) => value !== null)) : record;
const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const documentSchema = z.object({
  environment: environmentSchema.optional(),
  apiBaseUrl: endpoint.optional(),
  wsBaseUrl: endpoint.optional(),
  authBaseUrl: endpoint.optional(),
  storageBaseUrl: endpoint.optional(),
  features: z.preprocess(withoutNulls, z.record(z.string(), z.boolean())).optional(),
  partnerConsentVersions: z.record(z.string(), version).optional(),
  /** Entries are checked one by one when the document is applied, so that a bad one is skipped alone. */
  partnerProviders: z.unknown().optional(),
  onlineAssistantConsentVersion: version.optional(),
  localAi: localAiRuntimeControlSchema.optional(),
  refreshedAt: z.string().optional(),
});

export const runtimeConfigDocumentSchema = z.preprocess(withoutNulls, documentSchema);

export type LocalAiRuntimeControl = z.infer<typeof localAiRuntimeControlSchema>;
export type RuntimeConfigDocument = z.infer<typeof documentSchema>;
