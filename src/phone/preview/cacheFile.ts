import { files } from '../files';

/** Puts what a picker, the recorder or the printer made into the cache, under a folder of its own. */
export async function cacheFile(name: string, content: string | Uint8Array): Promise<string> {
  const folder = `${files.cache}${crypto.randomUUID()}/`;
  await files.makeFolder(folder);
  const uri = folder + encodeURIComponent(name);
  await files.write(uri, content);
  return uri;
}
