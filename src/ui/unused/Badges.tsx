// Nothing in the app uses this at present.
// Badges for a known status, a number or a mere dot, and one that sits on the corner of something else.
import type { ReactNode } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Badge, type BadgeProps } from '../text/Badge';

/**
 * Wraps Badge for a status, a count, a dot and a corner mark. StatusBadge looks its status up in
 * this table, CountBadge turns a number into a capped text, and DotBadge forces the dot.
 * NotificationBadge lays one of the last two over its children, so the capping of a count is
 * decided in CountBadge alone.
 */
const STATUSES: Record<string, { variant: BadgeProps['variant']; text: string }> = {
  active: { variant: 'success', text: KIT_COPY.statuses.active },
  inactive: { variant: 'secondary', text: KIT_COPY.statuses.inactive },
  pending: { variant: 'warning', text: KIT_COPY.statuses.pending },
  error: { variant: 'destructive', text: KIT_COPY.statuses.error },
  success: { variant: 'success', text: KIT_COPY.statuses.success },
};

export function StatusBadge({ status, ...badge }: { status: string } & Omit<BadgeProps, 'children' | 'variant'>) {
  // Object.hasOwn keeps inherited names out: 'toString' would otherwise find a function on the
  // prototype. A status that isn't in the table is shown as its own text, with no variant set.
  const known = Object.hasOwn(STATUSES, status) ? STATUSES[status] : undefined;
  return (
    <Badge {...badge} variant={known?.variant}>
      {known?.text ?? status}
    </Badge>
  );
}

export type CountBadgeProps = { count: number; max?: number; showZero?: boolean } & Omit<BadgeProps, 'children'>;

export function CountBadge({ count, max = 99, showZero = false, ...badge }: CountBadgeProps) {
  if (count === 0 && !showZero) return null;
  // With the default max, 99 is shown as 99 and 100 becomes 99+.
  return <Badge {...badge}>{count > max ? `${max}+` : String(count)}</Badge>;
}

export function DotBadge(badge: Omit<BadgeProps, 'dot'>) {
  return <Badge {...badge} dot />;
}

export type NotificationBadgeProps = {
  /** The element that carries the badge. */
  children: ReactNode;
  count?: number;
  dot?: boolean;
  position?: 'top-right' | 'top-left' | 'bottom-right' | 'bottom-left';
  offset?: { x: number; y: number };
} & Omit<CountBadgeProps, 'children' | 'count' | 'dot'>;

export function NotificationBadge({
  children,
  count = 0,
  dot = false,
  position = 'top-right',
  offset = { x: 0, y: 0 },
  max,
  showZero,
  style,
  ...badge
}: NotificationBadgeProps) {
  // A dot doesn't depend on the count, so it's drawn even at zero.
  if (!dot && count === 0) return children;
  const vertical = position.startsWith('bottom') ? 'bottom' : 'top';
  const horizontal = position.endsWith('left') ? 'left' : 'right';
  // Places the badge 4 points outside both edges; a positive offset moves it inwards from
  // whichever corner is chosen. For bottom-left with x 10 and y 0, left is 6 and bottom is -4.
  const corner: ViewStyle = { [vertical]: offset.y - 4, [horizontal]: offset.x - 4 };
  // The caller's style comes last and can override the computed place.
  const placed = [styles.notification, corner, style];
  return (
    <View>
      {children}
      {dot ? (
        <DotBadge {...badge} style={placed} />
      ) : (
        <CountBadge {...badge} count={count} max={max} showZero={showZero} style={placed} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ notification: { position: 'absolute', zIndex: 10 } });
