// What this build does not offer, because it does not work yet. A control that is not visible is simply not there.
export const FEATURE_VISIBILITY = {
  caseListExport: false,
  caseRecordExport: false,
  caseRedaction: false,
  caseRemoteDeletion: false,
  evidenceFaceBlur: false,
  evidenceMetadataRemoval: false,
  evidenceEncryptionSwitch: false,
} as const satisfies Record<string, boolean>;

export type FeatureKey = keyof typeof FEATURE_VISIBILITY | 'evidenceTranscription';

export function isFeatureVisible(
  feature: FeatureKey,
  { transcriptionEngineReady = false }: { transcriptionEngineReady?: boolean } = {},
): boolean {
  if (feature === 'evidenceTranscription') return transcriptionEngineReady;
  return Object.hasOwn(FEATURE_VISIBILITY, feature) && FEATURE_VISIBILITY[feature];
}
