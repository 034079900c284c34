import { appState } from '~/phone/appState';
import { crypto } from '~/phone/crypto';
import { files } from '~/phone/files';
import { pickers } from '~/phone/pickers';
import { addressOf, type Capture, removeCapture } from './capturedFiles';
import { captures } from './captures';
import { capturesFolder } from './managedEvidence';

/** A photo that is taken but not in its report yet: it waits for the next try. */
export class PhotoWaits extends Error {
  constructor(
    readonly photo: Capture,
    cause: unknown,
  ) {
    super('The photo is not in its report yet', { cause });
  }
}

/** The phone's camera answers within moments once the app is in front again. */
const LONGEST_ANSWER_MS = 10_000;
const NO_ANSWER = Symbol('no answer');

/**
 * Android may take the app's screens away behind the camera, though not the app itself. Then no answer ever comes, and the photo
 * lies where the camera put it.
 */
function answerOfCamera(): Promise<string | null | typeof NO_ANSWER> {
  return new Promise((resolve, reject) => {
    let giveUp: ReturnType<typeof setTimeout> | undefined;
    const stop = appState.onChange((status) => {
      clearTimeout(giveUp);
      if (status === 'active') giveUp = setTimeout(() => resolve(NO_ANSWER), LONGEST_ANSWER_MS);
    });
    const end = () => {
      clearTimeout(giveUp);
      stop();
    };
    pickers.takePhoto().then(resolve, reject).finally(end);
  });
}

/** Returns false if the person took none. However they leave, and whatever the phone does, the photo gets into its report. */
export async function takePhoto(draftId: string): Promise<boolean> {
  const photo: Capture = { id: crypto.randomUUID(), draftId, ending: '.jpeg' };
  captures.hold(photo);
  let taken: string | null | typeof NO_ANSWER = null;
  let failure: unknown;
  try {
    // Says whose photo it is, should Android close the app behind the camera.
    await files.makeFolder(capturesFolder() ?? '');
    await files.write(addressOf(photo), '');
    taken = await answerOfCamera().catch((error) => {
      // The photo may have been taken before that, and then lies where the camera put it.
      failure = error;
      return NO_ANSWER;
    });
  } finally {
    if (!taken) {
      captures.letGo(photo);
      await removeCapture(photo);
    }
  }
  if (!taken) return false;
  let kept: Awaited<ReturnType<typeof captures.keep>>;
  try {
    if (taken !== NO_ANSWER) await files.move(taken, addressOf(photo));
    kept = await captures.keep(photo, draftId);
  } catch (cause) {
    captures.letGo(photo);
    throw new PhotoWaits(photo, cause);
  }
  if (kept === 'empty' && failure) throw failure;
  return typeof kept !== 'string';
}
