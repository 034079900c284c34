// What the app promises about evidence that can't be had again: what the shutter took and the microphone heard gets into its
// report, whole, whatever happens on the way, and never into the report of somebody else.
import { createHash } from 'node:crypto';
import type { EvidenceMediaFile } from '~/features/drafts/record/draftRecord';
import type { Area } from './life';
import type { reports } from './reports';

type Piece = {
  draftId: string;
  /** A photo or film is known by its bytes, a recording by its id. */
  checksum?: string;
  id?: string;
  owners: Set<string>;
  /** A photo that was asked for may never have been taken, and whoever leaves lets go of theirs. */
  mustBeThere: boolean;
};

const load = () => ({
  ...(require('~/features/drafts/files/camera') as typeof import('~/features/drafts/files/camera')),
  ...(require('~/features/drafts/files/captures') as typeof import('~/features/drafts/files/captures')),
  ...(require('~/features/drafts/files/capturedFiles') as typeof import('~/features/drafts/files/capturedFiles')),
  ...(require('~/features/drafts/files/evidenceFiles') as typeof import('~/features/drafts/files/evidenceFiles')),
  ...(require('~/features/drafts/files/recorder') as typeof import('~/features/drafts/files/recorder')),
  ...(require('~/features/drafts/store/draftStorage') as typeof import('~/features/drafts/store/draftStorage')),
  ...(require('../phone') as typeof import('../phone')),
  ...(require('../phone/audioRecorder') as typeof import('../phone/audioRecorder')),
  ...(require('../phone/pickers') as typeof import('../phone/pickers')),
});

const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

export function evidence(whoIsHere: () => string | null, written: ReturnType<typeof reports>) {
  let app: ReturnType<typeof load>;
  let pieces: Piece[] = [];
  let count = 0;
  /** A backup brings reports without their files. */
  let hasRestored = false;

  function newPicture(): Uint8Array {
    count += 1;
    return new TextEncoder().encode(`picture ${count}`);
  }

  function expectPiece(draftId: string, mark: Pick<Piece, 'id' | 'checksum'>, mustBeThere: boolean): Piece {
    const piece = { draftId, ...mark, owners: new Set([whoIsHere() ?? '']), mustBeThere };
    pieces.push(piece);
    return piece;
  }

  const operations: Area['operations'] = {
    async takePhoto(random) {
      const draftId = written.pick(random);
      if (!draftId) return;
      const bytes = newPicture();
      expectPiece(draftId, { checksum: sha256(bytes) }, false);
      app.pretendPickers.willPick({ bytes });
      await app.takePhoto(draftId);
    },
    async film(random) {
      const draftId = written.pick(random);
      if (!draftId) return;
      const films = [newPicture(), newPicture()];
      const expected = films.map((bytes) => expectPiece(draftId, { checksum: sha256(bytes) }, false));
      app.pretendPickers.willPick(...films.map((bytes) => ({ name: 'film.mp4', bytes })));
      const chosen = (await app.pickers.choose(['video/*'], true)) ?? [];
      const describe = ({ uri }: { uri: string }) => ({ type: 'video', uri, fileName: 'film.mp4' }) as const;
      const { added } = await app.addChosenFiles(draftId, chosen, describe);
      for (const piece of expected) piece.mustBeThere = added === films.length;
    },
    async record(random) {
      const draftId = written.pick(random);
      if (!draftId) return;
      app.pretendAudioRecorder.microphone.allow();
      await app.recorder.start({ draftId, onEnded() {} });
      const running = app.recorder.current(app.isInTheOpen);
      if (running) expectPiece(draftId, { id: running.id }, true);
      const ended = await app.recorder.stop(app.isInTheOpen);
      if (ended) await app.recorder.keep(ended);
    },
  };

  async function check() {
    // What was made for a report whose key is gone gets one of its own once that report is removed, or a day later.
    await written.endCutDeletion();
    expect(await app.captures.keepLeft()).toEqual([]);
    const drafts = await app.draftStorage.getAllDrafts();
    const items = drafts.flatMap(({ mediaFiles = [] }) => mediaFiles);
    for (const { uri, checksum } of items) {
      const bytes = app.phone.files.get(uri);
      if (!hasRestored && !written.mayLackFile(uri)) expect([uri, bytes !== undefined]).toEqual([uri, true]);
      if (bytes && checksum) expect(sha256(bytes)).toBe(checksum);
    }
    const shots = new Set(app.pretendPickers.shots().map(sha256));
    for (const piece of pieces) {
      const isPiece = ({ id, checksum }: EvidenceMediaFile) =>
        piece.id ? piece.id === id : piece.checksum === checksum;
      const isThere = items.some(isPiece);
      if (isThere) expect([...piece.owners]).toContain(whoIsHere() ?? [...piece.owners][0]);
      const isMeant = piece.mustBeThere || shots.has(piece.checksum ?? '');
      const hasReport = drafts.some(({ id }) => id === piece.draftId);
      if (isMeant && hasReport && !written.wasRemoved(piece)) expect([piece, isThere]).toEqual([piece, true]);
    }
    // What is there now is followed with its report.
    pieces = [];
    app.pretendPickers.shots().length = 0;
  }

  return {
    operations,
    check,
    async start() {
      app = load();
      app.pretendAudioRecorder.closeApp();
      await app.captures.keepLeft();
    },
    letGo() {
      hasRestored = true;
      app?.pretendPickers.shots().splice(0);
      for (const piece of pieces) piece.mustBeThere = false;
    },
    /** Whoever restores a backup sees its reports, and what was taken for them. */
    noteRestore(drafts: ReadonlySet<string>) {
      this.letGo();
      for (const { draftId, owners } of pieces) if (drafts.has(draftId)) owners.add(whoIsHere() ?? '');
    },
    share(from: string, to: string) {
      for (const { owners } of pieces) if (owners.has(from)) owners.add(to);
    },
  };
}
