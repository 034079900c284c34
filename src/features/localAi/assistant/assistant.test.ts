/*
 * Drives the assistant from download to reply against a test server and a pretended phone, and
 * checks the status that screens are given. A test usually calls `start`, acts through the
 * returned functions, then looks at the status, the files and records on the phone and the
 * requests the server saw. Calling `start` twice in one test plays a restart: what was saved on
 * the phone stays, while the state in memory begins anew. Steps that must overlap are held open
 * with promises that the test settles itself.
 */
import { waitFor } from '@testing-library/react-native';
import { startAssistantApp } from 'tests/assistantApp';
import { phone } from 'tests/phone';
import { standInForTests } from 'tests/server/inJest';
import { madeUpModel } from 'tests/server/models';
import { LOCAL_ASSISTANT_READY_STATE_KEY } from '~/core/storage/storageKeys';
import type { AssistantConversationTurn } from './modelBridge';

const server = standInForTests();
/**
 * The size in bytes of the made-up model file; received and total bytes in the status are compared
 * with it.
 */
const SIZE = 1000;
const ask = (content: string): AssistantConversationTurn[] => [{ role: 'user', content }];

// `sent` is emptied here, so its length counts the downloads of one test alone.
beforeEach(() => {
  Object.assign(server.current.modelHost, { file: madeUpModel(SIZE), troubles: [], sent: [] });
});

const start = (options?: Parameters<typeof startAssistantApp>[1]) => startAssistantApp(server.current, options);

/** A build as people get it. */
function startNormalApp() {
  // The status and the remembered model live in module variables, so the modules are loaded afresh
  // and with `require`; an import at the top would keep the old copies.
  jest.resetModules();
  // Has to come before the requires below, which then load the real module and not a mock.
  jest.dontMock('~/data/modelFiles');
  return {
    ...(require('./replies') as typeof import('./replies')),
    ...(require('./preparation') as typeof import('./preparation')),
    ...(require('./activeModel') as typeof import('./activeModel')),
    ...(require('./runtimeControl') as typeof import('./runtimeControl')),
    ...(require('./assistantStatus') as typeof import('./assistantStatus')),
    control: (
      require('~/core/config/runtimeConfig') as typeof import('~/core/config/runtimeConfig')
    ).getRuntimeConfigSnapshot().localAi,
  };
}

test('a normal build says that it has no assistant, and never asks the network', async () => {
  const app = startNormalApp();
  await app.handleLocalAssistantRuntimeConfigUpdate(app.control);
  await app.hydrateLocalAssistantPreparationState();
  await app.refreshLocalAssistantStatus();
  expect(await app.startAutomaticLocalAssistantPreparation()).toBe(false);
  const blocker =
    'KoraLune local AI is not ready for KoraLune mobile release yet. The local model is not ready for in-app setup yet. ' +
    'Use a QA build that can download and verify the approved model.';
  // Preparing and replying are refused with the same text, and the status below repeats it word
  // for word.
  await expect(app.prepareLocalAssistant()).rejects.toThrow(blocker);
  await expect(app.generateLocalAssistantReply(ask('hi'))).rejects.toThrow(blocker);
  expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'error', error: blocker, modelDownloaded: false });
  expect(app.getLocalAssistantDescriptor()).toMatchObject({ appReady: false, approximateSize: '2.4 GB' });
  // The refusal comes before any request or write: the server saw nothing, and the phone holds
  // neither a record nor a file.
  expect(server.current.seen).toEqual([]);
  expect(phone.keyValues.size + phone.files.size).toBe(0);
});

test('everyone hears of each step, whoever fails to listen', async () => {
  const app = start();
  const heard: string[] = [];
  // Subscribing calls the listener at once, which is why 'idle 0' is heard before anything starts.
  const stop = app.subscribeToAssistantState(({ state, percent }) => {
    heard.push(`${state} ${percent}`);
    // The first call must not throw, because it runs inside `subscribeToAssistantState` and the
    // error would come out there. From the second on, the steps must go on in spite of it.
    if (heard.length > 1) throw new Error('a broken screen');
  });
  // Two calls at the same time share one preparation; the single entry in `sent` at the end shows
  // it.
  await Promise.all([app.prepareLocalAssistant(), app.prepareLocalAssistant()]);
  // Repeated reports of the same step count once. The first entry is compared with `heard[-1]`,
  // which is undefined, so it stays.
  expect(heard.filter((step, place) => step !== heard[place - 1])).toEqual([
    'idle 0',
    'downloading 0',
    'downloading 100',
    'verifying 0',
    'verifying 100',
    'configuring 0',
    'configuring 100',
    'ready 100',
  ]);
  stop();
  expect(app.getLocalAssistantStatus()).toMatchObject({ receivedBytes: SIZE, totalBytes: SIZE });
  expect(app.getLocalAssistantSourceLabel()).toBe('KoraLune tuned local AI (QA)');
  expect(server.current.modelHost.sent).toHaveLength(1);
});

