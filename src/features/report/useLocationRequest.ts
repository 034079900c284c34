/*
 * Runs one position request at a time for the screen and turns its result into state, callbacks
 * and messages. A counter tells the newest request from older ones: starting and cancelling both
 * raise it, and an answer whose number no longer matches is dropped. Losing focus cancels as well.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef, useState } from 'react';
import { WHERE_WHEN_COPY as COPY } from '~/i18n/reportCopy';
import { useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { type CurrentReportLocationResult, readCurrentReportLocation } from './reportLocation';

type LocationRequest = 'idle' | 'checking' | 'granted' | 'denied' | 'timeout' | 'error';
type Found = Extract<CurrentReportLocationResult, { status: 'granted' }>;

type LocationRequestOptions = {
  onFound: (found: Found) => void;
  onDenied: () => void;
};

/** Asks for the phone's position when the person wants it, and ignores the answer if they go on without it. */
export function useLocationRequest({ onFound, onDenied }: LocationRequestOptions) {
  const { show } = useToast();
  const [request, setRequest] = useState<LocationRequest>('idle');
  // If a request takes number 3 and `cancel` makes it 4, the answer to 3 is ignored. A ref,
  // because the waiting function must see the value of now and not of its render.
  const current = useRef(0);

  const cancel = useCallback(() => {
    current.current += 1;
    // Only a running check goes back to idle; a result such as 'denied' stays.
    setRequest((before) => (before === 'checking' ? 'idle' : before));
  }, []);
  useFocusEffect(useCallback(() => cancel, [cancel]));

  async function getCurrentLocation() {
    // After a refusal the phone is not asked again while this hook stays mounted; a further tap
    // only explains.
    if (request === 'denied') {
      return show({ title: COPY.denied.againTitle, message: COPY.denied.againMessage, variant: 'error' });
    }
    current.current += 1;
    const own = current.current;
    const isWanted = () => current.current === own;
    setRequest('checking');
    let result: CurrentReportLocationResult | undefined;
    try {
      result = await readCurrentReportLocation(isWanted);
    } catch {
      if (!isWanted()) return;
      setRequest('error');
      return show({ title: COPY.locationFailedTitle, message: COPY.locationFailedMessage, variant: 'error' });
    }
    // No state is reset here: whatever raised the counter has already set it.
    if (!result || !isWanted()) return;
    setRequest(result.status);
    if (result.status === 'granted') onFound(result);
    if (result.status === 'timeout') {
      show({ title: COPY.timeout.toastTitle, message: COPY.timeout.toastMessage, variant: 'warning' });
    }
    if (result.status === 'denied') {
      onDenied();
      // The notice about it moves what stands below.
      shieldForAMoment();
      show({ title: COPY.denied.toastTitle, message: COPY.denied.toastMessage, variant: 'error' });
    }
  }

  return { request, getCurrentLocation, cancel };
}
