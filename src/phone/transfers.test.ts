/*
 * Tests downloads, resumed transfers and uploads without a network or a disk. The file library is
 * replaced by a small class over `mockDisk`, where a test sets up files and later looks at what is
 * left. Downloads get their outcome from `nextDownload`, which must be called before the transfer
 * starts. Uploads run against a hand-made request whose events the tests fire themselves.
 */
import { DownloadTask, File } from 'expo-file-system';
import { transfers } from './transfers';

/** The library's classes over a list of texts by address. */
const mockDisk = new Map<string, string>();

// Jest lifts this call above the imports, and lets the factory name an outer variable only if it
// begins with `mock`. The map is first touched when a method runs, by which time it exists.
jest.mock('expo-file-system', () => {
  class Entry {
    readonly uri: string;
    constructor(...parts: (string | Entry)[]) {
      this.uri = parts.map((part) => (typeof part === 'string' ? part : part.uri)).join('/');
    }
    get exists() {
      return mockDisk.has(this.uri);
    }
    get size() {
      return mockDisk.get(this.uri)?.length ?? 0;
    }
    delete() {
      // Throws for a missing file, so code that deletes without looking first fails the test.
      if (!mockDisk.has(this.uri)) throw new Error('does not exist');
      for (const uri of [...mockDisk.keys()]) if (uri.startsWith(this.uri)) mockDisk.delete(uri);
    }
    async copy(to: Entry) {
      mockDisk.set(to.uri, mockDisk.get(this.uri) ?? '');
    }
    /**
     * Replaces whatever stands at the target; the options passed as a second argument are ignored.
     */
    async move(to: Entry) {
      await this.copy(to);
      mockDisk.delete(this.uri);
    }
    static createDownloadTask = jest.fn();
  }
  return {
    File: Entry,
    DownloadTask: { fromSavable: jest.fn() },
  };
});

beforeEach(() => mockDisk.clear());

/** The next download writes `text` and then ends so. */
function nextDownload(text: string, error?: Error) {
  // Holds for one download, so each call of `nextDownload` prepares exactly the next one.
  jest.mocked(File.createDownloadTask).mockImplementationOnce((_url, to) => {
    const downloadAsync = async () => {
      // The text lands before the error is thrown, which leaves a partial file behind as a broken
      // connection would.
      if (text) mockDisk.set(to.uri, text);
      if (error) throw error;
      return to;
    };
    return { downloadAsync } as unknown as DownloadTask;
  });
}

test('a download replaces a file only once it is whole', async () => {
  mockDisk.set('docs/guide', 'old');
  // The status stands at the end of the message, where `asAnswer` looks for it, so this rejection
  // becomes an answer. No text was written, so there is no partial file to delete.
  nextDownload('', new Error('Call rejected.\n→ Caused by: Unable to download a file: HTTP 403'));
  expect(await transfers.download('https://a', 'docs/guide')).toEqual({ status: 403 });
  // This message names no HTTP status, so the error is thrown on. The four letters went to
  // `docs/guide.part`, which must be gone again while the old file stays.
  nextDownload('half', new Error('connection lost'));
  await expect(transfers.download('https://a', 'docs/guide')).rejects.toThrow('connection lost');
  expect([...mockDisk]).toEqual([['docs/guide', 'old']]);
  nextDownload('new');
  expect(await transfers.download('https://a', 'docs/guide')).toEqual({ status: 200 });
  expect([...mockDisk]).toEqual([['docs/guide', 'new']]);
});

// Both cases have 4 bytes noted as written. `four` still holds 4, so the offset is 4; `two` holds
// 3, so the smaller number wins.
test.each([
  ['goes on where it stopped', 'four', 4],
  ['never starts beyond the end of what is left', 'two', 3],
])('a stored transfer %s', async (_what, left, offset) => {
  mockDisk.set('docs/model', left);
  jest
    .mocked(DownloadTask.fromSavable)
    .mockReturnValueOnce({ resumeAsync: async () => null } as unknown as DownloadTask);
  const saved = { url: 'https://a', to: 'docs/model', written: 4 };
  // The library ends a paused transfer with `null`, and `start` must pass that on instead of a
  // status.
  expect(await transfers.resumable('https://a', 'docs/model', jest.fn(), saved).start()).toBeNull();
  expect(DownloadTask.fromSavable).toHaveBeenLastCalledWith(
    expect.objectContaining({ resumeData: String(offset) }),
    expect.anything(),
  );
});