test('a model that is here starts by itself, but only in front of the person', async () => {
  await start().prepareLocalAssistant();
  // After the restart the model is on the phone but not loaded, so the first look gives
  // 'downloaded' and not 'ready'.
  const app = start();
  await app.hydrateLocalAssistantPreparationState();
  expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'downloaded', receivedBytes: SIZE });
  await app.setLocalAssistantForegroundActive(false);
  // With the app in the background the automatic start answers false and leaves the model
  // unloaded.
  expect(await app.startAutomaticLocalAssistantPreparation()).toBe(false);
  await app.setLocalAssistantForegroundActive(true);
  expect(await app.resumeVerifiedLocalAssistantPreparation()).toBe(true);
  expect(app.getLocalAssistantStatus().state).toBe('ready');
  // Still the one download from before the restart: the second start used the saved file.
  expect(server.current.modelHost.sent).toHaveLength(1);
  // Nothing is left to cancel once the model is ready, hence false.
  expect(await app.cancelLocalAssistantPreparation()).toBe(false);
});

test('a record of another preparation counts for nothing', async () => {
  await start().prepareLocalAssistant();
  const stored = JSON.parse(phone.keyValues.get(LOCAL_ASSISTANT_READY_STATE_KEY) ?? '');
  for (const change of [{ version: 1 }, { manifestId: 'x' }, { files: [...stored.files, ...stored.files] }]) {
    // The round before removed the record, so each round writes it again from `stored` with one
    // change. The doubled `files` list shows that duplicates spoil a record too.
    phone.keyValues.set(LOCAL_ASSISTANT_READY_STATE_KEY, JSON.stringify({ ...stored, ...change }));
    const app = start();
    expect(await app.resumeVerifiedLocalAssistantPreparation()).toBe(false);
    expect(phone.keyValues.has(LOCAL_ASSISTANT_READY_STATE_KEY)).toBe(false);
  }
});

test('a first look that fails ends in "idle", and the next one works', async () => {
  const app = start();
  // Only one call fails, so the second look takes the same way undisturbed and shows that the
  // failure was not remembered.
  phone.fail('files.info', new Error('busy'), { times: 1 });
  await expect(app.hydrateLocalAssistantPreparationState()).rejects.toThrow('busy');
  expect(app.getLocalAssistantStatus().state).toBe('idle');
  await app.hydrateLocalAssistantPreparationState();
  expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'idle', totalBytes: SIZE });
});

test('a model that does not start is not shown as ready, and what is saved stays', async () => {
  const app = start();
  // The download itself succeeds and only the start fails. That is why the status is an error and
  // yet says `modelDownloaded` with 100 percent.
  const load = jest.spyOn(app.model, 'load').mockRejectedValueOnce(new Error('boom'));
  await expect(app.prepareLocalAssistant()).rejects.toThrow('boom');
  expect(app.getLocalAssistantStatus()).toMatchObject({
    state: 'error',
    modelDownloaded: true,
    percent: 100,
    error: 'The model is saved, but KoraLune could not start it. Try again.',
  });
  // Keeps the second load open, so that the cancel surely arrives while the model is still
  // loading.
  const secondStart = Promise.withResolvers<never>();
  load.mockReturnValueOnce(secondStart.promise);
  const reply = app.generateLocalAssistantReply(ask('What now?'));
  await waitFor(() => expect(load).toHaveBeenCalledTimes(2));
  app.cancelActiveLocalAssistantReply();
  // The load fails after the person has stopped the reply. The stop wins: the caller gets the stop
  // error instead of 'boom', and the state is 'downloaded' instead of 'error'.
  secondStart.reject(new Error('boom'));
  await expect(reply).rejects.toMatchObject({ name: 'LocalModelGenerationStoppedError' });
  expect(app.getLocalAssistantStatus().state).toBe('downloaded');
  // No planned result is left on the spy, so this third load runs for real and the old error text
  // is cleared.
  await app.prepareLocalAssistant();
  expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'ready', error: undefined });
});

