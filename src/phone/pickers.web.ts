/*
 * Puts the browser's file dialog in place of the phone's camera and document picker, and grants
 * the camera without asking. `takePhoto` and `choose` both go through `open`. A photo is written
 * to the cache at once, while chosen files wait until their `copy` is called, which
 * `pickDocuments` does through `copyAll`.
 */
import type { Permission, Picked, Pickers } from './contracts';
import { files } from './files';
import { cacheFile } from './preview/cacheFile';
import { copyAll } from './shared/chosenFiles';

const GRANTED: Permission = { granted: true, canAskAgain: true, status: 'granted' };
const granted = async () => GRANTED;

async function copyToCache(file: File): Promise<Picked> {
  // `cacheFile` makes a new folder each time, so two files of the same name don't overwrite each
  // other.
  const uri = await cacheFile(file.name, new Uint8Array(await file.arrayBuffer()));
  return { uri, ...factsOf(file) };
}

/**
 * A browser gives an empty type for a file it can't place; that becomes `undefined`.
 */
const factsOf = ({ name, size, type }: File) => ({ name, size, mimeType: type || undefined });

/** The browser's file dialog; it opens only right after a click or a key. */
async function open(accept: string, multiple: boolean): Promise<File[] | null> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple });
  const chosen = await new Promise<File[]>((resolve) => {
    input.onchange = () => resolve([...(input.files ?? [])]);
    // Without this a cancelled dialog would leave the caller waiting; the empty list becomes
    // `null` below.
    input.oncancel = () => resolve([]);
    input.click();
  });
  return chosen.length > 0 ? chosen : null;
}

export const pickers: Pickers = {
  cameraPermission: granted,
  requestCameraPermission: granted,
  async takePhoto() {
    const [photo] = (await open('image/*', false)) ?? [];
    if (!photo) return null;
    const folder = `${files.cache}ImagePicker/`;
    await files.makeFolder(folder);
    const uri = `${folder}${crypto.randomUUID()}.jpeg`;
    await files.write(uri, new Uint8Array(await photo.arrayBuffer()));
    return uri;
  },
  async choose(types, multiple) {
    const chosen = await open(types.includes('*/*') ? '' : types.join(), multiple);
    return chosen?.map((file) => ({ ...factsOf(file), copy: () => copyToCache(file) })) ?? null;
  },
  pickDocuments: async (types, multiple) => copyAll(files, await pickers.choose(types, multiple)),
};
