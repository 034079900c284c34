import type { Chosen, Files, Picked } from '../contracts';

/** A file at `uri`, which may belong to another app and is only ever read. */
export function toChosen(files: Files, newId: () => string, { uri, ...facts }: Picked): Chosen {
  return {
    ...facts,
    async copy() {
      const folder = `${files.cache}DocumentPicker/`;
      await files.makeFolder(folder);
      const ending = /\.\w{1,8}$/.exec(facts.name ?? '')?.[0] ?? '';
      const copy = folder + newId() + ending;
      try {
        await files.copy(uri, copy);
        if ((await files.sha256(copy)) !== (await files.sha256(uri))) throw new Error('The copy is not whole');
        return { ...facts, uri: copy };
      } catch (error) {
        await files.remove(copy).catch(() => undefined);
        throw error;
      }
    },
  };
}

/** All of them, or none and no copy either. */
export async function copyAll(files: Files, chosen: readonly Chosen[] | null): Promise<Picked[] | null> {
  if (!chosen) return null;
  const copies: Picked[] = [];
  try {
    for (const file of chosen) copies.push(await file.copy());
    return copies;
  } catch (error) {
    await Promise.allSettled(copies.map(({ uri }) => files.remove(uri)));
    throw error;
  }
}