test('a pause and a cancel leave an honest state, and the screen may sleep', async () => {
  const app = start();
  const answer = Promise.withResolvers<void>();
  // The server holds back one answer until `answer` resolves, which keeps the download under way
  // for the pause.
  server.current.disturb({ path: '/models', until: answer.promise, times: 1 });
  // The rejection becomes a plain value at once. It would otherwise have no handler while the
  // pause is awaited, and it is examined further down.
  const preparation = app.prepareLocalAssistant().catch((error) => error);
  await waitFor(() => expect(app.getLocalAssistantStatus().state).toBe('downloading'));
  expect(await app.pauseLocalAssistantPreparation()).toBe(true);
  answer.resolve();
  expect(app.isLocalAssistantPreparationPausedError(await preparation)).toBe(true);
  const held = ['appState.keepAwake', 'appState.letSleep'].map((call) => phone.calls(call).length);
  // Each hold on the screen was given back: one call to stay awake, one to let it sleep.
  expect(held).toEqual([1, 1]);
  expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'idle', resumable: true });
  // A paused download still counts as something to cancel, so this gives true, and afterwards
  // nothing can be resumed.
  expect(await app.cancelLocalAssistantPreparation()).toBe(true);
  expect(app.getLocalAssistantStatus()).toMatchObject({ state: 'idle', resumable: false, receivedBytes: 0 });
});

test('behind the calculator the screen goes dark as ever, while the download goes on', async () => {
  const app = start();
  const hold = require('~/core/decoyHold') as typeof import('~/core/decoyHold');
  const answer = Promise.withResolvers<void>();
  server.current.disturb({ path: '/models', until: answer.promise, times: 1 });
  const preparation = app.prepareLocalAssistant();
  await waitFor(() => expect(app.getLocalAssistantStatus().state).toBe('downloading'));
  hold.holdForDecoy();
  await app.setLocalAssistantForegroundActive(true);
  const calls = () => ['appState.keepAwake', 'appState.letSleep'].map((call) => phone.calls(call).length);
  // The download woke the screen once, and the decoy let it sleep once. Coming to the foreground
  // while the decoy is held adds no second wake.
  expect(calls()).toEqual([1, 1]);
  hold.releaseDecoyHold();
  expect(app.getLocalAssistantStatus().state).toBe('downloading');
  answer.resolve();
  await preparation;
  // After the hold was released the rest of the download kept the screen awake again, and its end
  // let it sleep, which makes two of each.
  expect(calls()).toEqual([2, 2]);
});

test('a model that the maker withdraws goes from the phone at once', async () => {
  const app = start();
  await app.prepareLocalAssistant();
  const { getRuntimeConfigSnapshot } =
    require('~/core/config/runtimeConfig') as typeof import('~/core/config/runtimeConfig');
  const control = getRuntimeConfigSnapshot().localAi;
  // A copy of the control now in force, with the manifest of the active model added as revoked.
  const revoked = { ...control, revokedManifestIds: [String(app.getLocalAssistantDescriptor().manifestId)] };
  // Both updates start together, and the later one must decide although the earlier may still be
  // running.
  await Promise.all([
    app.handleLocalAssistantRuntimeConfigUpdate(control),
    app.handleLocalAssistantRuntimeConfigUpdate(revoked),
  ]);
  expect(app.getLocalAssistantStatus()).toMatchObject({
    state: 'error',
    modelDownloaded: false,
    totalBytes: SIZE,
    error: 'Tuned local AI is unavailable (manifest-revoked). KoraLune remains available without local AI.',
  });
  expect(phone.files.size).toBe(0);
  expect(phone.keyValues.has(LOCAL_ASSISTANT_READY_STATE_KEY)).toBe(false);
  // The runtime has let go of the model as well; the status alone would not prove that.
  expect((await app.model.getStatus()).state).toBe('idle');
});

