import {
  AudioModule,
  getRecordingPermissionsAsync,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio';
import type { AudioRecorder } from './contracts';
import { toPermission } from './shared/permission';
import { type Recording, singleRecorder } from './shared/singleRecorder';

const PRESET = RecordingPresets.HIGH_QUALITY;

async function begin({ background }: { background: boolean }): Promise<Recording> {
  await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true, allowsBackgroundRecording: background });
  let recorder: InstanceType<typeof AudioModule.AudioRecorder> | undefined;
  try {
    recorder = new AudioModule.AudioRecorder(PRESET);
    await recorder.prepareToRecordAsync(PRESET);
    recorder.record();
  } catch (error) {
    recorder?.release();
    await restoreAudioMode();
    throw error;
  }
  return { finish: () => finish(recorder) };
}

async function finish(recorder: InstanceType<typeof AudioModule.AudioRecorder>): Promise<string | null> {
  try {
    // Android tells what became of the file, though the types don't say so; without an address it can't be played.
    const outcome: unknown = await recorder.stop();
    if (outcome && typeof outcome === 'object' && !('url' in outcome)) throw new Error('The recording holds no sound');
    return recorder.uri || null;
  } finally {
    recorder.release();
    await restoreAudioMode();
  }
}

/** The recording matters more than the mode: a failure here must not hide how it ended. */
async function restoreAudioMode() {
  try {
    await setAudioModeAsync({ allowsRecording: false, allowsBackgroundRecording: false });
  } catch {}
}

export const audioRecorder: AudioRecorder = {
  permission: async () => toPermission(await getRecordingPermissionsAsync()),
  requestPermission: async () => toPermission(await requestRecordingPermissionsAsync()),
  ...singleRecorder(begin),
};
