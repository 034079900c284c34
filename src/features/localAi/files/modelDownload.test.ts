/*
 * Runs real downloads against a local model host and a simulated phone, and looks at what stays on
 * disk and in storage. The host serves the shared bytes, can be told to spoil answers, and lists
 * the byte ranges it sent, which shows where a download went on. Most tests start with
 * ensureModelAvailability, disturb it by a pause, a cancel, a bad answer or a failing phone, then
 * read the state back. The host is reset before each test, because its file, troubles and list of
 * ranges are shared.
 */
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { standInForTests } from 'tests/server/inJest';
import { digestOf, madeUpModel } from 'tests/server/models';
import { MODEL_DOWNLOAD_STATE_KEY_PREFIX, MODEL_VERIFICATION_STATE_KEY_PREFIX } from '~/core/storage/storageKeys';
import { files } from '~/phone/files';
import { GEMMA_4_E2B_LITERTLM_CONFIG as base, type LocalModelConfig, type LocalModelFile } from '../models/localModels';
import { cancelActiveModelDownload, pauseActiveModelDownload } from './activeDownload';
import { createLargeModelDownloadAuthorization } from './downloadAuthorization';
import { fetchRange, parseContentRange } from './fetchRange';
import { getModelAvailability, getSavedModelDownloadProgress, inspectModelAvailability } from './modelAvailability';
import { downloadFile, ensureModelAvailability } from './modelDownload';
import { resolveFilePath, resolveModelFilePath } from './modelPaths';
import { sha256FileInChunks } from './modelVerification';
import { removeModelArtifacts } from './removeModelArtifacts';

/**
 * Must equal the piece size of the range download, since tests compare request offsets with it.
 */
const PIECE = 4 * 1024 ** 2;
/**
 * Two full pieces and ten bytes, so a clean download takes three requests and the last one is
 * short.
 */
const bytes = madeUpModel(2 * PIECE + 10);
const server = standInForTests();
/**
 * The place resolveFilePath gives for the file made by modelWith, so what is laid here is found by
 * the code under test.
 */
const path = `${phone.documents}models/manifests/${base.manifestId}/a.litertlm`;

/**
 * At 8,388,618 bytes the file is below the large-download threshold, so most tests can leave out
 * an agreement. The digest is in upper case, so its comparison must ignore case.
 */
function modelWith(change: Partial<LocalModelFile> = {}): LocalModelConfig & { files: [LocalModelFile] } {
  const file: LocalModelFile = {
    fileName: 'a.litertlm',
    downloadUrl: `${server.current.url}/models/a.litertlm`,
    sha256: digestOf(bytes).toUpperCase(),
    sizeBytes: bytes.length,
    downloadMode: 'app-download',
    ...change,
  };
  return { ...base, files: [file] };
}

/** Put there by the phone itself. */
async function lay(content: Uint8Array) {
  // Cuts off the file name, leaving the folder, which is made before the write.
  await files.makeFolder(path.replace(/[^/]+$/, ''));
  await files.write(path, content);
}

beforeEach(() => {
  Object.assign(server.current.modelHost, { file: bytes, troubles: [], sent: [] });
});

test.each([
  ['whole', 'Server does not support resumable range download for a.litertlm (status 200)'],
  ['refuse', 'Server does not support resumable range download for a.litertlm (status 403)'],
  ['cut', 'Incomplete range response for a.litertlm'],
] as const)('an answer that is %s is refused, and what was there is kept', async (trouble, message) => {
  const model = modelWith();
  // The first request is answered well and the second is spoiled, so exactly one piece is on disk
  // when the download fails.
  server.current.modelHost.troubles = ['well', trouble];
  await expect(ensureModelAvailability(model)).rejects.toThrow(message);
  expect(await inspectModelAvailability(model)).toMatchObject({
    partial: true,
    resumable: true,
    receivedBytes: PIECE,
    totalBytes: bytes.length,
  });
  await ensureModelAvailability(model);
  // The spoiled answer is not listed. The second run starts at the second piece and does not fetch
  // the first again.
  expect(server.current.modelHost.sent.map(([first]) => first)).toEqual([0, PIECE, 2 * PIECE]);
  expect(await inspectModelAvailability(model)).toMatchObject({ complete: true, resumable: false });
});

