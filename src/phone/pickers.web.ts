import type { Permission, Picked, Pickers } from './contracts';
import { cacheFile } from './preview/cacheFile';

const GRANTED: Permission = { granted: true, canAskAgain: true, status: 'granted' };
const granted = async () => GRANTED;

async function copyToCache(file: File): Promise<Picked> {
  const kind = file.type.split('/')[0];
  return {
    uri: await cacheFile(file.name, new Uint8Array(await file.arrayBuffer())),
    name: file.name,
    size: file.size,
    mimeType: file.type || undefined,
    kind: kind === 'image' || kind === 'video' ? kind : undefined,
  };
}

/** The browser's file dialog; it opens only right after a click or a key. */
async function choose(accept: string, multiple: boolean): Promise<Picked[] | null> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple });
  const chosen = await new Promise<File[]>((resolve) => {
    input.onchange = () => resolve([...(input.files ?? [])]);
    input.oncancel = () => resolve([]);
    input.click();
  });
  return chosen.length > 0 ? Promise.all(chosen.map(copyToCache)) : null;
}

export const pickers: Pickers = {
  cameraPermission: granted,
  requestCameraPermission: granted,
  libraryPermission: granted,
  requestLibraryPermission: granted,
  takePhoto: async () => (await choose('image/*', false))?.[0] ?? null,
  pickMedia: () => choose('image/*,video/*', true),
  pickDocuments: (types, multiple) => choose(types.includes('*/*') ? '' : types.join(), multiple),
};
