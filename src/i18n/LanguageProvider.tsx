import { createContext, type PropsWithChildren, use, useEffect, useState } from 'react';
import { keyValueStore } from '~/phone/keyValueStore';
import {
  DEFAULT_LANGUAGE_CODE,
  isLanguageSelectable,
  type LanguageCode,
  normalizeSelectableLanguageCode,
} from './languages';

export const LANGUAGE_PREFERENCE_KEY = 'kora_lune_language_preference';

export type LanguageContextValue = {
  languageCode: LanguageCode;
  /** False until the saved choice was read, or could not be. */
  isHydrated: boolean;
  /** Resolves true when the language was applied, false when it cannot be chosen. */
  setLanguage: (code: string) => Promise<boolean>;
};

/** For what also works outside the provider; screens use `useLanguage`. */
export const LanguageContext = createContext<LanguageContextValue | null>(null);

export function LanguageProvider({ children }: PropsWithChildren) {
  const [languageCode, setLanguageCode] = useState<LanguageCode>(DEFAULT_LANGUAGE_CODE);
  const [isHydrated, setIsHydrated] = useState(false);

  useEffect(() => {
    let mounted = true;
    const applySavedLanguage = async () => {
      const saved = await readSavedLanguage();
      if (!mounted) return;
      setLanguageCode(saved);
      setIsHydrated(true);
    };
    void applySavedLanguage();
    return () => {
      mounted = false;
    };
  }, []);

  const setLanguage = async (code: string) => {
    if (!isLanguageSelectable(code)) return false;
    const chosen = normalizeSelectableLanguageCode(code);
    setLanguageCode(chosen);
    await rememberLanguage(chosen);
    return true;
  };

  return <LanguageContext value={{ languageCode, isHydrated, setLanguage }}>{children}</LanguageContext>;
}

export function useLanguage(): LanguageContextValue {
  const value = use(LanguageContext);
  if (!value) throw new Error('useLanguage must be used within LanguageProvider');
  return value;
}

async function readSavedLanguage(): Promise<LanguageCode> {
  try {
    return normalizeSelectableLanguageCode(await keyValueStore.get(LANGUAGE_PREFERENCE_KEY));
  } catch {
    return DEFAULT_LANGUAGE_CODE;
  }
}

/** A phone that cannot save keeps the language for this run; there is nothing the person could do about it. */
async function rememberLanguage(code: LanguageCode): Promise<void> {
  try {
    await keyValueStore.set(LANGUAGE_PREFERENCE_KEY, code);
  } catch {}
}
