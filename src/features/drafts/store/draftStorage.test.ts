import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME, rotateLocalEncryptionKey } from '~/core/storage/localDataKey';
import { DRAFT_STORAGE_KEY, DRAFT_UNREADABLE_FALLBACK_KEY } from '~/core/storage/storageKeys';
import { database } from '~/phone/database';
import { removeLeftFiles } from '../files/leftFiles';
import type { EvidenceMediaFile } from '../record/draftRecord';
import { type DraftChangeEvent, DraftUnreadableError, DraftWritesPausedError, draftStorage } from './draftStorage';
import { LocalDraftDatabase } from './localDraftDatabase';

const isFirstKey = (name: unknown) => name === DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME;
const EVIDENCE = `${phone.documents}koralune-evidence/`;

function evidence(name: string, uri = EVIDENCE + name): EvidenceMediaFile {
  phone.files.set(uri, new Uint8Array([1]));
  return { id: name, type: 'photo', uri, fileName: name, size: 1, timestamp: new Date() };
}

function listen() {
  const events: DraftChangeEvent[] = [];
  draftStorage.subscribe((event) => events.push(event));
  return events;
}

/** While the app was closed. */
function loseFirstKey() {
  const items = [...phone.secureItems.keys()].filter((item) => isFirstKey(item.split('/')[1]));
  for (const item of items) phone.secureItems.delete(item);
  restart();
}

const storedIds = async () => (await draftStorage.getAllDrafts()).map(({ id }) => id);

async function whatLiesOnThePhone(): Promise<string> {
  const rows = await new LocalDraftDatabase().getAllDraftRows();
  return JSON.stringify([rows, ...phone.keyValues]);
}

beforeEach(restart);
afterEach(() => jest.restoreAllMocks());

