import { useEffect, useEffectEvent, useRef } from 'react';
import { appState } from '~/phone/appState';
import { registerAppResetHandler } from './appReset';
import { noteFailure } from './diagnostics/noteFailure';
import { registerQuickExitClearer } from './quickExitClearers';

/** The most that is lost when the phone dies in the middle of a sentence. */
export const KEEP_AFTER_MS = 1000;

/**
 * Keeps on the phone what somebody has typed and not saved yet: soon after each letter, and at once when the app is hidden or
 * left, or when the screen goes. `words` are `null` until what was kept before has been read, and empty when there is nothing
 * to keep. Returns how to forget words that were saved, or given up, by somebody who leaves the screen.
 */
export function useKeptWords(words: string | null, keep: (words: string) => Promise<unknown>): () => void {
  /** `undefined` when the last try failed. */
  const kept = useRef<string | null | undefined>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  function write(next: string) {
    keep(next).catch((error) => {
      kept.current = undefined;
      noteFailure('typed words could not be kept', error);
    });
  }

  const keepNow = useEffectEvent(() => {
    clearTimeout(timer.current);
    timer.current = undefined;
    if (words === null || words === kept.current) return;
    kept.current = words;
    write(words);
  });

  useEffect(() => {
    if (words === null || kept.current === null) kept.current = words;
    else if (words === '') keepNow();
    else timer.current ??= setTimeout(() => keepNow(), KEEP_AFTER_MS);
  }, [words]);

  function forget() {
    if (!words) return;
    kept.current = words;
    write('');
  }
  const leaveToReset = useEffectEvent(() => {
    kept.current = words;
  });

  useEffect(() => {
    const ends = [
      registerQuickExitClearer(() => keepNow()),
      appState.onChange((now) => now !== 'active' && keepNow()),
      registerAppResetHandler(() => leaveToReset()),
    ];
    return () => {
      for (const end of ends) end();
      keepNow();
    };
  }, []);

  return forget;
}