test('a stored transfer whose file is gone starts anew', async () => {
  // Nothing is at `docs/model`, so the 4 noted bytes shrink to 0 and an ordinary download is
  // created instead of a resumed one.
  nextDownload('all of it');
  const saved = { url: 'https://a', to: 'docs/model', written: 4 };
  const transfer = transfers.resumable('https://a', 'docs/model', jest.fn(), saved);
  expect(await transfer.start()).toEqual({ status: 200 });
});

describe('an upload', () => {
  const to = { url: 'https://a', method: 'PUT' as const, fields: { a: '1' }, headers: { 'X-Case': '7' } };
  const photo = { uri: 'docs/7', name: 'photo.jpg', mimeType: 'image/jpeg' };
  // One object serves all the upload tests. `upload` puts its own handlers over the empty ones,
  // and a test then calls them to play the server's part. `withCredentials` begins as true, so
  // that finding it false proves it was switched off.
  const request = {
    status: 201,
    responseText: 'done',
    withCredentials: true,
    open: jest.fn(),
    setRequestHeader: jest.fn(),
    send: jest.fn(),
    // Fires `onabort` and then `onloadend`, the order of a real request; the second clears the
    // timer.
    abort: () => {
      request.onabort();
      request.onloadend();
    },
    upload: { onprogress() {} },
    onload() {},
    onabort() {},
    onloadend() {},
  };
  // The real classes are kept here and put back after each test.
  const { XMLHttpRequest, FormData } = globalThis;
  beforeEach(() => {
    Object.assign(globalThis, {
      XMLHttpRequest: jest.fn(() => request),
      FormData: class {
        readonly parts: unknown[] = [];
        append = (...part: unknown[]) => this.parts.push(part);
      },
    });
  });
  afterEach(() => Object.assign(globalThis, { XMLHttpRequest, FormData }));

  test('sends the file where it lies, under another name, and needs no room for it', async () => {
    const sent = transfers.upload(to, photo);
    // The handlers are already in place, because a promise runs its executor before the call
    // returns.
    request.onload();
    request.onloadend();
    expect(await sent).toEqual({ status: 201, body: 'done' });
    expect(request.open).toHaveBeenCalledWith('PUT', 'https://a');
    expect(request.withCredentials).toBe(false);
    expect(request.setRequestHeader).toHaveBeenCalledWith('X-Case', '7');
    const form: unknown = request.send.mock.lastCall?.[0];
    expect(form).toMatchObject({
      parts: [
        ['a', '1'],
        ['file', { uri: 'docs/7', name: 'photo.jpg', type: 'image/jpeg' }],
      ],
    });
    // A copy made for the sake of the other name would show up here.
    expect(mockDisk.size).toBe(0);
  });

  test('ends after five minutes without progress', async () => {
    jest.useFakeTimers();
    const ended = jest.fn();
    transfers.upload(to, photo).catch(ended);
    // Ten seconds short of the limit of 300. The progress starts the wait anew, so 580 seconds in
    // all are still fine, and the last 20 bring the silence to 310.
    await jest.advanceTimersByTimeAsync(290_000);
    request.upload.onprogress();
    await jest.advanceTimersByTimeAsync(290_000);
    expect(ended).not.toHaveBeenCalled();
    await jest.advanceTimersByTimeAsync(20_000);
    expect(ended).toHaveBeenCalled();
    // The abort must also have cleared the timer, or it would go on after the upload.
    expect(jest.getTimerCount()).toBe(0);
    jest.useRealTimers();
  });

  test('can be ended, also before it began', async () => {
    const stop = new AbortController();
    const sent = transfers.upload(to, photo, stop.signal);
    stop.abort();
    await expect(sent).rejects.toThrow('ended early');
    // The signal is already aborted here, and an abort event would not come again, so `upload` has
    // to check it at the start.
    await expect(transfers.upload(to, photo, stop.signal)).rejects.toThrow('ended early');
  });
});
