// Texts copied from the chat: the app remembers what it put on the clipboard, to take away that and nothing else.
import { registerAppResetHandler } from '../../../core/appReset';
import { registerQuickExitClearer } from '../../../core/quickExitClearers';
import { appState } from '../../../phone/appState';
import { clipboard } from '../../../phone/clipboard';

export type ClipboardClearing = 'nothing-tracked' | 'skipped-read' | 'not-ours' | 'cleared' | 'failed';
export type ClipboardOwnership = ReturnType<typeof createClipboardOwnership>;

/**
 * The Boolean check keeps an empty tracked text from matching an empty clipboard, so only a real
 * copy of ours is ever cleared.
 */
export function shouldClearClipboard(tracked: string | null, current: string): boolean {
  return Boolean(tracked) && tracked === current;
}

/** Android tells everybody who looks on that an app read what another one copied. */
export function canReadClipboard({
  mayPrompt,
  backgroundedSinceCopy,
}: {
  mayPrompt: boolean;
  backgroundedSinceCopy: boolean;
}): boolean {
  // A copy made while the app stayed in front can be read back without a prompt. Once the app has
  // been in the background, another app may have copied something, so only callers that accept the
  // notice may read.
  return mayPrompt || !backgroundedSinceCopy;
}

export function createClipboardOwnership(read: () => Promise<string>, write: (text: string) => Promise<void>) {
  let tracked: string | null = null;
  let backgroundedSinceCopy = false;

  function track(text: string | null) {
    tracked = text;
    backgroundedSinceCopy = false;
  }

  return {
    async copy(text: string) {
      // Written first, so a rejected write leaves the earlier tracked text and its background flag
      // as they were.
      await write(text);
      track(text);
    },
    noteBackgrounded() {
      // Without a tracked copy there is nothing to protect, and track() resets the flag for the
      // next one.
      if (tracked !== null) backgroundedSinceCopy = true;
    },
    hasTrackedCopy: () => tracked !== null,
    /** Never rejects. */
    async clearIfOwned({ mayPrompt }: { mayPrompt: boolean }): Promise<ClipboardClearing> {
      if (tracked === null) return 'nothing-tracked';
      if (!canReadClipboard({ mayPrompt, backgroundedSinceCopy })) return 'skipped-read';
      try {
        const isOurs = shouldClearClipboard(tracked, await read());
        if (isOurs) await write('');
        // Forgotten even when the text was not ours, since our copy is gone by then. If reading or
        // writing throws, this is not reached and a later call can try again.
        track(null);
        return isOurs ? 'cleared' : 'not-ours';
      } catch {
        return 'failed';
      }
    },
  };
}

const ownership = createClipboardOwnership(clipboard.read, clipboard.write);
let isWatching = false;

/** Rejects when the text could not be copied. */
export async function copyChatText(text: string): Promise<void> {
  // The handlers are registered once, at the first copy, and before the write.
  if (!isWatching) {
    isWatching = true;
    registerAppResetHandler(async (reason) => {
      if (reason === 'privacy-delete') await ownership.clearIfOwned({ mayPrompt: true });
    });
    registerQuickExitClearer(() => void ownership.clearIfOwned({ mayPrompt: false }));
    appState.onChange((status) => {
      if (status !== 'active') ownership.noteBackgrounded();
    });
  }
  await ownership.copy(text);
}
