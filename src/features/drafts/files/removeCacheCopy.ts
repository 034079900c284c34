import { noteFailure } from '~/core/diagnostics/noteFailure';
import { files } from '~/phone/files';

/**
 * The camera, the pickers and the recorder leave a copy in the app's cache, where nobody looks and "remove" does not reach.
 * A file anywhere else belongs to the person. It may fail in silence: the evidence itself is safe, or was never wanted.
 */
export async function removeCacheCopy(uri: string): Promise<void> {
  try {
    if (files.cache && uri.startsWith(files.cache)) await files.remove(uri);
  } catch (error) {
    noteFailure('a copy in the cache could not be deleted', error);
  }
}