describe.each(['the database', 'the key-value store'])('in %s', (place) => {
  const isDatabase = place === 'the database';
  beforeEach(() => {
    if (!isDatabase) jest.spyOn(database, 'open').mockResolvedValue(null);
  });

  test('a draft is the same after a restart, and nobody can read it without the key', async () => {
    const saved = await draftStorage.saveDraft({
      id: 'a',
      incidentDescription: 'He followed me',
      followUpAnswers: { coreContext: 'driver_or_staff' },
      mediaFiles: [evidence('evidence-1.jpg')],
      privacySettings: { blurFaces: true, removeMetadata: false, encryptFiles: false },
      textEvidence: undefined,
    });
    expect(saved).toMatchObject({ status: 'draft', autoSaveEnabled: true, createdAt: saved.updatedAt });
    expect(saved.mediaFiles?.[0]?.privacyStatus?.faceBlur.status).toBe('requested');
    restart();
    expect(await draftStorage.getDraft('a')).toStrictEqual(saved);
    expect(await draftStorage.getDraft('b')).toBeNull();
    expect(await whatLiesOnThePhone()).not.toMatch(/followed|driver|evidence-1/);
  });

  test('two writers at the same moment both find their words', async () => {
    const events = listen();
    phone.delay('keyValueStore.get', 2);
    await Promise.all([
      draftStorage.saveDraft({ id: 'a', incidentDescription: 'He followed me' }),
      draftStorage.saveDraft({ id: 'a', impactSummary: 'I walk now' }),
    ]);
    expect(await draftStorage.getDraft('a')).toMatchObject({
      incidentDescription: 'He followed me',
      impactSummary: 'I walk now',
    });
    const save = { type: 'save', draftId: 'a' };
    expect(events).toEqual([save, save]);
  });

  test('an old copy takes nothing away, but whoever names a field can empty it', async () => {
    const photo = evidence('evidence-1.jpg');
    await draftStorage.saveDraft({ id: 'a', patterns: ['stalking'], impactSummary: 'Afraid', mediaFiles: [photo] });
    const old = { id: 'a', patterns: [], mediaFiles: [evidence('evidence-2.jpg')] };
    await draftStorage.saveDraft(old, { explicitKeys: new Set() });
    expect(await draftStorage.getDraft('a')).toMatchObject({ patterns: ['stalking'], mediaFiles: [{ id: photo.id }] });
    await draftStorage.saveDraft({ id: 'a', patterns: [], impactSummary: undefined, status: undefined });
    const emptied = await draftStorage.getDraft('a');
    expect(emptied).toMatchObject({ patterns: [], status: 'draft' });
    expect(emptied).not.toHaveProperty('impactSummary');
  });

  test('only a draft that exists is changed by whoever may not create one', async () => {
    const events = listen();
    expect(await draftStorage.saveExistingDraft({ id: 'a', status: 'closed' })).toBeNull();
    const update = jest.fn(() => null);
    expect(await draftStorage.updateExistingDraft('a', update)).toBeNull();
    expect(update).not.toHaveBeenCalled();
    expect(await storedIds()).toEqual([]);
    const { updatedAt } = await draftStorage.saveDraft({ id: 'a', textEvidence: 'A note' });
    expect(await draftStorage.updateExistingDraft('a', update)).toBeNull();
    expect(await draftStorage.getDraft('a')).toMatchObject({ updatedAt });
    const updated = await draftStorage.updateExistingDraft('a', ({ textEvidence }) => ({
      textEvidence: `${textEvidence}, and more`,
    }));
    expect(updated?.textEvidence).toBe('A note, and more');
    expect(events).toHaveLength(2);
  });

  test('an autosave that finds nothing new writes nothing', async () => {
    const saved = await draftStorage.saveDraft({ id: 'a', incidentDescription: 'He followed me' });
    const events = listen();
    const before = await whatLiesOnThePhone();
    const autoSave = { ...saved, updatedAt: new Date(), lastAutoSave: new Date() };
    expect(await draftStorage.saveExistingDraft(autoSave, { explicitKeys: new Set() })).toEqual(saved);
    expect(await whatLiesOnThePhone()).toBe(before);
    expect(events).toEqual([]);
    await draftStorage.saveExistingDraft({ ...autoSave, impactSummary: 'Afraid' }, { explicitKeys: new Set() });
    expect(await draftStorage.getDraft('a')).toMatchObject({ lastAutoSave: autoSave.lastAutoSave });
  });

  test('the newest unfinished draft is the active one', async () => {
    expect(await draftStorage.getActiveDraftId()).toBeNull();
    jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'], now: 1_000 });
    for (const id of ['a', 'b', 'c']) {
      jest.advanceTimersByTime(1_000);
      await draftStorage.saveDraft({ id });
    }
    expect(draftStorage.getCachedActiveDraftId()).toBe('c');
    await draftStorage.saveDraft({ id: 'c', status: 'closed' });
    expect(draftStorage.getCachedActiveDraftId()).toBeNull();
    // Changed at the same moment: the remembered one decides, also after a restart.
    await draftStorage.saveDraft({ id: 'a' });
    await draftStorage.saveDraft({ id: 'b' });
    await draftStorage.setActiveDraftId('a');
    jest.useRealTimers();
    restart();
    expect(await draftStorage.getActiveDraftId()).toBe('a');
    expect(await whatLiesOnThePhone()).not.toContain('"a"]');
    await draftStorage.deleteDraft('a');
    expect(await draftStorage.getActiveDraftId()).toBe('b');
  });

  test('a deleted draft takes along the evidence that only it used', async () => {
    const [own, shared] = [evidence('evidence-1.jpg'), evidence('evidence-2.jpg')];
    const elsewhere = evidence('x', `${phone.cache}evidence-3.jpg`);
    const below = evidence('y', `${EVIDENCE}other/evidence-4.jpg`);
    await draftStorage.saveDraft({ id: 'a', mediaFiles: [own, shared, elsewhere, below] });
    await draftStorage.saveDraft({ id: 'b', mediaFiles: [shared] });
    const events = listen();
    phone.fail('files.remove', new Error('disk busy'), { times: 1 });
    await draftStorage.deleteDraft('a');
    expect(await storedIds()).not.toContain('a');
    restart();
    await removeLeftFiles();
    await draftStorage.deleteDraft('never there');
    expect([...phone.files.keys()]).toEqual([shared.uri, elsewhere.uri, below.uri]);
    expect(await storedIds()).toEqual(['b']);
    expect(events.map(({ type }) => type)).toEqual(['delete', 'delete']);
  });

  test('while everything is being deleted nobody writes', async () => {
    await draftStorage.saveDraft({ id: 'a' });
    const queued = draftStorage.saveDraft({ id: 'b' });
    draftStorage.beginPrivacyDelete();
    draftStorage.beginPrivacyDelete();
    await expect(queued).rejects.toBeInstanceOf(DraftWritesPausedError);
    await draftStorage.clearAll({ purgeSqliteRemnants: true });
    draftStorage.endPrivacyDelete();
    await expect(draftStorage.saveDraft({ id: 'b' })).rejects.toThrow('paused');
    expect(await storedIds()).toEqual([]);
    draftStorage.endPrivacyDelete();
    await draftStorage.saveDraft({ id: 'b' });
    expect(await storedIds()).toEqual(['b']);
  });

  test('a write that fails tells its caller, changes nothing and holds nobody up', async () => {
    const saved = await draftStorage.saveDraft({ id: 'a', textEvidence: 'A note' });
    const events = listen();
    phone.fail(isDatabase ? 'database.run' : 'keyValueStore.set', new Error('disk full'), { times: 1 });
    const [failed] = await Promise.allSettled([
      draftStorage.saveDraft({ id: 'a', textEvidence: 'Another' }),
      draftStorage.waitForPendingWrites(),
    ]);
    expect(failed).toMatchObject({ status: 'rejected', reason: new Error('disk full') });
    expect(await draftStorage.getDraft('a')).toEqual(saved);
    expect(events).toEqual([]);
  });

  test('replacing all drafts stores them as they are', async () => {
    await draftStorage.saveDraft({ id: 'a' });
    const restored = { id: 'b', createdAt: new Date(1), updatedAt: new Date(2) };
    await draftStorage.setDrafts([restored]);
    expect(await draftStorage.getAllDrafts()).toEqual([restored]);
  });

  describe('when the keystore fails', () => {
    beforeEach(async () => {
      await draftStorage.saveDraft({ id: 'a', incidentDescription: 'He followed me', createdAt: new Date(1) });
    });
    const busy = () => {
      restart();
      phone.fail('secureStore.get', new Error('keystore busy'));
    };

    test('a moment of it costs nothing', async () => {
      busy();
      await expect(draftStorage.getAllDrafts()).rejects.toThrow('keystore busy');
      await expect(draftStorage.removeUnreadableDrafts()).rejects.toThrow();
      phone.heal();
      expect(await storedIds()).toEqual(['a']);
      expect(draftStorage.getUnreadableDraftCount()).toBe(0);
    });

    test('for long, new reports go on under a new key, and the old ones come back with theirs', async () => {
      restart();
      phone.fail('secureStore.get', new Error('keystore busy'), { when: isFirstKey });
      for (let reads = 0; reads < 3; reads += 1) await draftStorage.getAllDrafts().catch(() => {});
      expect(await storedIds()).toEqual([]);
      expect([draftStorage.areDraftsOutOfReach(), draftStorage.consumeUnreadableDraftNotice()]).toEqual([true, 0]);
      await draftStorage.saveDraft({ id: 'b' });
      await expect(draftStorage.removeUnreadableDrafts()).rejects.toThrow('out of reach');
      expect(await storedIds()).toEqual(['b']);
      phone.heal();
      restart();
      expect((await storedIds()).sort()).toEqual(['a', 'b']);
      expect(await draftStorage.getDraft('a')).toMatchObject({ incidentDescription: 'He followed me' });
      expect(phone.keyValues.has(DRAFT_UNREADABLE_FALLBACK_KEY)).toBe(false);
    });

    test('and says that the key is lost, a save goes on under a new one at once', async () => {
      restart();
      phone.fail('secureStore.get', new Error('Could not decrypt the value'), {
        when: isFirstKey,
      });
      await draftStorage.saveDraft({ id: 'b' });
      expect(await storedIds()).toEqual(['b']);
    });

    test('what only seems unreadable is not removed', async () => {
      busy();
      for (let reads = 0; reads < 3; reads += 1) await draftStorage.getAllDrafts().catch(() => {});
      await expect(draftStorage.removeUnreadableDrafts()).rejects.toThrow();
      phone.heal();
      restart();
      expect(await storedIds()).toEqual(['a']);
    });
  });

  test('what opens again comes back instead of being removed', async () => {
    await draftStorage.saveDraft({ id: 'a' });
    const items = [...phone.secureItems];
    await rotateLocalEncryptionKey();
    loseFirstKey();
    await draftStorage.saveDraft({ id: 'b' });
    expect(await storedIds()).toEqual(['b']);
    for (const [item, text] of items) phone.secureItems.set(item, text);
    expect(await draftStorage.removeUnreadableDrafts()).toBe(0);
    expect((await storedIds()).sort()).toEqual(['a', 'b']);
  });

  test('unreadable drafts are kept until the person removes them, and so is all evidence', async () => {
    const [theirs, mine] = [evidence('evidence-1.jpg'), evidence('evidence-2.jpg')];
    await draftStorage.saveDraft({ id: 'a', mediaFiles: [theirs] });
    await rotateLocalEncryptionKey();
    loseFirstKey();
    await draftStorage.saveDraft({ id: 'b', mediaFiles: [mine] });
    await draftStorage.deleteDraft('b');
    await draftStorage.setDrafts([]);
    expect(await storedIds()).toEqual([]);
    expect([draftStorage.consumeUnreadableDraftNotice(), draftStorage.consumeUnreadableDraftNotice()]).toEqual([1, 0]);
    expect(phone.files.size).toBe(2);

    const events = listen();
    expect(await draftStorage.removeUnreadableDrafts()).toBe(1);
    expect(await draftStorage.removeUnreadableDrafts()).toBe(0);
    expect(events).toEqual([{ type: 'replace' }]);
    expect(phone.files.size).toBe(0);
    restart();
    await storedIds();
    expect(draftStorage.getUnreadableDraftCount()).toBe(0);
  });
});