test('an answer without end is cut at the first byte too many', async () => {
  const [file] = modelWith().files;
  let sent = 0;
  // Hands out five bytes at each pull and does not close, so the reader has to stop by itself.
  const body = new ReadableStream({
    pull(controller) {
      sent += 1;
      controller.enqueue(new Uint8Array(5));
    },
  });
  // Announces ten bytes: two parts fill them, and the third brings the count to 15 and ends the
  // reading.
  const headers = { 'Content-Range': `bytes 0-9/${bytes.length}` };
  const fetching = jest.spyOn(globalThis, 'fetch').mockResolvedValueOnce(new Response(body, { status: 206, headers }));
  await expect(fetchRange(file, 0, 9, new AbortController().signal)).rejects.toThrow('Incomplete range response');
  // Leaves room for parts the stream queues ahead of the reader.
  expect(sent).toBeLessThan(6);
  fetching.mockRestore();
});

test('a host whose file has another size is refused', async () => {
  // Four bytes more make the total in the range header differ from the expected size.
  server.current.modelHost.file = madeUpModel(bytes.length + 4);
  await expect(ensureModelAvailability(modelWith())).rejects.toThrow('Invalid range response');
});

test('a pause keeps what is here, a cancel takes it away, also in the middle of writing', async () => {
  const model = modelWith();
  // Makes every append slow enough for the pause to arrive while the first piece is being written.
  phone.delay('files.append', 20);
  const untilWriting = () =>
    new Promise<void>((resolve) => {
      const look = () => (phone.calls('files.append').length > 0 ? resolve() : setTimeout(look, 2));
      look();
    });
  // The expectation is attached before the pause, so the rejection already has a handler when it
  // comes.
  const paused = expect(ensureModelAvailability(model)).rejects.toMatchObject({ name: 'ModelDownloadPausedError' });
  await untilWriting();
  expect(await pauseActiveModelDownload()).toBe(true);
  await paused;
  // The piece that was being written is finished and counted, not cut off.
  expect(await getSavedModelDownloadProgress(model)).toMatchObject({ receivedBytes: PIECE });

  const cancelled = expect(ensureModelAvailability(model)).rejects.toMatchObject({
    name: 'ModelDownloadCancelledError',
  });
  // A plain wait, because untilWriting would return at once: the append of the first run is still
  // in the list of calls.
  await new Promise((resolve) => setTimeout(resolve, 30));
  expect(await cancelActiveModelDownload()).toBe(true);
  await cancelled;
  // A cancel leaves neither the file nor a stored record.
  expect(phone.files.size).toBe(0);
  expect([...phone.keyValues.keys()]).toEqual([]);
  // With no download running, both answer false.
  expect([await pauseActiveModelDownload(), await cancelActiveModelDownload()]).toEqual([false, false]);
});

test('a download agreed to on Wi-Fi pauses on mobile data, and a cancel wins over the pause', async () => {
  const model = modelWith();
  const [file] = model.files;
  const agreed = createLargeModelDownloadAuthorization(
    { manifestId: model.manifestId, artifactSha256: file.sha256, exactSizeBytes: file.sizeBytes },
    'wifi',
    false,
  );
  // Holds the first append until the network has changed, so the next check of the line falls
  // between two pieces.
  const goOn = phone.hold('files.append');
  const paused = expect(ensureModelAvailability(model, undefined, agreed)).rejects.toMatchObject({
    name: 'ModelDownloadPausedError',
  });
  await waitFor(() => expect(phone.calls('files.append')).toHaveLength(1));
  phone.setNetwork({ type: 'CELLULAR', isConnected: true, isInternetReachable: true });
  goOn();
  await paused;
  // The second piece was not requested once the line had become metered.
  expect(server.current.modelHost.sent).toHaveLength(1);

  // Keeps the pause from finishing its save, so the cancel arrives while the pause is still under
  // way.
  const save = phone.hold('keyValueStore.set');
  // Runs on mobile data without an agreement: the file is small, and with no agreement there is no
  // Wi-Fi promise to break.
  const cancelled = expect(ensureModelAvailability(model)).rejects.toMatchObject({
    name: 'ModelDownloadCancelledError',
  });
  // Two calls, because the append of the paused run is counted too.
  await waitFor(() => expect(phone.calls('files.append')).toHaveLength(2));
  // Both are called before either can finish, the pause first; the download must still end as
  // cancelled and leave no file.
  const ends = [pauseActiveModelDownload(), cancelActiveModelDownload()];
  save();
  await Promise.all([...ends, cancelled]);
  expect(phone.files.size).toBe(0);
});

