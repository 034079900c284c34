// Decides whether the list scrolls to new messages or only shows that there are some.

export type ScrollMetrics = { contentHeight: number; viewportHeight: number; offsetY: number };

export const CHAT_NEAR_BOTTOM_THRESHOLD = 80;

export function distanceFromBottom({ contentHeight, viewportHeight, offsetY }: ScrollMetrics): number {
  return Math.max(0, contentHeight - viewportHeight - offsetY);
}

export function isNearBottom(metrics: ScrollMetrics, threshold = CHAT_NEAR_BOTTOM_THRESHOLD): boolean {
  return distanceFromBottom(metrics) <= threshold;
}

/** Only scrolling by hand stops it from following new messages. */
export function nextFollowingBottom({
  wasFollowing,
  metrics,
  threshold,
  userScrolling,
}: {
  wasFollowing: boolean;
  metrics: ScrollMetrics;
  threshold?: number;
  userScrolling: boolean;
}): boolean {
  return isNearBottom(metrics, threshold) || (wasFollowing && !userScrolling);
}

export type ScrollReason = 'force' | 'content';

export function decideChatAutoScroll({
  reason,
  followingBottom,
  userScrolling,
  hasNewContent,
}: {
  reason: ScrollReason;
  followingBottom: boolean;
  userScrolling: boolean;
  hasNewContent: boolean;
}): 'scroll' | 'show-new-message' | 'stay' {
  if (reason === 'force' || (followingBottom && !userScrolling)) return 'scroll';
  return hasNewContent ? 'show-new-message' : 'stay';
}

/** What the phone's back button does on the chat. */
export function decideChatBackPress({
  isFocused,
  showingSetupScreen,
  isWideLayout,
  sidebarExpanded,
}: {
  isFocused: boolean;
  showingSetupScreen: boolean;
  isWideLayout: boolean;
  sidebarExpanded: boolean;
}): 'close-sidebar' | 'default' {
  return isFocused && !showingSetupScreen && !isWideLayout && sidebarExpanded ? 'close-sidebar' : 'default';
}
