/*
 * Checks the recorder built on expo-audio, with the library mocked, and the pretended one. The
 * tests that both must pass are about overlapping starts and stops. The others look at what the
 * Android recorder asks of the library: the audio mode, the options, and the release after a
 * failure.
 */
import { AudioModule, setAudioModeAsync } from 'expo-audio';
import { pretendAudioRecorder, audioRecorder as pretendedRecorder } from 'tests/phone/audioRecorder';
import { audioRecorder as androidRecorder } from './audioRecorder';

/**
 * Every `new AudioRecorder` gives this one object. Its name has to begin with "mock", or Jest
 * refuses to let the factory below use it.
 */
const mockNative = {
  uri: 'file:///documents/Audio/a.aac',
  prepareToRecordAsync: jest.fn(async () => {}),
  record: jest.fn(),
  stop: jest.fn(async (): Promise<unknown> => ({ url: 'file:///documents/Audio/a.aac' })),
  addListener: jest.fn(),
  release: jest.fn(),
};
jest.mock('expo-audio', () => ({
  AudioModule: { AudioRecorder: jest.fn(() => mockNative) },
  RecordingPresets: { HIGH_QUALITY: {} },
  setAudioModeAsync: jest.fn(async () => {}),
}));

/**
 * The audio mode that was asked for last, which is the one in force.
 */
const mode = () => jest.mocked(setAudioModeAsync).mock.lastCall?.[0];
beforeEach(() => {
  // Forgets the calls but keeps the implementations, so counts start at zero in each test.
  jest.clearAllMocks();
  pretendAudioRecorder.microphone.allow();
});

describe.each([
  ['Android', androidRecorder],
  ['the pretended phone', pretendedRecorder],
])('the recorder of %s', (_name, recorder) => {
  test('refuses a second recording and keeps the first', async () => {
    // Not awaited, so the second start comes while the first is still under way.
    const first = recorder.start({ keepAs: 'a' });
    await expect(recorder.start({ keepAs: 'a' })).rejects.toThrow('already running');
    await first;
    expect(await recorder.stop()).toMatch(/\.aac$/);
    // The first stop has taken the recording, so nothing is left to give.
    expect(await recorder.stop()).toBeNull();
  });

  test('gives one address when two stop at once, also while it still starts', async () => {
    const started = recorder.start({ keepAs: 'a' });
    const addresses = await Promise.all([recorder.stop(), recorder.stop()]);
    await started;
    // One of the two stops gets the address and the other null; which of them doesn't matter.
    expect(addresses.filter(Boolean)).toHaveLength(1);
    // A further start shows that the two stops left the recorder free.
    await recorder.start({ keepAs: 'a' });
    await recorder.stop();
  });
});

test('recording goes on in the background, and the sound of the phone goes back to normal', async () => {
  await androidRecorder.start({ keepAs: 'a' });
  expect(mode()).toMatchObject({ allowsRecording: true, allowsBackgroundRecording: true });
  await androidRecorder.stop();
  expect(mode()).toEqual({ allowsRecording: false, allowsBackgroundRecording: false });
});

test('a start that fails frees the microphone and can be tried again', async () => {
  const busy = new Error('microphone in use');
  // Only the next call fails, so the second try below goes through.
  mockNative.prepareToRecordAsync.mockRejectedValueOnce(busy);
  await expect(androidRecorder.start({ keepAs: 'a' })).rejects.toBe(busy);
  expect(mode()).toMatchObject({ allowsRecording: false });
  expect(mockNative.release).toHaveBeenCalled();
  expect(await androidRecorder.stop()).toBeNull();

  await androidRecorder.start({ keepAs: 'a' });
  expect(await androidRecorder.stop()).toBe(mockNative.uri);
  // One for the start that failed and one for the second try: a released recorder isn't used
  // again.
  expect(AudioModule.AudioRecorder).toHaveBeenCalledTimes(2);
});

test('a recording that Android could not finish is a failure, not a file', async () => {
  await androidRecorder.start({ keepAs: 'a' });
  // An outcome without `url` is how `finish` knows that there is no file. The microphone must be
  // given back even then.
  mockNative.stop.mockResolvedValueOnce({ isRecording: false });
  await expect(androidRecorder.stop()).rejects.toThrow('no sound');
  expect(mode()).toMatchObject({ allowsRecording: false });
});

test('a recording that must last goes to the documents, whole at every moment', async () => {
  const onEnded = jest.fn();
  await androidRecorder.start({ keepAs: 'draft_1', longestMs: 60_000, onEnded });
  expect(mockNative.prepareToRecordAsync).toHaveBeenLastCalledWith(
    expect.objectContaining({
      directory: 'document',
      fileName: 'draft_1',
      extension: '.aac',
      android: expect.objectContaining({ outputFormat: 'aac_adts' }),
    }),
  );
  // 60,000 ms are handed over as 60, because the library counts in seconds.
  expect(mockNative.record).toHaveBeenLastCalledWith({ forDuration: 60 });
  // The second argument of `addListener` is the callback. The mock never calls it by itself, so
  // the test plays the library's part.
  const tell = mockNative.addListener.mock.lastCall?.[1];
  tell({ isFinished: false });
  expect(onEnded).not.toHaveBeenCalled();
  tell({ isFinished: true });
  expect(onEnded).toHaveBeenCalledTimes(1);
  await androidRecorder.stop();
});
