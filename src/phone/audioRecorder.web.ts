import type { AudioRecorder } from './contracts';
import { cacheFile } from './preview/cacheFile';
import { browserPermission } from './preview/permission';
import { singleRecorder } from './shared/singleRecorder';

const microphone = () => navigator.mediaDevices.getUserMedia({ audio: true });
const release = (sound: MediaStream) => {
  for (const track of sound.getTracks()) track.stop();
};

async function begin() {
  const sound = await microphone();
  const parts: Blob[] = [];
  const recorder = new MediaRecorder(sound);
  recorder.ondataavailable = ({ data }) => parts.push(data);
  recorder.start();
  return {
    async finish() {
      await new Promise((resolve) => {
        recorder.onstop = resolve;
        recorder.stop();
      });
      release(sound);
      return cacheFile('recording.m4a', new Uint8Array(await new Blob(parts).arrayBuffer()));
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
