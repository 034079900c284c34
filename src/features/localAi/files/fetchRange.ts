// One piece of a file from the model host, or a failure that says which rule the answer broke.
import { plainFetch } from '~/core/server/plainFetch';
import type { LocalModelFile } from '../models/localModels';

/** Without data for this long, the connection counts as lost. */
const LONGEST_SILENCE_MS = 60_000;

/**
 * Both ends are inclusive and count from zero. A total is absent when the host sent "*".
 */
export type ContentRange = { start: number; end: number; total?: number };

export function parseContentRange(header: string | null | undefined): ContentRange | null {
  const match = /^bytes\s+(\d+)-(\d+)\/(\d+|\*)$/i.exec(header?.trim() ?? '');
  if (!match) return null;
  // The NaN defaults satisfy the type checker and would fail the integer checks below.
  const [start = NaN, end = NaN] = match.slice(1, 3).map(Number);
  const total = match[3] === '*' ? undefined : Number(match[3]);
  // The end is an index, so it must stay below the total: 0-9/10 is accepted, 0-10/10 is not.
  const isSound =
    Number.isSafeInteger(start) &&
    Number.isSafeInteger(end) &&
    start <= end &&
    (total === undefined || (Number.isSafeInteger(total) && total > end));
  return isSound ? { start, end, total } : null;
}

/** Gives the bytes from `first` on: perhaps fewer than asked for, never others. */
export async function fetchRange(
  { fileName, downloadUrl, sizeBytes }: LocalModelFile,
  first: number,
  last: number,
  signal: AbortSignal,
): Promise<Uint8Array> {
  // The silence timer starts before the request, so waiting for the headers counts too.
  const line = listenToLine(signal);
  try {
    // Asks for the bytes uncompressed, so that offsets and lengths refer to the file itself.
    const headers = { Range: `bytes=${first}-${last}`, 'Accept-Encoding': 'identity' };
    const response = await plainFetch(downloadUrl, { headers, signal: line.signal });
    // A status of 200 would carry the whole file from byte zero, which cannot be added at an
    // offset. Hanging up stops the body that nobody will read.
    if (response.status !== 206) {
      line.hangUp();
      throw new Error(`Server does not support resumable range download for ${fileName} (status ${response.status})`);
    }
    const range = parseContentRange(response.headers.get('content-range'));
    // The answer must begin exactly at the requested byte and may end early. A total of "*" is
    // refused as well, because it does not confirm the expected size.
    if (range?.start !== first || range.end > last || range.total !== sizeBytes) {
      line.hangUp();
      throw new Error(`Invalid range response for ${fileName}`);
    }
    // Sized by the announced range, not the requested one: 0-9 gives 10 bytes.
    const piece = new Uint8Array(range.end - first + 1);
    let received = 0;
    const reader = response.body?.getReader();
    for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
      line.heard();
      // Counted before copying, because set throws when a part runs past the end of the array.
      received += part.value.length;
      if (received > piece.length) {
        // It may never end.
        line.hangUp();
        // The count stays above the announced length, so the check after the loop rejects the
        // piece.
        break;
      }
      // The count already includes this part, so its offset is the count minus its own length.
      piece.set(part.value, received - part.value.length);
    }
    if (received === 0) throw new Error(`Empty range response for ${fileName}`);
    if (received !== piece.length) throw new Error(`Incomplete range response for ${fileName}`);
    return piece;
  } catch (error) {
    // Both a cancel and a silence abort the same signal; the flag tells them apart, and a cancel
    // passes on unchanged.
    throw line.wentSilent() ? new Error(`The connection went silent while fetching ${fileName}`) : error;
  } finally {
    // Runs on success and failure alike, or the timer and the caller's listener would outlive the
    // request.
    line.stop();
  }
}

/** Stops when the caller cancels or when no data arrives for too long. */
function listenToLine(caller: AbortSignal) {
  const controller = new AbortController();
  const hangUp = () => controller.abort();
  let isSilent = false;
  const wait = () =>
    setTimeout(() => {
      // Set before hanging up, so the flag is true by the time the aborted read fails.
      isSilent = true;
      hangUp();
    }, LONGEST_SILENCE_MS);
  let timer = wait();
  // A signal that was aborted earlier fires no further event, so it has to be checked by hand.
  if (caller.aborted) hangUp();
  caller.addEventListener('abort', hangUp);
  return {
    signal: controller.signal,
    hangUp,
    wentSilent: () => isSilent,
    heard() {
      clearTimeout(timer);
      timer = wait();
    },
    stop() {
      clearTimeout(timer);
      caller.removeEventListener('abort', hangUp);
    },
  };
}
