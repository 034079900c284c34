// Transfers over `fetch`, for the preview and the tests; the phone's own go on while the interface is busy.
import type { Files, Transfers } from '../contracts';
import { readAsBlob } from './readInPieces';

export function createTransfers(files: Files): Transfers {
  return {
    async upload({ url, method, fields, headers }, { uri, name, mimeType }, signal) {
      const body = new FormData();
      for (const [field, value] of Object.entries(fields)) body.append(field, value);
      body.append('file', await readAsBlob(files, uri, mimeType), name);
      const response = await fetch(url, { method, headers, body, signal });
      return { status: response.status, body: await response.text() };
    },
    async download(url, to) {
      const response = await fetch(url);
      // An HTTP error is returned before anything is written, so the file at `to` stays as it was.
      if (!response.ok) return { status: response.status };
      await files.write(to, new Uint8Array(await response.arrayBuffer()));
      return { status: 200 };
    },
    resumable(url, to, onProgress, saved) {
      let written = saved?.written ?? 0;
      let stopping: AbortController | null = null;
      // The latest run with its errors swallowed; `pause` waits on it.
      let running: Promise<unknown> = Promise.resolve();
      const savable = () => ({ url, to, written });

      async function transfer(signal: AbortSignal) {
        const kept = written > 0 && (await files.info(to)).exists ? await files.readBytes(to) : new Uint8Array();
        // Never asks from beyond what is really there: with 10 bytes noted but 8 in the file, the
        // request says `bytes=8-`.
        const offset = Math.min(written, kept.length);
        const response = await fetch(url, { signal, headers: offset > 0 ? { Range: `bytes=${offset}-` } : {} });
        if (!response.ok) return { status: response.status };
        // Only a 206 continues at the offset. Any other success carries the whole file, so
        // counting starts at 0 and the next line empties what was kept.
        written = response.status === 206 ? offset : 0;
        await files.write(to, kept.slice(0, written));
        const length = Number(response.headers.get('Content-Length'));
        // A partial answer's length covers just the rest: 8 bytes kept and 92 to come make 100.
        // Without the header the total is unknown, told as -1.
        const expected = length > 0 ? written + length : -1;
        const reader = response.body?.getReader();
        for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
          await files.append(to, part.value);
          // Counted after the append has finished, so a stop in between does not claim bytes that
          // are not in the file.
          written += part.value.length;
          onProgress(written, expected);
        }
        return { status: 200 };
      }

      return {
        savable,
        async start() {
          stopping = new AbortController();
          const { signal } = stopping;
          const result = transfer(signal).catch((error) => {
            // A stop through `pause` ends the run with `null`; every other error reaches the
            // caller of `start`.
            if (signal.aborted) return null;
            throw error;
          });
          running = result.catch(() => null);
          return result;
        },
        async pause() {
          stopping?.abort();
          // The last append may still be at work after the abort. Waiting for it makes `written`
          // final before it is handed out.
          await running;
          return savable();
        },
      };
    },
  };
}
