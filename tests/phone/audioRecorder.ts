/*
 * Plays the microphone and a recording service that writes a small fixed sound to the pretend
 * files. The app starts and stops through `singleRecorder`, which is given `begin` to open each
 * recording. A recording ends when it is finished, when the phone cuts it off, or when the app is
 * closed, and only a cut-off calls `onEnded`.
 */
import type { AudioRecorder, RecordingStart } from '~/phone/contracts';
import { singleRecorder } from '~/phone/shared/singleRecorder';
import { appState } from './appState';
import { operation } from './controls';
import { putFile } from './files';
import { phone } from './index';
import { pretendPermission } from './permission';
import { pretended } from './pretended';

const microphone = pretendPermission('microphone');
const SOUND = new Uint8Array([0, 0, 0, 24, 102, 116, 121, 112]);
const state = pretended('audioRecorder', () => ({
  recorder: singleRecorder(begin),
  running: null as { onEnded?: () => void } | null,
}));

async function begin({ keepAs, longestMs, onEnded }: RecordingStart) {
  // Both conditions are checked before anything changes, so a refused start leaves neither a
  // running recording nor a file.
  if (!microphone.read().granted) throw new Error('Missing audio recording permissions');
  if (appState.current() !== 'active') throw new Error('The recording service cannot start in the background');
  state.running = { onEnded };
  // Without a limit, or with 0, no timer is set, and the recording runs until something else ends
  // it.
  const limit = longestMs && setTimeout(() => pretendAudioRecorder.cutOff(), longestMs);
  const uri = `${phone.documents}Audio/${keepAs}.aac`;
  // Written at the start rather than in `finish`, so the file is there even if the recording is
  // cut off or the app closes.
  putFile(uri, SOUND);
  return {
    async finish() {
      clearTimeout(limit);
      state.running = null;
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
  isRecording: () => state.running !== null,
  /** The phone ends the recording by itself. */
  cutOff() {
    const ended = state.running;
    // Cleared before the callback, which therefore already finds nothing recording; a second
    // cut-off calls nobody.
    state.running = null;
    ended?.onEnded?.();
  },
  /** The app is closed; the sound recorded so far stays. */
  closeApp() {
    state.running = null;
    // A fresh recorder takes over, as after a new start of the app, without what the old one held.
    state.recorder = singleRecorder(begin);
  },
};