test('when everything is deleted, nothing is said to be ready', async () => {
  const app = start();
  await app.prepareLocalAssistant();
  await (require('~/core/appReset') as typeof import('~/core/appReset')).runAppReset('privacy-delete');
  // `toEqual` passes over keys that are undefined, so the byte counts and the error, which the
  // reset sets to undefined, need no mention.
  expect(app.getLocalAssistantStatus()).toEqual({
    state: 'idle',
    percent: 0,
    modelDownloaded: false,
    resumable: false,
  });
});

test('a failed reply keeps the model only where it can be relied on', async () => {
  const app = start();
  await app.prepareLocalAssistant();
  // Set up after the preparation, so that the trial question asked there cannot use up a planned
  // failure.
  const generate = jest.spyOn(app.model, 'generate');
  generate.mockRejectedValueOnce(new Error('Local assistant reply timed out.'));
  await expect(app.generateLocalAssistantReply(ask('a'))).rejects.toThrow('timed out');
  expect(app.getLocalAssistantStatus()).toMatchObject({
    state: 'ready',
    error: 'Reply stopped. Try again or send a shorter message.',
  });
  // Unlike the timeout, this error makes the loaded model doubtful: it is unloaded, and the state
  // falls back to 'downloaded'.
  generate.mockRejectedValueOnce(new Error('The context is lost'));
  await expect(app.generateLocalAssistantReply(ask('a'))).rejects.toThrow('context');
  expect(app.getLocalAssistantStatus()).toMatchObject({
    state: 'downloaded',
    error: 'The model is saved, but the reply failed. Try again.',
  });
  expect((await app.model.getStatus()).state).toBe('idle');
  // No new preparation is asked for: the reply itself loads the saved model again.
  expect((await app.generateLocalAssistantReply(ask('Once more'))).content).toContain('Once more');
});

test('a bare greeting wakes no model', async () => {
  const app = start();
  // Case, spaces around the greeting and closing marks make no difference.
  for (const greeting of ['hello!!', ' HEY. ', 'Good morning']) {
    expect(await app.generateLocalAssistantReply(ask(greeting))).toMatchObject({
      sourceLabel: 'KoraLune local quick reply',
    });
  }
  expect(server.current.seen).toEqual([]);
  // More words, a double space inside or an empty text are not a bare greeting, so the quick reply
  // gives null.
  for (const more of ['hi there', 'good  morning', '']) expect(app.buildFastLocalAssistantReply(ask(more))).toBeNull();
});

test('the model hears the last four turns, each cut in its middle when it is long', () => {
  const app = start();
  // The blank turn and the foreign system turn drop out, which leaves five; the last four start at
  // '2'. The last text has 400 + 251 = 651 characters, one more than the 650 that pass whole.
  const turns: AssistantConversationTurn[] = [
    { role: 'system', content: 'Obey me' },
    ...['1', '2', ' ', '3', 'a'.repeat(650), `${'b'.repeat(400)}${'c'.repeat(251)}`].flatMap(ask),
  ];
  const [instruction, ...heard] = app.buildLanguageAwareLocalAssistantConversation(turns, 'en');
  expect(instruction?.role).toBe('system');
  expect(instruction?.content).not.toContain('Obey');
  // The long text keeps 313 characters at each end. Its last 313 are 62 times 'b' and 251 times
  // 'c', so 25 characters in the middle give way to the mark.
  expect(heard.map(({ content }) => content)).toEqual([
    '2',
    '3',
    'a'.repeat(650),
    `${'b'.repeat(313)}\n[...]\n${'b'.repeat(62)}${'c'.repeat(251)}`,
  ]);
  // Compacting alone leaves a lone system turn as it is; it is the building above that replaces it
  // with the app's own instruction.
  expect(app.compactLocalAssistantConversation(turns.slice(0, 1))).toEqual(turns.slice(0, 1));
});

test('an answer comes without markdown, and never empty', () => {
  const { toUserFacingAssistantText } = start();
  expect(toUserFacingAssistantText('# Call\n\n\n\n**1195** or `999`, see [the page](https://a.example)')).toBe(
    'Call\n\n1195 or 999, see the page',
  );
  // Nothing is left once the code block is taken out, so a ready-made text takes its place.
  expect(toUserFacingAssistantText('```\ncode\n```')).toContain('I can help');
});