test('nothing is written over a draft that cannot be opened', async () => {
  await draftStorage.saveDraft({ id: 'a' });
  const [row] = await new LocalDraftDatabase().getAllDraftRows();
  await rotateLocalEncryptionKey();
  loseFirstKey();
  const refusal = { draftId: 'a', name: 'DraftUnreadableError' };
  await expect(draftStorage.saveDraft({ id: 'a', status: 'closed' })).rejects.toMatchObject(refusal);
  await expect(draftStorage.saveExistingDraft({ id: 'a' })).rejects.toBeInstanceOf(DraftUnreadableError);
  await expect(draftStorage.updateExistingDraft('a', () => ({ status: 'closed' }))).rejects.toMatchObject(refusal);
  expect(await new LocalDraftDatabase().getAllDraftRows()).toEqual([row]);
});

test('while the database does not open, its drafts keep their evidence', async () => {
  const photo = evidence('evidence-1.jpg');
  await draftStorage.saveDraft({ id: 'a', mediaFiles: [photo] });
  phone.keyValues.set(DRAFT_UNREADABLE_FALLBACK_KEY, '["damaged"]');
  restart();
  phone.fail('database.open', new Error('disk busy'));
  await expect(draftStorage.removeUnreadableDrafts()).rejects.toThrow('out of reach');
  phone.heal();
  restart();
  phone.fail('database.open', new Error('disk busy'), { times: 2 });
  expect(await draftStorage.removeUnreadableDrafts()).toBe(1);
  expect([...phone.files.keys()]).toEqual([photo.uri]);
});

