import { useEffect, useState } from 'react';
import type { EvidenceMediaFile } from '~/features/drafts/record/draftRecord';
import { files } from '~/phone/files';
import { useUnchanged } from '~/ui/hooks/useUnchanged';

/** The addresses of files that are certainly not on this phone: a report from a backup comes without them. */
export function useMissingFiles(items: readonly EvidenceMediaFile[]): ReadonlySet<string> {
  const uris = useUnchanged(items.map(({ uri }) => uri));
  const [missing, setMissing] = useState<ReadonlySet<string>>(new Set());
  useEffect(() => {
    let isCurrent = true;
    const look = async (uri: string) => ((await files.info(uri)).exists ? [] : [uri]);
    void Promise.all(uris.map((uri) => look(uri).catch(() => []))).then(
      (found) => isCurrent && setMissing(new Set(found.flat())),
    );
    return () => {
      isCurrent = false;
    };
  }, [uris]);
  return missing;
}
