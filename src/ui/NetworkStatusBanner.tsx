// NetworkStatusBanner.tsx: tells on top of a screen that something waits to be sent.
import { useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { type OnlineStatus, useOnline } from '../core/onlineStatus';
import { OfflineBanner } from './StatusBanner';

export function NetworkStatusBanner({ compact, style }: { compact?: boolean; style?: StyleProp<ViewStyle> }) {
  const status = useOnline();
  const notice = networkNotice(status);
  // Dismissed is only what was read: any change shows the banner again.
  const state = [status.isOnline, status.queueSize, status.syncStatus].join(':');
  // Holds the state that was dismissed, such as "true:3:error". When one of the three items has
  // been sent, the state is "true:2:error" and no longer matches.
  const [dismissed, setDismissed] = useState<string>();
  // Forgets an outdated dismissal, so that the same state shows the banner when it comes back
  // later. Setting state while rendering ends after one more pass, because the condition is then
  // false.
  if (dismissed && dismissed !== state) setDismissed(undefined);
  if (!notice || dismissed === state) return null;
  return (
    <OfflineBanner
      title={notice.title}
      message={notice.message}
      queuedCount={status.queueSize || undefined}
      // How it went comes back through the status.
      onPress={notice.canSendNow ? () => void status.syncNow() : undefined}
      onDismiss={() => setDismissed(state)}
      compact={compact}
      style={style}
    />
  );
}

/**
 * The order of the checks decides: offline goes before a sync error, and an error before a plain
 * queue. Offline with three items and an error gives "Offline mode", with nothing to press.
 */
export function networkNotice({ isOnline, queueSize, syncStatus }: Omit<OnlineStatus, 'syncNow'>) {
  if (!isOnline) {
    return {
      title: 'Offline mode',
      message: 'Drafts and evidence stay on this device. Provider requests and uploads will wait.',
      canSendNow: false,
    };
  }
  // Doesn't look at the queue, so a failed sync is told even when queueSize is 0.
  if (syncStatus === 'error') {
    return {
      title: 'Sync needs attention',
      message: 'Some queued work could not sync. Try again when your connection is stable.',
      canSendNow: true,
    };
  }
  if (queueSize > 0) {
    return {
      title: 'Items queued',
      message: 'Queued work will send when KoraLune can reach the service.',
      canSendNow: true,
    };
  }
  return null;
}
