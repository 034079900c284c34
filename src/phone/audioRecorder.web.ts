/*
 * Records the browser's microphone and appends the sound, piece by piece, to a file in the
 * documents folder. `begin` hands back a `finish` that stops the recorder, frees the microphone
 * and waits for the last write before it gives the address.
 */
import type { AudioRecorder, RecordingStart } from './contracts';
import { files } from './files';
import { browserPermission } from './preview/permission';
import { singleRecorder } from './shared/singleRecorder';

const microphone = () => navigator.mediaDevices.getUserMedia({ audio: true });
const release = (sound: MediaStream) => {
  for (const track of sound.getTracks()) track.stop();
};

async function begin({ keepAs, longestMs, onEnded }: RecordingStart) {
  const folder = `${files.documents}Audio/`;
  const uri = `${folder}${keepAs}.aac`;
  await files.makeFolder(folder);
  const sound = await microphone();
  const recorder = new MediaRecorder(sound);
  let written = Promise.resolve();
  recorder.ondataavailable = ({ data }) => {
    // Each piece waits for the one before it. Otherwise a piece that is converted faster could
    // land in the file too early.
    written = written.then(async () => files.append(uri, new Uint8Array(await data.arrayBuffer())));
  };
  // Saved in pieces, so that the sound so far is kept when the page is closed.
  recorder.start(1000);
  const limit = longestMs && setTimeout(() => onEnded?.(), longestMs);
  return {
    async finish() {
      clearTimeout(limit);
      // The browser sends the last piece before `onstop`, so `written` includes it by the time it
      // is awaited below.
      await new Promise((resolve) => {
        recorder.onstop = resolve;
        recorder.stop();
      });
      release(sound);
      await written;
      return uri;
    },
  };
}

export const audioRecorder: AudioRecorder = {
  permission: () => browserPermission('microphone'),
  async requestPermission() {
    try {
      // Opening the microphone is what makes the browser ask. The sound isn't needed, so it is
      // released at once.
      release(await microphone());
    } catch {
      // It fails without permission or microphone; the permission shows which.
    }
    return browserPermission('microphone');
  },
  ...singleRecorder(begin),
};
