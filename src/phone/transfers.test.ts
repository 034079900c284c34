import { DownloadTask, File } from 'expo-file-system';
import { transfers } from './transfers';

/** The library's classes over a list of texts by address. */
const mockDisk = new Map<string, string>();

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
    get name() {
      return this.uri.split('/').pop();
    }
    create() {
      mockDisk.set(this.uri, 'folder');
    }
    delete() {
      if (!mockDisk.has(this.uri)) throw new Error('does not exist');
      for (const uri of [...mockDisk.keys()]) if (uri.startsWith(this.uri)) mockDisk.delete(uri);
    }
    async copy(to: Entry) {
      mockDisk.set(to.uri, mockDisk.get(this.uri) ?? '');
    }
    async move(to: Entry) {
      await this.copy(to);
      mockDisk.delete(this.uri);
    }
    upload = async () => {
      throw new Error(`no network for ${this.name}`);
    };
    static createDownloadTask = jest.fn();
  }
  return {
    File: Entry,
    Directory: Entry,
    DownloadTask: { fromSavable: jest.fn() },
    Paths: { cache: 'cache' },
    UploadType: { MULTIPART: 1 },
  };
});

beforeEach(() => mockDisk.clear());

/** The next download writes `text` and then ends so. */
function nextDownload(text: string, error?: Error) {
  jest.mocked(File.createDownloadTask).mockImplementationOnce((_url, to) => {
    const downloadAsync = async () => {
      if (text) mockDisk.set(to.uri, text);
      if (error) throw error;
      return to;
    };
    return { downloadAsync } as unknown as DownloadTask;
  });
}

test('a download replaces a file only once it is whole', async () => {
  mockDisk.set('docs/guide', 'old');
  nextDownload('', new Error('Call rejected.\n→ Caused by: Unable to download a file: HTTP 403'));
  expect(await transfers.download('https://a', 'docs/guide')).toEqual({ status: 403 });
  nextDownload('half', new Error('connection lost'));
  await expect(transfers.download('https://a', 'docs/guide')).rejects.toThrow('connection lost');
  expect([...mockDisk]).toEqual([['docs/guide', 'old']]);
  nextDownload('new');
  expect(await transfers.download('https://a', 'docs/guide')).toEqual({ status: 200 });
  expect([...mockDisk]).toEqual([['docs/guide', 'new']]);
});

test.each([
  ['goes on where it stopped', 'four', 4],
  ['never starts beyond the end of what is left', 'two', 3],
])('a stored transfer %s', async (_what, left, offset) => {
  mockDisk.set('docs/model', left);
  jest
    .mocked(DownloadTask.fromSavable)
    .mockReturnValueOnce({ resumeAsync: async () => null } as unknown as DownloadTask);
  const saved = { url: 'https://a', to: 'docs/model', written: 4 };
  expect(await transfers.resumable('https://a', 'docs/model', jest.fn(), saved).start()).toBeNull();
  expect(DownloadTask.fromSavable).toHaveBeenLastCalledWith(
    expect.objectContaining({ resumeData: String(offset) }),
    expect.anything(),
  );
});

test('a stored transfer whose file is gone starts anew', async () => {
  nextDownload('all of it');
  const saved = { url: 'https://a', to: 'docs/model', written: 4 };
  const transfer = transfers.resumable('https://a', 'docs/model', jest.fn(), saved);
  expect(await transfer.start()).toEqual({ status: 200 });
});

test('the copy that gives an upload its name never stays behind', async () => {
  mockDisk.set('docs/7', 'photo');
  const to = { url: 'https://a', method: 'POST' as const, fields: {} };
  const file = { uri: 'docs/7', name: 'photo.jpg', mimeType: 'image/jpeg' };
  await expect(transfers.upload(to, file)).rejects.toThrow('no network for photo.jpg');
  expect([...mockDisk.keys()]).toEqual(['docs/7']);
});
