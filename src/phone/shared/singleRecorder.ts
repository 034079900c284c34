import type { AudioRecorder, RecordingStart } from '../contracts';

/** A recording under way; `finish` frees the microphone, whatever happens, and gives the file's address. */
export type Recording = { finish(): Promise<string | null> };

/** Keeps to one recording in the whole app, however calls to start and stop overlap. */
export function singleRecorder(
  begin: (options: RecordingStart) => Promise<Recording>,
): Pick<AudioRecorder, 'start' | 'stop'> {
  let busy = false;
  let recording: Promise<Recording> | null = null;

  return {
    async start(options) {
      if (busy) throw new Error('A recording is already running');
      busy = true;
      recording = begin(options);
      try {
        await recording;
      } catch (error) {
        recording = null;
        busy = false;
        throw error;
      }
    },
    async stop() {
      // A second call to stop gets no address, so that one recording is not saved twice.
      const ending = recording;
      recording = null;
      // The caller of start already got this error.
      const started = await ending?.catch(() => null);
      if (!started) return null;
      try {
        return await started.finish();
      } finally {
        busy = false;
      }
    },
  };
}
