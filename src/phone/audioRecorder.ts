import {
  AudioModule,
  getRecordingPermissionsAsync,
  type RecordingOptions,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio';
import type { AudioRecorder, RecordingStart } from './contracts';
import { toPermission } from './shared/permission';
import { type Recording, singleRecorder } from './shared/singleRecorder';

const { HIGH_QUALITY } = RecordingPresets;
/** An .m4a file can't be played until it is finished. This format can be played up to the last moment written. */
const PRESET: RecordingOptions = {
  ...HIGH_QUALITY,
  directory: 'document',
  extension: '.aac',
  android: { ...HIGH_QUALITY.android, outputFormat: 'aac_adts', audioEncoder: 'aac' },
};

async function begin({ keepAs, longestMs, onEnded }: RecordingStart): Promise<Recording> {
  const options = { ...PRESET, fileName: keepAs };
  await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true, allowsBackgroundRecording: true });
  let recorder: InstanceType<typeof AudioModule.AudioRecorder> | undefined;
  try {
    recorder = new AudioModule.AudioRecorder(options);
    await recorder.prepareToRecordAsync(options);
    if (onEnded) recorder.addListener('recordingStatusUpdate', ({ isFinished }) => isFinished && onEnded());
    recorder.record(longestMs ? { forDuration: longestMs / 1000 } : undefined);
  } catch (error) {
    recorder?.release();
    await restoreAudioMode();
    throw error;
  }
  return { finish: () => finish(recorder) };
}

async function finish(recorder: InstanceType<typeof AudioModule.AudioRecorder>): Promise<string | null> {
  try {
    // Android adds the file's address, which the types leave out. Without an address there is no file to play.
    const outcome: unknown = await recorder.stop();
    if (outcome && typeof outcome === 'object' && !('url' in outcome)) throw new Error('The recording holds no sound');
    return recorder.uri || null;
  } finally {
    recorder.release();
    await restoreAudioMode();
  }
}

/** A failure here must not hide how the recording ended. */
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
