import type { createNavigationContainerRef } from '@react-navigation/native';
import { useEffect } from 'react';

/** In the preview the browser's back button plays the phone's. */
export function useBrowserBack(container: ReturnType<typeof createNavigationContainerRef>): void {
  useEffect(() => {
    const keepAStepToGoBack = () => window.history.pushState(null, '');
    const goBack = () => {
      keepAStepToGoBack();
      // Like the phone's, it closes what lies on top first. The layers listen for this key.
      if (document.querySelector('[role="dialog"][aria-modal="true"]')) {
        document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', bubbles: true }));
        return;
      }
      if (container.isReady() && container.canGoBack()) container.goBack();
    };
    keepAStepToGoBack();
    window.addEventListener('popstate', goBack);
    return () => window.removeEventListener('popstate', goBack);
  }, [container]);
}
