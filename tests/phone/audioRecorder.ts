import type { AudioRecorder } from '../../src/phone/contracts';
import { singleRecorder } from '../../src/phone/shared/singleRecorder';
import { appState } from './appState';
import { onReset, operation } from './controls';
import { phone } from './index';
import { pretendPermission } from './permission';

const microphone = pretendPermission();
let recorder = singleRecorder(begin);
let recording = false;
let recordings = 0;

onReset(() => {
  recorder = singleRecorder(begin);
  recording = false;
  recordings = 0;
});

async function begin({ background }: { background: boolean }) {
  if (!microphone.read().granted) throw new Error('Missing audio recording permissions');
  if (background && appState.current() !== 'active')
    throw new Error('The recording service cannot start in the background');
  recording = true;
  return {
    async finish() {
      recording = false;
      recordings += 1;
      const uri = `${phone.cache}Audio/recording-${recordings}.m4a`;
      phone.files.set(uri, new Uint8Array([0, 0, 0, 24, 102, 116, 121, 112]));
      return uri;
    },
  };
}

export const audioRecorder: AudioRecorder = {
  permission: () => operation('audioRecorder.permission', [], microphone.read),
  requestPermission: () => operation('audioRecorder.requestPermission', [], microphone.request),
  start: (options) => operation('audioRecorder.start', [options], () => recorder.start(options)),
  stop: () => operation('audioRecorder.stop', [], () => recorder.stop()),
};

export const pretendAudioRecorder = {
  microphone,
  isRecording: () => recording,
};
