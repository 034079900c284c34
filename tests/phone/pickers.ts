import type { Picked, Pickers } from '~/phone/contracts';
import { copyAll, toChosen } from '~/phone/shared/chosenFiles';
import { operation } from './controls';
import { files, othersFiles, putFile } from './files';
import { phone } from './index';
import { pretendPermission } from './permission';
import { pretended } from './pretended';

/** `bytes: null`: a file that can't be read. */
type Choice = Omit<Picked, 'uri'> & { bytes?: Uint8Array | null };

const camera = pretendPermission('camera');
const state = pretended('pickers', () => ({ choices: [] as Choice[], files: 0, shots: [] as Uint8Array[] }));

/** What the person takes or chooses now; none, and they leave. */
function take(limit: number): Choice[] {
  const chosen = state.choices.slice(0, limit);
  state.choices = [];
  return chosen;
}

function nextName(): string {
  state.files += 1;
  return `file-${state.files}`;
}

const SOME_BYTES = new Uint8Array([1, 2, 3]);

export const pickers: Pickers = {
  cameraPermission: () => operation('pickers.cameraPermission', [], camera.read),
  requestCameraPermission: () => operation('pickers.requestCameraPermission', [], camera.request),
  async takePhoto() {
    // The shutter doesn't need the app, which may be closed before the answer comes.
    const photo = await operation('pickers.takePhoto', [], () => {
      const [choice] = take(1);
      if (!choice) return null;
      const uri = `${phone.cache}ImagePicker/${nextName()}.jpeg`;
      const photo = choice.bytes ?? SOME_BYTES;
      putFile(uri, photo);
      state.shots.push(photo);
      return uri;
    });
    return operation('pickers.returnFromCamera', [], () => photo);
  },
  choose: (types, multiple) =>
    operation('pickers.choose', [types, multiple], () => {
      const chosen = take(multiple ? Infinity : 1);
      if (chosen.length === 0) return null;
      return chosen.map(({ bytes = SOME_BYTES, ...facts }) => {
        const uri = `content://gallery/${nextName()}/${facts.name}`;
        if (bytes) othersFiles.set(uri, bytes);
        return toChosen(files, nextName, { size: bytes?.length, ...facts, uri });
      });
    }),
  pickDocuments: async (types, multiple) => copyAll(files, await pickers.choose(types, multiple)),
};

export const pretendPickers = {
  camera,
  /** Every photo that was taken, whatever became of it. */
  shots: () => state.shots,
  /** What the person takes or picks in the next picker; without it they leave it. */
  willPick(...choices: Choice[]) {
    state.choices = choices;
  },
};
