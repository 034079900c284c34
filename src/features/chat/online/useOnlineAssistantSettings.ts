/*
 * Gives a screen the current offer together with what the person has chosen and agreed to. One
 * `refresh` reads all of it anew, and changes of configuration, changes of settings and a timer
 * each start it. The offer can be read at once and is right from the first render, whereas the
 * stored values arrive later and are set together. Both keep their old objects when nothing has
 * changed, so a refresh without news causes no new render.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { getRuntimeConfigSnapshot, subscribeToRuntimeConfig } from '~/core/config/runtimeConfig';
import { hasGrantedOnlineAssistantConsent } from '~/features/consents/consentLedger';
import {
  getCurrentOnlineAssistantOffer,
  getOnlineAssistantOffer,
  type OnlineAssistantOffer,
} from './onlineAssistantOffer';
import {
  type AssistantReplyPreference,
  type AssistantSetupChoice,
  getAssistantSetupChoice,
  getStoredAssistantReplyPreference,
  hasConsentedToOnlineReplies,
  subscribeToOnlineAssistantSettings,
} from './onlineAssistantSettings';

/**
 * An offer goes stale merely by getting older, which no listener reports, so it has to be looked
 * at again from time to time.
 */
const REFRESH_MS = 60_000;

export type OnlineAssistantSettings = {
  offer: OnlineAssistantOffer;
  /** The wording that is offered now, if the person has agreed to it. */
  consentedVersion: string | null;
  /** Any wording. */
  hasAnyConsent: boolean;
  preference: AssistantReplyPreference;
  /**
   * Null if nothing was chosen, where `preference` already says "phone".
   */
  storedPreference: AssistantReplyPreference | null;
  setupChoice: AssistantSetupChoice | null;
  /**
   * Until this is true, the nulls and false above mean "not read yet", not "none".
   */
  loaded: boolean;
  refresh: () => Promise<void>;
};

/** Keeps up with the server's offer and with changes made on other screens, for as long as the screen is there. */
export function useOnlineAssistantSettings(): OnlineAssistantSettings {
  const [offer, setOffer] = useState(() => getCurrentOnlineAssistantOffer());
  const [kept, setKept] = useState({
    consentedVersion: null as string | null,
    hasAnyConsent: false,
    storedPreference: null as AssistantReplyPreference | null,
    setupChoice: null as AssistantSetupChoice | null,
    loaded: false,
  });
  /** A slower, older answer never replaces a newer one. */
  const lastReload = useRef(0);

  const refresh = useCallback(async () => {
    lastReload.current += 1;
    const reload = lastReload.current;
    const next = getOnlineAssistantOffer(getRuntimeConfigSnapshot());
    const { consentVersion } = next;
    // The reason settles `available` as well, so these two fields are enough to tell offers apart.
    setOffer((held) => (held.reason === next.reason && held.consentVersion === consentVersion ? held : next));
    const [isConsented, hasAnyConsent, storedPreference, setupChoice] = await Promise.all([
      hasConsentedToOnlineReplies(consentVersion),
      hasGrantedOnlineAssistantConsent().catch(() => false),
      getStoredAssistantReplyPreference(),
      getAssistantSetupChoice(),
    ]);
    // If a second refresh starts while the first still waits, the count is 2 and the first,
    // holding 1, drops its result.
    if (reload !== lastReload.current) return;
    const consentedVersion = isConsented ? consentVersion : null;
    setKept((held) => {
      const fresh = { consentedVersion, hasAnyConsent, storedPreference, setupChoice, loaded: true };
      // `loaded` differs the first time, so the first result is stored even if all else equals the
      // starting values.
      const isSame = (Object.keys(fresh) as (keyof typeof fresh)[]).every((key) => held[key] === fresh[key]);
      return isSame ? held : fresh;
    });
  }, []);

  useEffect(() => {
    const reload = () => void refresh();
    // Calls at once.
    const stopConfig = subscribeToRuntimeConfig(reload);
    const stopSettings = subscribeToOnlineAssistantSettings(reload);
    const timer = setInterval(reload, REFRESH_MS);
    return () => {
      stopConfig();
      stopSettings();
      clearInterval(timer);
      // Makes a refresh that is still under way look outdated, so it stores nothing after the
      // screen has gone.
      lastReload.current += 1;
    };
  }, [refresh]);

  return { offer, ...kept, preference: kept.storedPreference ?? 'phone', refresh };
}
