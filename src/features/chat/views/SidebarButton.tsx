/*
 * Draws a menu icon button that reports its press to the caller.
 */
import { IconButton } from '~/ui';

export function SidebarButton({ onPress }: { onPress: () => void }) {
  return <IconButton icon="menu" accessibilityLabel="Expand conversation sidebar" onPress={onPress} />;
}
