import { useEffect, useRef, useState } from 'react';
import { useAppReset } from '~/core/appReset';
import { TIPS_COPY } from '~/i18n/tipsCopy';
import { useToast } from '~/ui';
import {
  applySavedTipIntents,
  getSavedTipsResetGeneration,
  loadSavedTipIds,
  setSavedTip,
  withSavedTip,
} from './savedTipsStore';

/** The saved guides as the screen shows them: a tap shows at once and is taken back when the phone could not keep it. */
export function useSavedTips(onReset: () => void) {
  const { show } = useToast();
  const [savedIds, setSavedIds] = useState<string[]>([]);
  /** Quick taps in a row each start from the result of the one before. */
  const latest = useRef(savedIds);
  /** The taps before the stored list was read; `null` afterwards. */
  const tappedEarly = useRef<Map<string, boolean> | null>(new Map());

  function put(ids: string[]) {
    latest.current = ids;
    setSavedIds(ids);
  }

  useEffect(() => {
    let isShown = true;
    const generation = getSavedTipsResetGeneration();
    void loadSavedTipIds().then((stored) => {
      const tapped = tappedEarly.current ?? new Map();
      tappedEarly.current = null;
      if (!isShown || !stored || generation !== getSavedTipsResetGeneration()) return;
      latest.current = applySavedTipIntents(stored, tapped);
      setSavedIds(latest.current);
    });
    return () => {
      isShown = false;
    };
  }, []);

  useAppReset(() => {
    tappedEarly.current = null;
    put([]);
    onReset();
  });

  async function toggle(id: string) {
    const saved = !latest.current.includes(id);
    const title = saved ? TIPS_COPY.savedToast : TIPS_COPY.removedToast;
    const generation = getSavedTipsResetGeneration();
    put(withSavedTip(latest.current, id, saved));
    tappedEarly.current?.set(id, saved);
    try {
      const stored = await setSavedTip(id, saved);
      // With `||` or `?:` in a `try`, the React Compiler would leave this hook alone.
      if (!stored) return;
      if (generation !== getSavedTipsResetGeneration()) return;
      show({ title, variant: 'info' });
    } catch {
      if (generation !== getSavedTipsResetGeneration()) return;
      put(withSavedTip(latest.current, id, !saved));
      show({ title: TIPS_COPY.saveFailedToast, variant: 'error' });
    }
  }

  return { savedIds, toggle };
}
