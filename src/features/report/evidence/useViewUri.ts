import { useEffect, useState } from 'react';
import { files } from '~/phone/files';

/** The address under which a file can be shown; `null` until it is known, and when the file is gone. */
export function useViewUri(uri: string): string | null {
  const [view, setView] = useState<{ uri: string; shown: string | null }>({ uri, shown: null });
  useEffect(() => {
    let isCurrent = true;
    const show = (shown: string | null) => isCurrent && setView({ uri, shown });
    files.viewUri(uri).then(show, () => show(null));
    return () => {
      isCurrent = false;
    };
  }, [uri]);
  return view.uri === uri ? view.shown : null;
}
