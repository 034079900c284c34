// A test build's assistant, from nothing to an answer, the way a phone in a matatu gets there.
import { startAssistantApp } from 'tests/assistantApp';
import { phone } from 'tests/phone';
import { standInForTests } from 'tests/server/inJest';
import { madeUpModel } from 'tests/server/models';

/**
 * The expected offsets and byte counts below are multiples of this size. The default file of 2 *
 * PIECE + 5 bytes therefore ends in a piece of just 5 bytes.
 */
const PIECE = 4 * 1024 ** 2;
const server = standInForTests();
const question = [{ role: 'user', content: 'Where can I get care?' }] as const;

beforeEach(() => {
  // Each test starts with a fresh file, no planned troubles and an empty list of what was sent.
  Object.assign(server.current.modelHost, { file: madeUpModel(2 * PIECE + 5), troubles: [], sent: [] });
});

/**
 * Fetches of closed apps stay pending until all tests are over. Rejecting one earlier would wake
 * the abandoned run in the middle of a later test.
 */
const closedLines: (() => void)[] = [];
afterAll(() => {
  for (const end of closedLines) end();
});

/** The app is closed while a piece is on its way: nothing of that run happens any more. */
async function closeWhileFetching(app: ReturnType<typeof startAssistantApp>) {
  // The real fetch is put aside for one that never answers by itself. Its first call shows that a
  // piece is being asked for, and then the real one returns for the next app.
  const { fetch } = globalThis;
  const isClosed = new Promise<void>((resolve) => {
    globalThis.fetch = () => {
      resolve();
      return new Promise((_, reject) => closedLines.push(() => reject(new Error('closed'))));
    };
  });
  // Not awaited, because this run can't end before afterAll. The empty catch takes its late
  // rejection.
  app.prepareLocalAssistant().catch(() => undefined);
  await isClosed;
  globalThis.fetch = fetch;
}

test('ten lost lines, two closed apps and a full phone cost no byte that was kept', async () => {
  const { modelHost } = server.current;
  modelHost.file = madeUpModel(12 * PIECE + 12345);
  let app = startAssistantApp(server.current);
  for (let lost = 0; lost < 10; lost += 1) {
    // One request goes well and the next breaks, so each round adds exactly one piece.
    modelHost.troubles = ['well', 'break'];
    await expect(app.prepareLocalAssistant()).rejects.toThrow();
    expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'error', modelDownloaded: false, resumable: true });
    // True for lost = 2 and lost = 6, so the app is closed with 3 and then 7 pieces kept. The new
    // app has to find that number on the phone.
    if (lost % 4 === 2) {
      await closeWhileFetching(app);
      app = startAssistantApp(server.current);
      await app.hydrateLocalAssistantPreparationState();
      expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'idle', receivedBytes: (lost + 1) * PIECE });
    }
  }
  const files = require('~/phone/files').files as typeof import('~/phone/files').files;
  // Two pieces and 12345 bytes are still to come, so room for one piece is too little. The ten
  // kept pieces must survive the refusal.
  const room = jest.spyOn(files, 'freeBytes').mockResolvedValue(PIECE);
  await expect(app.prepareLocalAssistant()).rejects.toThrow('Not enough device storage');
  expect(app.getLocalAssistantStatus()).toMatchObject({
    error: 'Not enough storage: There is not enough free storage for the AI model. Free up space, then resume.',
    receivedBytes: 10 * PIECE,
  });
  room.mockRestore();

  const percents: number[] = [];
  await app.prepareLocalAssistant((percent) => percents.push(percent));
  expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'ready', percent: 100, modelDownloaded: true });
  const starts = modelHost.sent.map(([first]) => first);
  // The file makes 13 pieces, the last of 12345 bytes. A piece sent twice would show up as a
  // repeated offset.
  expect(starts).toEqual(Array.from({ length: 13 }, (_, piece) => piece * PIECE));
  // Ten pieces are about 83 percent of the file, so a first figure above 70 shows that the count
  // did not restart at zero.
  expect(percents[0]).toBeGreaterThan(70);

  expect((await app.generateLocalAssistantReply(question)).content).toContain('Where can I get care?');
}, 60_000);

test('one flipped bit is found, and the file goes', async () => {
  const app = startAssistantApp(server.current);
  server.current.modelHost.troubles = ['well', 'flip'];
  await expect(app.prepareLocalAssistant()).rejects.toThrow('Checksum mismatch');
  expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'error', modelDownloaded: false, receivedBytes: 0 });
  // Unlike after a lost line, nothing is kept here: a file with a wrong checksum can't be resumed,
  // so the next run fetches it anew.
  expect([...phone.files.keys()]).toEqual([]);
  await app.prepareLocalAssistant();
  expect(app.getLocalAssistantStatus().state).toBe('ready');
});

test('an answer stops in the middle, and the model stays ready', async () => {
  const app = startAssistantApp(server.current, { writingMs: 30 });
  await app.prepareLocalAssistant();
  const reply = app.generateLocalAssistantReply(question);
  // The wait of 10 ms is shorter than writingMs, so the stop meets a reply that is still being
  // written.
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(app.cancelActiveLocalAssistantReply()).toBe(true);
  await expect(reply).rejects.toMatchObject({ name: 'LocalModelGenerationStoppedError' });
  expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'ready', error: undefined });
  expect((await app.generateLocalAssistantReply(question)).content).toContain('care');
});
