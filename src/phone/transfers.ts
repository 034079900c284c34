import { DownloadTask, File } from 'expo-file-system';
import type { Transfers } from './contracts';

/** An upload that stands still for so long has lost its line, or its answer. */
const STILL_MS = 5 * 60_000;

export const transfers: Transfers = {
  // As a form of React Native's own, which reads the file where it lies: expo-file-system would need a copy on disk to give it
  // another name, and the app's `fetch` would take all of it into memory.
  upload: ({ url, method, fields, headers = {} }, { uri, name, mimeType }, signal) =>
    new Promise((resolve, reject) => {
      const request = new XMLHttpRequest();
      const fail = () => reject(new Error(`The upload ended early. ${request.responseText}`));
      Object.assign(request, { onerror: fail, ontimeout: fail, onabort: fail });
      request.onload = () => resolve({ status: request.status, body: request.responseText });
      let still: ReturnType<typeof setTimeout>;
      const waitOn = () => {
        clearTimeout(still);
        still = setTimeout(() => request.abort(), STILL_MS);
      };
      request.upload.onprogress = waitOn;
      request.onloadend = () => clearTimeout(still);
      if (signal?.aborted) return fail();
      signal?.addEventListener('abort', () => request.abort());
      request.open(method, url);
      // React Native would send the cookies of whoever used the phone before.
      request.withCredentials = false;
      for (const [header, value] of Object.entries(headers)) request.setRequestHeader(header, value);
      const form = new FormData();
      for (const [field, value] of Object.entries(fields)) form.append(field, value);
      form.append('file', { uri, name, type: mimeType } as unknown as Blob);
      request.send(form);
      waitOn();
    }),
  async download(url, to) {
    // Under another name until it is whole, so that a lost connection leaves alone what stood there before.
    const part = new File(`${to}.part`);
    try {
      await File.createDownloadTask(url, part).downloadAsync();
    } catch (error) {
      if (part.exists) part.delete();
      return asAnswer(error);
    }
    await part.move(new File(to), { overwrite: true });
    return { status: 200 };
  },
  resumable(url, to, onProgress, saved) {
    const file = new File(to);
    let written = saved?.written ?? 0;
    let task: DownloadTask | null = null;
    const savable = () => ({ url, to, written });
    const options = {
      // A resumed transfer counts bytes as they are sent, so they must not be compressed on the way.
      headers: { 'Accept-Encoding': 'identity' },
      onProgress(progress: { bytesWritten: number; totalBytes: number }) {
        written = progress.bytesWritten;
        onProgress(written, progress.totalBytes);
      },
    };
    return {
      savable,
      start() {
        // Never from beyond the file's end: the library would fill the gap with zeros.
        written = Math.min(written, file.exists ? file.size : 0);
        const state = { url, fileUri: to, isDirectory: false, resumeData: String(written) };
        task = written > 0 ? DownloadTask.fromSavable(state, options) : File.createDownloadTask(url, file, options);
        const transfer = written > 0 ? task.resumeAsync() : task.downloadAsync();
        return transfer.then((finished) => (finished ? { status: 200 } : null), asAnswer);
      },
      async pause() {
        // A transfer that fails meanwhile says so where it was started.
        if (task?.state === 'active') await task.pauseAsync().catch(() => undefined);
        return savable();
      },
    };
  },
};

/** The library rejects an answer that is an HTTP error, and names the status only in its message. */
function asAnswer(error: unknown): { status: number } {
  const status = /HTTP (\d{3})$/.exec(error instanceof Error ? error.message : '')?.[1];
  if (!status) throw error;
  return { status: Number(status) };
}
