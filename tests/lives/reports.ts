// What the app promises about reports: no acknowledged word or photo is lost, and nothing that was deleted comes back or stays.
import type { Area, Random } from './life';

type Promised = {
  /** What the text may be: the last acknowledged one, and what was tried since. */
  texts: Set<string | undefined>;
  photos: Map<string, 'kept' | 'maybe'>;
  existence: 'kept' | 'maybe' | 'gone';
  /** Who may see it. */
  owners: Set<string>;
  /** Somebody left, or another came and agreed to its end: nothing says any more that it has to stay. */
  mayGo: boolean;
};

const loadReports = () => ({
  ...(require('~/features/drafts/store/draftStorage') as typeof import('~/features/drafts/store/draftStorage')),
  ...(require('~/features/drafts/open/unsavedEdits') as typeof import('~/features/drafts/open/unsavedEdits')),
  ...(require('~/features/drafts/files/evidenceFiles') as typeof import('~/features/drafts/files/evidenceFiles')),
  ...(require('~/features/drafts/files/leftFiles') as typeof import('~/features/drafts/files/leftFiles')),
  ...(require('~/features/report/newReport') as typeof import('~/features/report/newReport')),
  ...(require('../phone') as typeof import('../phone')),
});

/** Everything promised about the reports of the phone, by id. */
type Promises = Map<string, Promised>;

const copyOf = (promises: Promises): Promises =>
  new Map(
    [...promises].map(([id, report]) => [
      id,
      { ...report, texts: new Set(report.texts), photos: new Map(report.photos), owners: new Set(report.owners) },
    ]),
  );

/** A report may already say where a recording or photo on its way to it will lie. */
const futureAddress = (uri: string) => uri.replace(/\w+\/([\da-f-]{36})_\w*/, 'koralune-evidence/evidence-$1');