test('a phone that fills up in the middle of writing spoils nothing', async () => {
  const model = modelWith();
  const { append } = files;
  // Writes the first 1000 bytes of the piece and reports no error, so the shortfall has to be
  // noticed from the file itself.
  jest.spyOn(files, 'append').mockImplementationOnce((uri, piece) => append(uri, piece.subarray(0, 1000)));
  await expect(ensureModelAvailability(model)).rejects.toThrow('No space left');
  await ensureModelAvailability(model);
  // The next run goes on from the real length of the file, not from a piece boundary.
  expect(server.current.modelHost.sent[1]?.[0]).toBe(1000);
});

test('removing a model ends its download first', async () => {
  const model = modelWith();
  const cancelled = expect(ensureModelAvailability(model)).rejects.toMatchObject({
    name: 'ModelDownloadCancelledError',
  });
  await new Promise((resolve) => setTimeout(resolve, 5));
  // The download must have ended by the time this resolves, or a late append could bring the file
  // back.
  await removeModelArtifacts(model);
  await cancelled;
  expect(phone.files.size).toBe(0);
});

test('a file that nobody has filled in, or that comes by hand only, is never fetched', async () => {
  for (const change of [{ sha256: base.files[0]?.sha256 }, { downloadMode: 'controlled-import' as const }]) {
    const model = modelWith(change);
    await expect(downloadFile(model, model.files[0])).rejects.toThrow('a.litertlm cannot be downloaded by this build.');
  }
  // Both cases stop at the first check in downloadFile, before any request goes out.
  expect(server.current.seen).toEqual([]);
});

test('a file is proved once, and again when it was touched', async () => {
  await lay(bytes);
  // This mode cannot be downloaded, so ensureModelAvailability can succeed only by proving the
  // file already there.
  const model = modelWith({ downloadMode: 'controlled-import' });
  expect(await inspectModelAvailability(model)).toMatchObject({ downloaded: true, complete: false });
  await ensureModelAvailability(model);
  expect(await getModelAvailability(model)).toMatchObject({ complete: true });
  // Opening the file stands for hashing it: the first check opened it, and the second used the
  // stored proof.
  expect(phone.calls('files.open')).toHaveLength(1);
  // The second write has the same content and size, so it needs a different time to be noticed.
  await new Promise((resolve) => setTimeout(resolve, 5));
  await lay(bytes);
  expect(await inspectModelAvailability(model)).toMatchObject({ downloaded: true, complete: false });
  await ensureModelAvailability(model);
  expect(phone.calls('files.open')).toHaveLength(2);
});

test('a file too long or with other content is replaced', async () => {
  // The first is one byte too long and fails on size; the second has the right length but zeros
  // inside, and fails on the digest.
  for (const wrong of [madeUpModel(bytes.length + 1), new Uint8Array(bytes.length)]) {
    await lay(wrong);
    server.current.modelHost.sent = [];
    await ensureModelAvailability(modelWith());
    // The new download starts at byte zero, so nothing of the wrong file is reused.
    expect(server.current.modelHost.sent[0]).toEqual([0, PIECE - 1]);
  }
});

test('an unreadable file is told apart from a wrong one, and no proof is left', async () => {
  await lay(bytes);
  const model = modelWith();
  // Reading breaks while hashing. That must reject, because counting it as a mismatch would have a
  // possibly good file replaced.
  phone.fail('files.read', new Error('broken card'));
  await expect(ensureModelAvailability(model)).rejects.toThrow('Could not read a.litertlm for checksum verification.');
  expect([...phone.keyValues.keys()].some((key) => key.startsWith(MODEL_VERIFICATION_STATE_KEY_PREFIX))).toBe(false);
});

