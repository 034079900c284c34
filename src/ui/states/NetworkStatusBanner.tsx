// Tells on top of a screen that something waits to be sent.
import { NavigationContext } from '@react-navigation/native';
import { use, useEffect, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { type OnlineStatus, useOnline } from '~/core/onlineStatus';
import { KIT_COPY } from '~/i18n/kitCopy';
import { useScrollsWhole } from '../screens/useScrollsWhole';
import { OfflineBanner, StatusBanner } from './StatusBanner';

type NetworkStatusBannerProps = {
  compact?: boolean;
  style?: StyleProp<ViewStyle>;
  /**
   * A frame has one at each end. The top one shows what was so when the screen opened, and keeps its room when that is
   * over, and says so; what comes later shows at the end, where it moves nothing.
   */
  place?: 'top' | 'end';
};

export function NetworkStatusBanner({ compact, style, place }: NetworkStatusBannerProps) {
  const status = useOnline();
  const notice = networkNotice(status);
  const [wasThere] = useState(notice !== null);
  const [height, setHeight] = useState(0);
  const isLow = useScrollsWhole();
  // The room goes when nobody looks.
  const navigation = use(NavigationContext);
  useEffect(() => navigation?.addListener('blur', () => setHeight(0)), [navigation]);
  // Closing hides only this message: the banner returns when the status changes.
  const state = [status.isOnline, status.queueSize, status.syncStatus].join(':');
  const [dismissed, setDismissed] = useState<string>();
  if (dismissed && dismissed !== state) setDismissed(undefined);
  // In large type it would push everything else out of sight.
  const isAtTop = wasThere && !isLow;
  if (place && isAtTop !== (place === 'top')) return null;
  if (dismissed === state) return null;
  if (!notice) {
    return (
      place === 'top' && (
        <View style={{ height }}>
          {height > 0 && (
            <StatusBanner
              title={KIT_COPY.header.online}
              tone="success"
              icon="cloud-done-outline"
              style={{ height, alignContent: 'center' }}
              compact
            />
          )}
        </View>
      )
    );
  }
  return (
    <OfflineBanner
      title={notice.title}
      message={notice.message}
      queuedCount={status.queueSize || undefined}
      // The status shows the result.
      onPress={notice.canSendNow ? () => void status.syncNow() : undefined}
      onDismiss={() => {
        setDismissed(state);
        setHeight(0);
      }}
      compact={compact}
      style={style}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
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
