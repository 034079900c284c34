// A phone's stores fail now and then for a moment, most of all while the app starts. Whoever takes that for "nothing
// there" shows somebody an empty app, or signs them out.
import { wait } from '../startupTiming';

const PAUSES_MS = [100, 400];
/** What a read that failed at first takes longer. */
export const READ_AGAIN_MS = 500;
const LOOK_AGAIN_MS = 2000;

/** Beside a value and "nothing there". */
const CANNOT_BE_READ = Symbol('cannot be read now');

/** Tries a failed read twice more. Rejects as the last try did. */
export async function readAgain<T>(read: () => Promise<T>): Promise<T> {
  for (const pause of PAUSES_MS) {
    try {
      return await read();
    } catch {
      await wait(pause);
    }
  }
  return read();
}

/** For while somebody waits for it: goes on looking every two seconds. Returns how to end that. */
export function lookUntilRead<T>(read: () => Promise<T>, onRead: (value: T) => void): () => void {
  let isWanted = true;
  const look = async () => {
    while (isWanted) {
      await wait(LOOK_AGAIN_MS);
      const value = isWanted ? await read().catch(() => CANNOT_BE_READ) : CANNOT_BE_READ;
      if (isWanted && value !== CANNOT_BE_READ) {
        isWanted = false;
        onRead(value as T);
      }
    }
  };
  void look();
  return () => {
    isWanted = false;
  };
}
