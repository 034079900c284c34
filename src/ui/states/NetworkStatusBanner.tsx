// NetworkStatusBanner.tsx: tells on top of a screen that something waits to be sent.
import { useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { type OnlineStatus, useOnline } from '../../core/onlineStatus';
import { KIT_COPY } from '../../i18n/kitCopy';
import { OfflineBanner } from './StatusBanner';

export function NetworkStatusBanner({ compact, style }: { compact?: boolean; style?: StyleProp<ViewStyle> }) {
  const status = useOnline();
  const notice = networkNotice(status);
  // Dismissed is only what was read: any change shows the banner again.
  const state = [status.isOnline, status.queueSize, status.syncStatus].join(':');
  const [dismissed, setDismissed] = useState<string>();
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

export function networkNotice({
  isOnline,
  queueSize,
  syncStatus,
}: Pick<OnlineStatus, 'isOnline' | 'queueSize' | 'syncStatus'>) {
  if (!isOnline) return { ...KIT_COPY.network.offline, canSendNow: false };
  if (syncStatus === 'error') return { ...KIT_COPY.network.failed, canSendNow: true };
  return queueSize > 0 ? { ...KIT_COPY.network.queued, canSendNow: true } : null;
}
