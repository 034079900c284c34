// How long the download of the model still takes.
import type { LocalAssistantStatus } from '~/features/localAi/assistant/assistantStatus';

export type DownloadEstimate = {
  /**
   * The last report, to which the next one is compared. The rate is missing until two reports with
   * growing bytes have come.
   */
  sample: { receivedBytes: number; recordedAt: number; rateBytesPerSecond?: number } | null;
  secondsLeft: number | null;
};

export const NO_ESTIMATE: DownloadEstimate = { sample: null, secondsLeft: null };
/**
 * Keeps the division below finite when two reports carry the same time.
 */
const SHORTEST_SECONDS = 0.1;
/**
 * An old rate of 100 and a new one of 200 give 65 + 70 = 135.
 */
const WEIGHT_OF_OLD_RATE = 0.65;

/** The rate is smoothed, so that the time doesn't jump with every hiccup of the line. */
export function updateDownloadEstimate(
  { sample, secondsLeft }: DownloadEstimate,
  { state, receivedBytes = 0, totalBytes = 0 }: LocalAssistantStatus,
  now: number,
): DownloadEstimate {
  // Leaving the download, or not knowing the total, also drops the smoothed rate, so a resumed
  // download starts measuring afresh.
  if (state !== 'downloading' || receivedBytes <= 0 || totalBytes <= receivedBytes) return NO_ESTIMATE;
  const oldRate = sample?.rateBytesPerSecond;
  // Without a first sample or without new bytes there is nothing to measure, so the old rate and
  // time stay.
  if (!sample || receivedBytes <= sample.receivedBytes) {
    return { sample: { receivedBytes, recordedAt: now, rateBytesPerSecond: oldRate }, secondsLeft };
  }
  // The times are in milliseconds, the rate is per second.
  const seconds = Math.max(SHORTEST_SECONDS, (now - sample.recordedAt) / 1000);
  const newRate = (receivedBytes - sample.receivedBytes) / seconds;
  const rate = oldRate === undefined ? newRate : oldRate * WEIGHT_OF_OLD_RATE + newRate * (1 - WEIGHT_OF_OLD_RATE);
  return {
    sample: { receivedBytes, recordedAt: now, rateBytesPerSecond: rate },
    secondsLeft: rate > 0 ? Math.ceil((totalBytes - receivedBytes) / rate) : null,
  };
}