test('a file of unknown size comes in the background, and goes on after a pause', async () => {
  // Without a size the file cannot be split into checked ranges, so the download takes the
  // background path.
  const model = modelWith({ sizeBytes: undefined });
  // The answer takes longer than the 20 ms before the pause, so the transfer is still open when it
  // is paused.
  server.current.disturb({ path: '/models', delay: 50 });
  const paused = expect(ensureModelAvailability(model)).rejects.toMatchObject({ name: 'ModelDownloadPausedError' });
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(await pauseActiveModelDownload()).toBe(true);
  await paused;
  server.current.calm();
  await ensureModelAvailability(model);
  // The total comes from the file on disk, as the entry states none.
  expect(await inspectModelAvailability(model)).toMatchObject({ complete: true, totalBytes: bytes.length });
});

test('a record for another address is worth nothing', async () => {
  const model = modelWith();
  server.current.modelHost.troubles = ['well', 'cut'];
  await expect(ensureModelAvailability(model)).rejects.toThrow();
  // The record survives the file: its progress still makes the state partial, but no bytes are
  // left to continue from.
  await files.remove(path);
  expect(await inspectModelAvailability(model)).toMatchObject({ partial: true, resumable: false });
  // The address differs from the recorded one, so reading the record discards it, as the last
  // check confirms.
  expect(await inspectModelAvailability(modelWith({ downloadUrl: 'https://elsewhere.invalid/a' }))).toMatchObject({
    partial: false,
    receivedBytes: 0,
  });
  expect([...phone.keyValues.keys()].some((key) => key.startsWith(MODEL_DOWNLOAD_STATE_KEY_PREFIX))).toBe(false);
});

test('names that lead elsewhere make no path', () => {
  const model = modelWith();
  expect(() => resolveFilePath(model, { fileName: '..' })).toThrow('Local model file identity is invalid.');
  // Each change puts a slash into one part of the path, which would add or move a folder.
  for (const change of [{ id: 'a/.b' }, { storageDir: '/manifests' }, { manifestId: 'a/b' }]) {
    expect(() => resolveFilePath({ ...model, ...change }, model.files[0])).toThrow(
      'Local model storage identity is invalid.',
    );
  }
  expect(() => resolveModelFilePath(model, 'b.litertlm')).toThrow('File b.litertlm is not part of model');
});

test('a large file is checked a piece at a time', async () => {
  const ONE_GB = 1024 ** 3;
  let most = 0;
  const handle = {
    read: async (length: number) => {
      // The largest request is kept, to show that the file is not asked for in one go. The same
      // array is handed out each time, so the test itself does not use a gigabyte.
      most = Math.max(most, length);
      return piece.subarray(0, length);
    },
    close: jest.fn(),
  };
  const piece = new Uint8Array(PIECE);
  jest.spyOn(files, 'open').mockResolvedValueOnce(handle);
  const before = process.memoryUsage().arrayBuffers;
  // One gigabyte in pieces of 4 MiB makes 256 reads.
  await sha256FileInChunks('big', ONE_GB);
  expect(most).toBe(PIECE);
  // Growth must stay under 16 MiB, far below the size of the file.
  expect(process.memoryUsage().arrayBuffers - before).toBeLessThan(4 * PIECE);
  expect(handle.close).toHaveBeenCalled();
  await expect(sha256FileInChunks('big', -1)).rejects.toThrow('Invalid model checksum bounds.');
});

// Covers case and outer spaces, a single byte, an unknown total, a reversed range, an end beyond
// the last index and a missing total.
test.each([
  ['bytes 0-9/10', { start: 0, end: 9, total: 10 }],
  [' BYTES  5-5/* ', { start: 5, end: 5, total: undefined }],
  ['bytes 5-4/10', null],
  ['bytes 0-10/10', null],
  ['bytes 0-9', null],
  [null, null],
])('%s', (header, range) => {
  expect(parseContentRange(header)).toEqual(range);
});
