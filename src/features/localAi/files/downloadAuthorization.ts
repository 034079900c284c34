// A large download needs the person's agreement to one exact file, on a known network.
import { isPositiveByteSize, isSha256 } from '~/data/manifestRules';
import { TUNED_ARTIFACT_CONTROLS, type TunedArtifactControls } from '~/data/tunedArtifactControls';
import type { NetworkState } from '~/phone/contracts';
import { network } from '~/phone/network';
import type { LocalModelConfig, LocalModelFile } from '../models/localModels';

/**
 * The validator refuses "unknown" before a download starts, while isLineAgreedTo lets it pass
 * during one.
 */
export type ModelDownloadNetworkType = 'wifi' | 'metered' | 'unknown';

export type LargeModelDownloadAuthorization = Readonly<{
  manifestId: string;
  artifactSha256: string;
  /** As it was shown to the person. */
  acknowledgedSizeBytes: number;
  consentedAt: string;
  networkType: ModelDownloadNetworkType;
  /** The separate agreement to use mobile data. */
  meteredNetworkAccepted: boolean;
}>;

/**
 * Lets callers tell a refused agreement from a failed transfer, by class or by name.
 */
export class ModelDownloadAuthorizationError extends Error {
  override name = 'ModelDownloadAuthorizationError';
}

export function classifyModelDownloadNetwork(state: NetworkState): ModelDownloadNetworkType {
  // Reachability counts against the network when it is explicitly false; a missing value passes. A
  // missing isConnected does not.
  if (state.isConnected !== true || state.isInternetReachable === false) return 'unknown';
  const type = (state.type ?? '').toLowerCase();
  // Ethernet is treated as Wi-Fi. Kinds that match neither pattern, such as a VPN, end as unknown
  // because their cost cannot be told.
  if (/wifi|ethernet/.test(type)) return 'wifi';
  return /cellular|wimax/.test(type) ? 'metered' : 'unknown';
}

export async function getModelDownloadNetworkType(read = network.state): Promise<ModelDownloadNetworkType> {
  try {
    // The await has to stay inside the try, or a rejected reading would slip past the catch.
    return classifyModelDownloadNetwork(await read());
  } catch {
    return 'unknown';
  }
}

/**
 * Records what was agreed without judging the network: an agreement for an unknown or metered one
 * is still made, and validation refuses it later.
 */
export function createLargeModelDownloadAuthorization(
  model: { manifestId?: string | null; artifactSha256?: string | null; exactSizeBytes?: number | null },
  networkType: ModelDownloadNetworkType,
  meteredNetworkAccepted: boolean,
  now = new Date(),
): LargeModelDownloadAuthorization {
  const { manifestId, artifactSha256, exactSizeBytes } = model;
  // All three values are needed, since validation compares each of them with the file about to be
  // fetched.
  if (!manifestId || !isSha256(artifactSha256) || !isPositiveByteSize(exactSizeBytes)) {
    throw new Error('The selected local model is missing exact download identity metadata.');
  }
  return {
    manifestId,
    artifactSha256: artifactSha256.toLowerCase(),
    acknowledgedSizeBytes: exactSizeBytes,
    consentedAt: now.toISOString(),
    networkType,
    meteredNetworkAccepted,
  };
}

/** The first reason against the download, or none. */
export function validateLargeModelDownloadAuthorization(
  entry: LocalModelConfig,
  file: LocalModelFile,
  given: LargeModelDownloadAuthorization | null | undefined,
  { download }: Pick<TunedArtifactControls, 'download'> = TUNED_ARTIFACT_CONTROLS,
): string[] {
  // Comes first, so small files and files without a stated size are held back neither by the
  // controls nor by a missing agreement.
  if (!file.sizeBytes || file.sizeBytes < download.largeArtifactThresholdBytes) return [];
  // All four conditions must hold for an entry to pass while downloads are switched off.
  const isForTests =
    entry.qaOnly === true &&
    entry.devOnly &&
    entry.lifecycleStatus === 'artifact-produced' &&
    file.downloadMode === 'app-download';
  if (!download.enabled && !isForTests) {
    return ['Large local-model downloads are disabled by the active artifact controls.'];
  }
  // Binds the agreement to this manifest, digest and size, so a changed artifact needs a new one.
  // Digests are compared without regard to case, and the time of consent must be a readable date.
  const isForThisFile =
    given &&
    entry.manifestId &&
    given.manifestId === entry.manifestId &&
    file.sha256 &&
    given.artifactSha256.toLowerCase() === file.sha256.toLowerCase() &&
    given.acknowledgedSizeBytes === file.sizeBytes &&
    !Number.isNaN(Date.parse(given.consentedAt));
  if (!isForThisFile) return ['Exact artifact identity, byte size, and explicit download consent are required.'];
  if (given.networkType === 'unknown') {
    return ['Network type is unknown; connect to Wi-Fi or explicitly identify a metered network.'];
  }
  // Agreeing to the file does not cover the cost of the line; that takes the second flag.
  if (given.networkType === 'metered' && !given.meteredNetworkAccepted) {
    return ['Metered-network download requires separate explicit consent.'];
  }
  return [];
}

/** False once the phone has moved from Wi-Fi to data that costs, and nobody has accepted that. */
export async function isLineAgreedTo(given: LargeModelDownloadAuthorization | null | undefined): Promise<boolean> {
  // Without an agreement there is no Wi-Fi promise to keep, as with files below the threshold.
  if (!given || given.meteredNetworkAccepted) return true;
  // Reads the network anew and ignores the type stored in the agreement. Unknown passes, so one
  // failed reading does not stop a running download.
  return (await getModelDownloadNetworkType()) !== 'metered';
}

export function assertLargeDownloadAuthorized(
  entry: LocalModelConfig,
  file: LocalModelFile,
  given: LargeModelDownloadAuthorization | null | undefined,
): void {
  // Uses the built-in controls, because no others are passed.
  const [problem] = validateLargeModelDownloadAuthorization(entry, file, given);
  if (problem) throw new ModelDownloadAuthorizationError(problem);
}
