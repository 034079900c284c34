import type { Picked, Pickers } from '~/phone/contracts';
import { operation } from './controls';
import { phone } from './index';
import { pretendPermission } from './permission';
import { pretended } from './pretended';

type Choice = Omit<Picked, 'uri'> & { bytes?: Uint8Array };

const camera = pretendPermission('camera');
const library = pretendPermission('library');
const state = pretended('pickers', () => ({ choices: [] as Choice[], copies: 0 }));

/** The choices as copies in the app's cache; none, and the person left. */
function choose(limit: number): Picked[] | null {
  const chosen = state.choices.slice(0, limit);
  state.choices = [];
  if (chosen.length === 0) return null;
  return chosen.map(({ bytes = new Uint8Array([1, 2, 3]), ...picked }) => {
    state.copies += 1;
    const uri = `${phone.cache}picked/${state.copies}-${picked.name ?? 'file'}`;
    phone.files.set(uri, bytes);
    return { size: bytes.length, ...picked, uri };
  });
}

export const pickers: Pickers = {
  cameraPermission: () => operation('pickers.cameraPermission', [], camera.read),
  requestCameraPermission: () => operation('pickers.requestCameraPermission', [], camera.request),
  libraryPermission: () => operation('pickers.libraryPermission', [], library.read),
  requestLibraryPermission: () => operation('pickers.requestLibraryPermission', [], library.request),
  takePhoto: () => operation('pickers.takePhoto', [], () => choose(1)?.[0] ?? null),
  pickMedia: () => operation('pickers.pickMedia', [], () => choose(Infinity)),
  pickDocuments: (types, multiple) =>
    operation('pickers.pickDocuments', [types, multiple], () => choose(multiple ? Infinity : 1)),
};

export const pretendPickers = {
  camera,
  library,
  /** What the person takes or picks in the next picker; without it they leave it. */
  willPick(...choices: Choice[]) {
    state.choices = choices;
  },
};