/** `whoIsHere` writes them, and reads their own. */
export function reports(whoIsHere: () => string | null) {
  let promised: Promises = new Map();
  /** What the phone holds instead if the app was closed while all reports were being replaced. */
  let instead: Promises | undefined;
  /**
   * Files that a report may name in vain. A backup brings no photos: those that were gone already stay gone. And a deletion
   * begins with what is still on its way into its report, which otherwise would come back in one of its own.
   */
  const withoutFile = new Set<string>();
  let app: ReturnType<typeof loadReports>;
  let count = 0;
  let wasDeletionCut = false;
  /** Reports, and evidence by its id or checksum, that somebody wanted to be gone. */
  const removed = new Set<string | undefined>();

  const ids = () =>
    [...promised]
      .filter(([, { existence, owners }]) => existence !== 'gone' && owners.has(whoIsHere() ?? ''))
      .map(([id]) => id);
  const one = (random: Random) => (ids().length > 0 && !instead ? random.pick(ids()) : undefined);
  const nextText = () => {
    count += 1;
    return `secret ${count}`;
  };

  const operations: Area['operations'] = {
    async begin() {
      const author = whoIsHere();
      if (author === null) return;
      const text = nextText();
      const saved = await app.beginReport().save({ patterns: ['stalking'], textEvidence: text });
      if (!saved) return;
      for (const promises of instead ? [promised, instead] : [promised]) {
        const owners = new Set([author]);
        promises.set(saved.id, { texts: new Set([text]), photos: new Map(), existence: 'kept', owners, mayGo: false });
      }
    },
    async write(random) {
      const id = one(random);
      const report = promised.get(id ?? '');
      if (!id || !report) return;
      const text = nextText();
      report.texts.add(text);
      app.editDraft(id, { textEvidence: text });
      if (await app.storeEdits(id)) report.texts = new Set([text]);
    },
    async addPhoto(random) {
      const id = one(random);
      const report = promised.get(id ?? '');
      if (!id || !report) return;
      const uri = `${app.phone.cache}ImagePicker/${nextText()}.jpg`;
      app.phone.files.set(uri, new Uint8Array([1, 2, 3]));
      const media = { type: 'photo', uri, fileName: 'photo.jpg' } as const;
      const added = await app.addPersistentEvidence({ draftId: id, media });
      if (added) report.photos.set(added.id, 'kept');
    },
    async removePhoto(random) {
      const id = one(random);
      const report = promised.get(id ?? '');
      const draft = id ? await app.draftStorage.getDraft(id) : null;
      const photo = draft?.mediaFiles?.[0];
      if (!id || !report || !photo) return;
      report.photos.set(photo.id, 'maybe');
      removed.add(photo.id).add(photo.checksum);
      const removal = { draftId: id, mediaId: photo.id, uri: photo.uri, isCurrent: () => true };
      if (await app.removePersistentEvidence(removal)) report.photos.delete(photo.id);
    },
    async delete(random) {
      const id = one(random);
      const report = promised.get(id ?? '');
      if (!id || !report) return;
      report.existence = 'maybe';
      removed.add(id);
      const waiting = [...app.phone.files.keys()].filter((uri) => uri.includes(`_${Buffer.from(id).toString('hex')}.`));
      for (const uri of waiting) withoutFile.add(futureAddress(uri));
      await app.draftStorage.deleteDraft(id);
      report.existence = 'gone';
    },
    look: () => app.draftStorage.getAllDrafts(),
    wait: () => new Promise((resolve) => setTimeout(resolve, 40_000)),
  };

  /** The key is gone, and the person was told to try again. */
  async function endCutDeletion() {
    if (wasDeletionCut) await app.draftStorage.removeUnreadableDrafts();
    wasDeletionCut = false;
  }

  async function check() {
    await endCutDeletion();
    const drafts = await app.draftStorage.getAllDrafts();
    expect([app.draftStorage.getUnreadableDraftCount(), app.draftStorage.areDraftsOutOfReach()]).toEqual([0, false]);
    await app.removeLeftFiles();
    if (instead) {
      // All of the one or all of the other.
      const other = instead;
      instead = undefined;
      try {
        checkReports(copyOf(promised), drafts);
        // It may look the same after either.
        for (const [id, { owners }] of other) for (const owner of owners) promised.get(id)?.owners.add(owner);
      } catch {
        promised = other;
      }
    }
    checkReports(promised, drafts);
    const used = drafts.flatMap(({ mediaFiles = [] }) => mediaFiles.map(({ uri }) => uri));
    const stored = [...app.phone.files.keys()].filter((uri) => uri.includes('koralune-evidence/evidence-')).sort();
    expect(stored).toEqual(used.sort().filter((uri) => stored.includes(uri) || !withoutFile.has(uri)));
    expect(JSON.stringify([...app.phone.keyValues, ...app.phone.secureItems])).not.toContain('secret');
  }

  function checkReports(promises: Promises, drafts: Awaited<ReturnType<typeof app.draftStorage.getAllDrafts>>) {
    for (const [id, report] of promises) {
      const draft = drafts.find((each) => each.id === id);
      if (report.existence === 'gone') expect(draft).toBeUndefined();
      if (report.existence === 'kept' && !report.mayGo) expect(draft?.id).toBe(id);
      if (!draft) {
        report.existence = 'gone';
        continue;
      }
      report.existence = 'kept';
      expect([...report.texts]).toContain(draft.textEvidence);
      report.texts = new Set([draft.textEvidence]);
      const photos = draft.mediaFiles?.map((photo) => photo.id) ?? [];
      for (const [photo, state] of report.photos) if (state === 'kept') expect(photos).toContain(photo);
      report.photos = new Map(photos.map((photo) => [photo, 'kept']));
    }
  }

  return {
    operations,
    pick: one,
    mayLackFile: (uri: string) => withoutFile.has(uri),
    wasRemoved: ({ draftId, id, checksum }: { draftId: string; id?: string; checksum?: string }) =>
      removed.has(draftId) || removed.has(id ?? checksum),
    check,
    endCutDeletion,
    start: () => {
      app = loadReports();
    },
    letGo() {
      for (const promises of [promised, instead ?? []]) for (const [, report] of promises) report.mayGo = true;
    },
    /** A guest who gets a name keeps what they wrote. */
    share(from: string, to: string) {
      for (const promises of [promised, instead ?? []]) {
        for (const [, { owners }] of promises) if (owners.has(from)) owners.add(to);
      }
    },
    /** Rejects when there is a report that this person may not see. */
    async assertMayBeSeenBy(person: string) {
      for (const { id } of await app.draftStorage.getAllDrafts()) {
        // One that was stored without an answer has no known owner.
        const owners = promised.get(id)?.owners;
        if (owners) expect([...owners]).toContain(person);
      }
    },
    /** What a backup made now has to bring back. */
    async remember() {
      const drafts = await app.draftStorage.getAllDrafts();
      const photos = drafts.flatMap(({ mediaFiles = [] }) => mediaFiles.map(({ uri }) => uri));
      const promises = copyOf(promised);
      for (const [id, report] of promises) {
        if (report.existence === 'maybe' || report.mayGo) {
          // One that can't be read for a moment may be readable again when the backup is made.
          const otherwise = app.draftStorage.getUnreadableDraftCount() > 0 ? 'maybe' : 'gone';
          report.existence = drafts.some((draft) => draft.id === id) ? 'kept' : otherwise;
        }
      }
      return { isCertain: !instead, promises, photos };
    },
    /** All reports are replaced by those of a backup, or none. */
    async replaceBy(backup: { promises: Promises; photos: string[] }, restore: () => Promise<unknown>) {
      const person = whoIsHere();
      if (instead || person === null) return;
      const restored = copyOf(backup.promises);
      for (const uri of backup.photos) if (!app.phone.files.has(uri)) withoutFile.add(uri);
      await app.draftStorage.hasDrafts();
      // What couldn't be replaced comes back beside the backup's, and the newer words hold.
      const isOutOfReach = app.draftStorage.areDraftsOutOfReach();
      for (const [id, report] of restored) {
        report.mayGo = isOutOfReach;
        report.owners.add(person);
        // So do words that could not be stored yet.
        const mayStay = isOutOfReach || app.hasUnsavedEdits(id);
        if (mayStay) for (const text of promised.get(id)?.texts ?? []) report.texts.add(text);
        if (isOutOfReach) report.existence = 'maybe';
      }
      for (const [id, report] of promised) {
        if (!restored.has(id)) restored.set(id, { ...report, existence: 'maybe', mayGo: true });
      }
      instead = restored;
      // Otherwise it was closed on the way.
      const isRestored = await restore().then(
        () => true,
        () => false,
      );
      if (isRestored) promised = restored;
      instead = undefined;
    },
    allGone() {
      instead = undefined;
      for (const [, report] of promised) report.existence = 'gone';
    },
    /** Everything is deleted, in the end. */
    async deleteAll(remove: () => Promise<unknown>) {
      if (whoIsHere() === null) return;
      for (const promises of [promised, instead ?? []]) {
        for (const [, report] of promises) if (report.existence === 'kept') report.existence = 'maybe';
      }
      wasDeletionCut = true;
      // On a full phone they go first, to make room.
      for (const uri of app.phone.files.keys()) withoutFile.add(uri).add(futureAddress(uri));
      await remove();
      wasDeletionCut = false;
      this.allGone();
    },
  };
}
