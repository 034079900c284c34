// Nothing in the app uses this at present.
import { useEffect, useState } from 'react';
import { getRuntimeConfigSnapshot, subscribeToRuntimeConfig } from '~/core/config/runtimeConfig';
import { getPartnerSharingAvailability } from '../offeredPartners';
import type { PartnerSharingAvailability } from '../partnerChoice';

/** What the older feature flags allow now. It stays the same object while nothing about it changes. */
export function usePartnerSharingAvailability(): PartnerSharingAvailability {
  const [available, setAvailable] = useState(() => getPartnerSharingAvailability(getRuntimeConfigSnapshot()));
  useEffect(
    () =>
      subscribeToRuntimeConfig((snapshot) => {
        const next = getPartnerSharingAvailability(snapshot);
        setAvailable((held) => (held.routing === next.routing && held.callback === next.callback ? held : next));
      }),
    [],
  );
  return available;
}
