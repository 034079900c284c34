// A random number that decides when this install gets a gradual release. It is drawn once, and only if there is such a
// release.

import { TUNED_ARTIFACT_ROLLOUT_BUCKET_KEY } from '~/core/storage/storageKeys';
import { TUNED_ARTIFACT_CONTROLS, type TunedArtifactControls } from '~/data/tunedArtifactControls';
import { crypto } from '~/phone/crypto';
import { keyValueStore } from '~/phone/keyValueStore';

let bucket: number | null = null;

/** `null` until it was loaded, or without a rollout. */
export function getRolloutBucket(): number | null {
  return bucket;
}

export async function hydrateTunedArtifactRolloutBucket({
  activation,
  download,
}: TunedArtifactControls = TUNED_ARTIFACT_CONTROLS): Promise<number | null> {
  if (!activation.enabled || !download.enabled || activation.rolloutPercent <= 0) {
    bucket = null;
    return null;
  }
  const stored = await keyValueStore.get(TUNED_ARTIFACT_ROLLOUT_BUCKET_KEY);
  if (stored !== null && /^(\d|[1-9]\d)$/.test(stored)) {
    bucket = Number(stored);
    return bucket;
  }
  const drawn = (crypto.randomBytes(1)[0] ?? 0) % 100;
  await keyValueStore.set(TUNED_ARTIFACT_ROLLOUT_BUCKET_KEY, String(drawn));
  bucket = drawn;
  return drawn;
}
