// Everything that people copy goes through here: the app remembers what it put on the clipboard, and takes away that and
// nothing else before the calculator comes, and when its person leaves.
import { appState } from '~/phone/appState';
import { clipboard } from '~/phone/clipboard';
import { registerAppResetHandler } from './appReset';
import { isDecoyHeld, whenCalculatorIsLeft } from './decoyHold';
import { registerQuickExitClearer } from './quickExitClearers';
import { wait } from './startupTiming';

export type ClipboardClearing = 'nothing-tracked' | 'skipped-read' | 'not-ours' | 'cleared' | 'failed';
export type ClipboardOwnership = ReturnType<typeof createClipboardOwnership>;

export function shouldClearClipboard(tracked: string | null, current: string): boolean {
  return Boolean(tracked) && tracked === current;
}

/** Android shows a message when an app reads text that another app has copied. */
export function canReadClipboard({
  mayPrompt,
  backgroundedSinceCopy,
}: {
  mayPrompt: boolean;
  backgroundedSinceCopy: boolean;
}): boolean {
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
      await write(text);
      track(text);
    },
    noteBackgrounded() {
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
        track(null);
        return isOurs ? 'cleared' : 'not-ours';
      } catch {
        return 'failed';
      }
    },
  };
}

let copied = '';
/** While the calculator is in front, nothing is read: Android would say over it that KoraLune has pasted a text. */
const ownership = createClipboardOwnership(async () => (isDecoyHeld() ? copied : clipboard.read()), clipboard.write);
let isWatching = false;

const isInFront = () => appState.current() === 'active';
const FOCUS_MS = 300;

/** Android gives the text only to the app in front, a moment after it came there. To any other the clipboard seems empty. */
async function whenReadable(): Promise<void> {
  while (!isInFront()) {
    await new Promise<void>((resolve) => {
      const stop = appState.onChange(() => {
        stop();
        resolve();
      });
    });
    await wait(FOCUS_MS);
  }
  if (isDecoyHeld()) await whenCalculatorIsLeft().then(whenReadable);
}

/** Rejects when the text could not be copied. */
export async function copyText(text: string): Promise<void> {
  if (isDecoyHeld()) throw new Error('Nothing is copied behind the calculator.');
  if (!isWatching) {
    isWatching = true;
    registerAppResetHandler(async () => {
      const isReadable = isInFront() && !isDecoyHeld();
      const clearing = whenReadable().then(() => ownership.clearIfOwned({ mayPrompt: true }));
      if (isReadable) await clearing;
    });
    registerQuickExitClearer(() => void ownership.clearIfOwned({ mayPrompt: false }));
    appState.onChange((status) => {
      if (status !== 'active') ownership.noteBackgrounded();
    });
  }
  await ownership.copy(text);
  copied = text;
  // Quick exit came before the phone had taken it.
  if (isDecoyHeld()) await ownership.clearIfOwned({ mayPrompt: false });
}
