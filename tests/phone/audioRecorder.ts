import type { AudioRecorder } from '../../src/phone/contracts';
import { onReset, operation } from './controls';
import { phone } from './index';
import { pretendPermission } from './permission';

const microphone = pretendPermission();
let recording = false;
let recordings = 0;

onReset(() => {
  recording = false;
  recordings = 0;
});

export const audioRecorder: AudioRecorder = {
  permission: () => operation('audioRecorder.permission', [], microphone.read),
  requestPermission: () => operation('audioRecorder.requestPermission', [], microphone.request),
  start: (options) =>
    operation('audioRecorder.start', [options], () => {
      if (recording) throw new Error('Already recording');
      if (!microphone.read().granted) throw new Error('Recording is not allowed');
      recording = true;
    }),
  stop: () =>
    operation('audioRecorder.stop', [], () => {
      if (!recording) return null;
      recording = false;
      recordings += 1;
      const uri = `${phone.cache}Audio/recording-${recordings}.m4a`;
      phone.files.set(uri, new Uint8Array([0, 0, 0, 24, 102, 116, 121, 112]));
      return uri;
    }),
};

export const pretendAudioRecorder = {
  microphone,
  isRecording: () => recording,
};
