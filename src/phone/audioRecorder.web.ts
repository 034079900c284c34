import type { AudioRecorder, RecordingStart } from './contracts';
import { files } from './files';
import { cacheFile } from './preview/cacheFile';
import { browserPermission } from './preview/permission';
import { singleRecorder } from './shared/singleRecorder';

const microphone = () => navigator.mediaDevices.getUserMedia({ audio: true });
const release = (sound: MediaStream) => {
  for (const track of sound.getTracks()) track.stop();
};

async function begin({ keepAs, longestMs, onEnded }: RecordingStart) {
  const sound = await microphone();
  const parts: Blob[] = [];
  const recorder = new MediaRecorder(sound);
  recorder.ondataavailable = ({ data }) => parts.push(data);
  recorder.start();
  const limit = longestMs && setTimeout(() => onEnded?.(), longestMs);
  return {
    async finish() {
      clearTimeout(limit);
      await new Promise((resolve) => {
        recorder.onstop = resolve;
        recorder.stop();
      });
      release(sound);
      const bytes = new Uint8Array(await new Blob(parts).arrayBuffer());
      if (!keepAs) return cacheFile('recording.m4a', bytes);
      const folder = `${files.documents}Audio/`;
      await files.makeFolder(folder);
      const uri = `${folder}${keepAs}.aac`;
      await files.write(uri, bytes);
      return uri;
    },
  };
}

export const audioRecorder: AudioRecorder = {
  permission: () => browserPermission('microphone'),
  async requestPermission() {
    try {
      release(await microphone());
    } catch {
      // Refused, or no microphone: the permission tells.
    }
    return browserPermission('microphone');
  },
  ...singleRecorder(begin),
};
