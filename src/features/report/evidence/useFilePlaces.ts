import { useEffect, useState } from 'react';
import { listCaptures } from '~/features/drafts/files/captureNames';
import { captures } from '~/features/drafts/files/captures';
import type { EvidenceMediaFile } from '~/features/drafts/record/draftRecord';
import { files } from '~/phone/files';
import { useUnchanged } from '~/ui/hooks/useUnchanged';

/** `waiting`: a new photo or recording is in its report before its file is in its place. */
type FilePlace = 'here' | 'waiting' | 'missing';
export type FilePlaces = ReadonlyMap<string, FilePlace>;

/**
 * Where the file of each item is, by the item's id; nothing before that is known. Missing are only files that are certainly not
 * on this phone: a report from a backup comes without them.
 */
export function useFilePlaces(items: readonly EvidenceMediaFile[]): FilePlaces {
  const wanted = useUnchanged(items.map(({ id, uri }) => ({ id, uri })));
  const [places, setPlaces] = useState<FilePlaces>(new Map());
  useEffect(() => {
    let latest = 0;
    async function look() {
      latest += 1;
      const turn = latest;
      // Before the files themselves: one that is put in its place meanwhile is found there.
      const waiting = await listCaptures().catch(() => []);
      const place = async ({ id, uri }: (typeof wanted)[number]): Promise<FilePlace> => {
        if ((await files.info(uri)).exists) return 'here';
        return waiting.some((capture) => capture.id === id) ? 'waiting' : 'missing';
      };
      const found = await Promise.all(
        wanted.map(async (item) => [item.id, await place(item).catch((): FilePlace => 'here')] as const),
      );
      if (turn === latest) setPlaces(new Map(found));
    }
    void look();
    const stop = captures.onPutAway(() => void look());
    return () => {
      latest = 0;
      stop();
    };
  }, [wanted]);
  return places;
}