test('a database that did not open is looked for again, and brings its drafts back', async () => {
  await draftStorage.saveDraft({ id: 'a', textEvidence: 'He followed me' });
  restart();
  phone.fail('database.open', new Error('disk busy'));
  await expect(draftStorage.getDraft('a')).rejects.toThrow(DraftUnreadableError);
  await draftStorage.saveDraft({ id: 'b' });
  phone.heal();
  const onChange = jest.fn();
  const stopFollowing = draftStorage.subscribe(onChange);
  const now = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 2000);
  expect(await draftStorage.getDraft('a')).toMatchObject({ textEvidence: 'He followed me' });
  expect(await storedIds()).toEqual(['b', 'a']);
  expect(onChange).toHaveBeenCalledWith({ type: 'replace' });
  stopFollowing();
  now.mockRestore();
});

test('a save opens one draft, however many there are', async () => {
  for (const id of ['a', 'b', 'c', 'd']) await draftStorage.saveDraft({ id });
  const opened = phone.calls('crypto.open').length;
  await draftStorage.saveDraft({ id: 'b', status: 'closed' });
  expect(phone.calls('crypto.open')).toHaveLength(opened + 1);
});

test('while nothing can be decrypted, no draft counts as one that never opens again', async () => {
  await draftStorage.saveDraft({ id: 'a' });
  phone.fail('crypto.open', new Error('no answer'));
  await expect(storedIds()).rejects.toThrow('no answer');
  await expect(draftStorage.getDraft('a')).rejects.toThrow('no answer');
  expect(draftStorage.consumeUnreadableDraftNotice()).toBe(0);
  phone.heal();
  expect(await storedIds()).toEqual(['a']);
});

test('deleting many drafts opens each of them twice at most, and spares a photo that is still used', async () => {
  const ids = Array.from({ length: 20 }, (_, number) => `${number}`);
  const shared = evidence('evidence-a.jpg');
  for (const id of ids) await draftStorage.saveDraft({ id, mediaFiles: [shared, evidence(`evidence-${id}.jpg`)] });
  await draftStorage.saveDraft({ id: 'kept', mediaFiles: [shared] });
  const opened = phone.calls('crypto.open').length;
  await Promise.all(ids.map((id) => draftStorage.deleteDraft(id)));
  expect(phone.calls('crypto.open').length - opened).toBeLessThanOrEqual(2 * ids.length);
  expect([...phone.files.keys()]).toEqual([shared.uri]);
});

