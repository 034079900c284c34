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

/** Returns false if the person took none. However they leave, and whatever the phone does, the photo gets into its report. */
export async function takePhoto(draftId: string): Promise<boolean> {
  const photo: Capture = { id: crypto.randomUUID(), draftId, ending: '.jpg' };
  captures.hold(photo);
  let taken: string | null = null;
  try {
    // Says whose photo it is, should Android close the app behind the camera.
    await files.makeFolder(capturesFolder() ?? '');
    await files.write(addressOf(photo), '');
    taken = await pickers.takePhoto();
  } finally {
    if (!taken) {
      captures.letGo(photo);
      await removeCapture(photo);
    }
  }
  if (!taken) return false;
  try {
    await files.move(taken, addressOf(photo));
    return (await captures.keep(photo, draftId)) !== 'deleted';
  } catch (cause) {
    captures.letGo(photo);
    throw new PhotoWaits(photo, cause);
  }
}
