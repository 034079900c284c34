// Nothing in the app uses this at present.
import { useEffect } from 'react';
import { devPrivacyInfo } from '~/core/diagnostics/privacyDiagnostics';

/** Reports how long a component stayed on screen between two renders. */
export function usePerformance(label: string, enabled = false): void {
  useEffect(() => {
    if (!enabled) return;
    const start = performance.now();
    return () => {
      const durationMs = Math.round((performance.now() - start) * 100) / 100;
      devPrivacyInfo('performance measurement', { label, durationMs });
    };
  });
}