describe('the list of a phone without a database', () => {
  beforeEach(() => {
    jest.spyOn(database, 'open').mockResolvedValue(null);
  });
  const times = { createdAt: '2026-01-01', updatedAt: '2026-01-02' };

  test('keeps an item that is no draft when it is written anew', async () => {
    const list = [{ id: 'a', ...times }, { words: 'He followed me' }, { id: 'c', ...times }];
    phone.keyValues.set(DRAFT_STORAGE_KEY, JSON.stringify(list));
    expect(await storedIds()).toEqual(['a', 'c']);
    expect(draftStorage.getUnreadableDraftCount()).toBe(1);
    expect(await whatLiesOnThePhone()).not.toContain('followed');
    await draftStorage.saveDraft({ id: 'b' });
    const [entry] = JSON.parse(phone.keyValues.get(DRAFT_UNREADABLE_FALLBACK_KEY) ?? '');
    expect(entry).toMatchObject({ aad: DRAFT_UNREADABLE_FALLBACK_KEY, fp: expect.stringMatching(/#1$/) });
    expect(await whatLiesOnThePhone()).not.toContain('followed');
    await storedIds();
    expect(draftStorage.getUnreadableDraftCount()).toBe(1);
  });

  test('counts as damaged after three reads, and is set aside before a new one is written', async () => {
    await draftStorage.saveDraft({ id: 'a' });
    const payload = phone.keyValues.get(DRAFT_STORAGE_KEY) ?? '';
    restart();
    phone.fail('crypto.open', new Error('bad tag'), { when: (_, sealed) => payload.includes(String(sealed)) });
    await expect(storedIds()).rejects.toThrow('bad tag');
    await expect(storedIds()).rejects.toThrow('bad tag');
    expect(await storedIds()).toEqual([]);
    expect(phone.keyValues.get(DRAFT_STORAGE_KEY)).toBe(payload);
    await draftStorage.saveDraft({ id: 'b' });
    expect(phone.keyValues.get(DRAFT_UNREADABLE_FALLBACK_KEY)).toContain(JSON.stringify(payload));
    phone.heal();
    expect((await storedIds()).sort()).toEqual(['a', 'b']);
  });
});

test('a listener that fails disturbs nobody', async () => {
  draftStorage.subscribe(() => {
    throw new Error('gone');
  });
  const events = listen();
  const stop = draftStorage.subscribe(() => events.push({ type: 'clear' }));
  stop();
  await draftStorage.saveDraft({ id: 'a' });
  expect(events).toEqual([{ type: 'save', draftId: 'a' }]);
});

test('clearing tries both stores, and tells when one kept something', async () => {
  await draftStorage.saveDraft({ id: 'a' });
  phone.keyValues.set(DRAFT_UNREADABLE_FALLBACK_KEY, '["x"]');
  phone.fail('database.transaction', new Error('disk busy'), { times: 1 });
  await expect(draftStorage.clearAll()).rejects.toThrow('disk busy');
  expect(phone.keyValues.has(DRAFT_UNREADABLE_FALLBACK_KEY)).toBe(false);
  await draftStorage.clearAll();
  expect(await storedIds()).toEqual([]);
});

test('a timer saves a draft until it is stopped', async () => {
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  let words = 'One';
  draftStorage.startAutoSave('a', () => ({ textEvidence: words }));
  jest.advanceTimersByTime(30_000);
  expect(await draftStorage.getDraft('a')).toMatchObject({ textEvidence: 'One', lastAutoSave: new Date() });
  words = 'Two';
  draftStorage.stopAutoSave('a');
  jest.advanceTimersByTime(60_000);
  expect(await draftStorage.getDraft('a')).toMatchObject({ textEvidence: 'One' });
  jest.useRealTimers();
});

test('tells how far a draft has come, and gives every draft its own id', async () => {
  const draft = await draftStorage.saveDraft({ id: draftStorage.generateDraftId(), patterns: ['stalking'] });
  const progress = { completedSteps: 1, totalSteps: 4, percentage: 25, nextStep: 'WhereWhen' };
  expect(draftStorage.getDraftProgress(draft)).toEqual(progress);
  expect(draft.id).toMatch(/^draft_\d+_[a-z0-9]{9}$/);
  expect(draftStorage.generateDraftId()).not.toBe(draft.id);
});
