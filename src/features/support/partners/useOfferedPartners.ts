import { useEffect, useState } from 'react';
import { getRuntimeConfigSnapshot, subscribeToRuntimeConfig } from '~/core/config/runtimeConfig';
import { getOfferedPartners, type OfferedPartner } from './offeredPartners';

/** Who may be offered now. The list stays the same object while nothing about it changes. */
export function useOfferedPartners(): readonly OfferedPartner[] {
  const [offered, setOffered] = useState(() => getOfferedPartners(getRuntimeConfigSnapshot()));
  useEffect(
    () =>
      subscribeToRuntimeConfig((snapshot) => {
        const next = getOfferedPartners(snapshot);
        setOffered((held) => (JSON.stringify(held) === JSON.stringify(next) ? held : next));
      }),
    [],
  );
  return offered;
}
