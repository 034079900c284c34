import type { AudioRecorder } from '../../src/phone/contracts';
import { singleRecorder } from '../../src/phone/shared/singleRecorder';
import { appState } from './appState';
import { operation } from './controls';
import { phone } from './index';
import { pretendPermission } from './permission';
import { pretended } from './pretended';

const microphone = pretendPermission('microphone');
const state = pretended('audioRecorder', () => ({
  recorder: singleRecorder(begin),
  isRecording: false,
  recordings: 0,
}));

async function begin({ background }: { background: boolean }) {
  if (!microphone.read().granted) throw new Error('Missing audio recording permissions');
  if (background && appState.current() !== 'active') {
    throw new Error('The recording service cannot start in the background');
  }
  state.isRecording = true;
  return {
    async finish() {
      state.isRecording = false;
      state.recordings += 1;
      const uri = `${phone.cache}Audio/recording-${state.recordings}.m4a`;
      phone.files.set(uri, new Uint8Array([0, 0, 0, 24, 102, 116, 121, 112]));
      return uri;
    },
  };
}

export const audioRecorder: AudioRecorder = {
  permission: () => operation('audioRecorder.permission', [], microphone.read),
  requestPermission: () => operation('audioRecorder.requestPermission', [], microphone.request),
  start: (options) => operation('audioRecorder.start', [options], () => state.recorder.start(options)),
  stop: () => operation('audioRecorder.stop', [], () => state.recorder.stop()),
};

export const pretendAudioRecorder = {
  microphone,
  isRecording: () => state.isRecording,
};
