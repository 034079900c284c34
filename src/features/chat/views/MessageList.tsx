// The messages of one conversation. It opens at the newest, and draws older ones as the person goes up.
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  ActivityIndicator,
  FlatList,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  StyleSheet,
  View,
} from 'react-native';
import type { ChatLegalAidCopy } from '~/i18n/chatCopyEn';
import { Button } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AccessibilityManager } from '~/ui/hooks/AccessibilityManager';
import { useReducedMotion } from '~/ui/hooks/useReducedMotion';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { shadow } from '~/ui/theme/shadow';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, layout, radii, spacing } from '~/ui/theme/tokens';
import type { ChatMessage } from '../chatMessage';
import { useElsewhere } from '../chatScreenHooks';
import { decideChatAutoScroll, nextFollowingBottom, type ScrollReason } from '../thread/chatScroll';
import { isSameDay } from '../thread/formatMessageTime';

/**
 * Rows drawn at first, and rows added with each step up. Of 30 messages, 18 are hidden at the
 * start, then 6, then none.
 */
const PAGE = 12;
/** This close to the top, the previous page is drawn. */
const NEAR_TOP = 600;
const keyOf = ({ id }: ChatMessage) => id;

type MessageListProps = {
  /**
   * Oldest first: the last one is taken as the newest.
   */
  messages: readonly ChatMessage[];
  /**
   * Also gets the message above, or undefined for the first row drawn, even while older ones are
   * hidden above it.
   */
  renderMessage: (message: ChatMessage, previous: ChatMessage | undefined) => ReactNode;
  /** Shown while a reply is on its way. */
  typingLabel: string | null;
  copy: ChatLegalAidCopy;
};

/** A new conversation needs a new `key`. */
export function MessageList({ messages, renderMessage, typingLabel, copy }: MessageListProps) {
  const { colors } = useTheme();
  const reducedMotion = useReducedMotion();
  const isElsewhere = useElsewhere();
  const list = useRef<FlatList<ChatMessage>>(null);
  // Counted from the oldest message and worked out only on mount. New messages therefore join the
  // drawn ones at the end and hide nothing above.
  const [hiddenCount, setHiddenCount] = useState(() => Math.max(0, messages.length - PAGE));
  const [hasNewBelow, setNewBelow] = useState(false);
  // A ref, like the ones below: scroll events change it often, and nothing that is drawn depends
  // on it.
  const following = useRef(true);
  const userScrolling = useRef(false);
  // The last message that follow has dealt with. It starts as the one present on mount, so opening
  // an old conversation announces nothing.
  const newest = useRef(messages.at(-1));
  // False until the content has been measured once, so that the first jump to the end is made
  // without animation.
  const isPlaced = useRef(false);
  /** The list itself only guesses how high a row is that it has not drawn yet. */
  const contentHeight = useRef(0);
  // Height of the newest row, needed to find where a reply begins.
  const lastHeight = useRef(0);
  /** A reply is read from its beginning. Once a finger has moved the list, it only follows its end. */
  const opensReply = useRef(true);

  // After an edit there may be fewer messages than were hidden.
  const start = Math.min(hiddenCount, Math.max(0, messages.length - PAGE));
  // If 18 were hidden and an edit leaves 15 messages, start is 3 and the last 12 are still drawn.
  const shown = messages.slice(start);
  // Undefined in an empty conversation, which then has no header. Otherwise its day heads the list
  // once nothing is hidden above it.
  const first = shown[0];

  // The moves to the end all go through here. decideChatAutoScroll may answer with a scroll, with
  // the button for new messages, or with neither. Calls that come from a mere change of layout
  // leave hasNewContent false.
  function scrollToLatest(reason: ScrollReason, hasNewContent = false) {
    const decision = decideChatAutoScroll({
      reason,
      followingBottom: following.current,
      userScrolling: userScrolling.current,
      hasNewContent,
    });
    if (decision === 'show-new-message') setNewBelow(true);
    if (decision !== 'scroll') return;
    // Going to the end also takes up following again, so the next change in height is judged from
    // there.
    following.current = true;
    userScrolling.current = false;
    setNewBelow(false);
    // While typingLabel is set, the footer stands below the last row and the sum in the next line
    // would not hold, so the list goes to its end instead.
    const isReply = opensReply.current && newest.current?.role === 'assistant' && !typingLabel;
    // With content 2000 high and a reply of 700, the offset is 1300 less spacing.md, the padding
    // at the bottom: there the reply begins. Otherwise the full height is asked for. That lies
    // beyond the last place the list can scroll to, and the scroll view stops at its end.
    const offset = contentHeight.current - (isReply ? lastHeight.current + spacing.md : 0);
    list.current?.scrollToOffset({ offset: Math.max(0, offset), animated: isPlaced.current && !reducedMotion });
  }

  // An effect event sees the current typingLabel and copy of the props without being a dependency,
  // so the effect below runs only when the last message changes.
  const follow = useEffectEvent((last: ChatMessage | undefined) => {
    const before = newest.current;
    newest.current = last;
    // The same message in a new object, say with another delivery status, is no news. The dates
    // are compared as objects, so whoever copies a message must keep its createdAt, or it is
    // announced again.
    if (!last || (last.id === before?.id && last.createdAt === before.createdAt)) return;
    opensReply.current = true;
    // A reply that comes while the person is elsewhere is not announced on their return, since
    // newest has already moved on to it.
    if (last.role === 'assistant' && !isElsewhere()) {
      AccessibilityManager.announce(last.content.replace(/[*_`#]/g, ''), 'polite');
    }
    // Waits for a frame, so that the new row can be drawn first. A message of the person's own
    // asks with 'force', a reply with 'content', and so only the reply depends on where the person
    // is reading.
    const frame = requestAnimationFrame(() => scrollToLatest(last.role === 'user' ? 'force' : 'content', true));
    return () => cancelAnimationFrame(frame);
  });
  const last = messages.at(-1);
  // Returns what follow returns, so a frame that is still waiting is cancelled when the next
  // message comes or the list goes away.
  useEffect(() => follow(last), [last]);

  function onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    const { contentSize, layoutMeasurement, contentOffset } = nativeEvent;
    following.current = nextFollowingBottom({
      wasFollowing: following.current,
      metrics: {
        contentHeight: contentSize.height,
        viewportHeight: layoutMeasurement.height,
        offsetY: contentOffset.y,
      },
      userScrolling: userScrolling.current,
    });
    // Older rows are added only while the end is not being followed. In a short list the end
    // itself lies within NEAR_TOP, and page after page would be drawn without anybody going up.
    // The step is taken from start, since hiddenCount may be too large after an edit.
    if (following.current) setNewBelow(false);
    else if (contentOffset.y < NEAR_TOP && start > 0) setHiddenCount(Math.max(0, start - PAGE));
  }

  // Makes the handler for the beginning or the end of a drag or of its momentum. Each of them also
  // clears opensReply, which stays so until another message comes.
  const scrolls = (isScrolling: boolean) => () => {
    userScrolling.current = isScrolling;
    opensReply.current = false;
  };

  return (
    <View style={styles.fill}>
      <FlatList
        ref={list}
        data={shown}
        keyExtractor={keyOf}
        renderItem={({ item, index }) => (
          <View
            onLayout={({ nativeEvent }) => {
              // Only the newest row matters here. It reports again whenever its height changes,
              // and the list then goes after it if it may.
              if (item.id !== newest.current?.id) return;
              lastHeight.current = nativeEvent.layout.height;
              scrollToLatest('content');
            }}
          >
            {renderMessage(item, shown[index - 1])}
          </View>
        )}
        initialNumToRender={PAGE}
        removeClippedSubviews={false}
        // Messages that are added above don't move the text that is being read.
        maintainVisibleContentPosition={{ minIndexForVisible: 0 }}
        keyboardShouldPersistTaps="handled"
        scrollEventThrottle={32}
        onScroll={onScroll}
        onScrollBeginDrag={scrolls(true)}
        onScrollEndDrag={scrolls(false)}
        onMomentumScrollBegin={scrolls(true)}
        onMomentumScrollEnd={scrolls(false)}
        onContentSizeChange={(_width, height) => {
          // The order counts: the scroll reckons with the stored height, and isPlaced is set after
          // it so that the first placing is not animated.
          contentHeight.current = height;
          scrollToLatest('content');
          isPlaced.current = true;
        }}
        onLayout={() => scrollToLatest('content')}
        style={styles.fill}
        contentContainerStyle={styles.content}
        ListHeaderComponent={
          start > 0 ? (
            // Without a finger that drags, nobody would get there.
            <Button
              title={copy.earlierMessages}
              variant="ghost"
              style={styles.earlier}
              onPress={() => setHiddenCount(Math.max(0, start - PAGE))}
            />
          ) : first ? (
            <View style={styles.day}>
              <AppText type="labelMedium" tone="textSecondary">
                {isSameDay(first.createdAt, new Date())
                  ? copy.today
                  : first.createdAt.toLocaleDateString(undefined, { month: 'short', day: 'numeric' })}
              </AppText>
              <View style={[styles.rule, { backgroundColor: colors.divider }]} />
            </View>
          ) : undefined
        }
        ListFooterComponent={
          typingLabel ? (
            <View accessibilityLiveRegion="polite" style={styles.typing}>
              <ActivityIndicator size="small" color={colors.primary} aria-hidden />
              <AppText type="bodySmall" tone="textSecondary" style={styles.typingText}>
                {typingLabel}
              </AppText>
            </View>
          ) : undefined
        }
      />
      {hasNewBelow && (
        <View style={styles.pillRoom}>
          <Touchable
            onPress={() => scrollToLatest('force')}
            accessibilityLabel={copy.newMessageBelow}
            style={[styles.pill, shadow('raised'), { backgroundColor: colors.surface, borderColor: colors.border }]}
          >
            <AppText type="labelLarge" tone="primary">
              {copy.newMessageBelow}
            </AppText>
            <Icon name="arrow-down" size={18} color={colors.primary} />
          </Touchable>
        </View>
      )}
    </View>
  );
}

/**
 * pillRoom spans the full width to centre the button. With box-none, touches beside the button
 * still reach the list.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  content: { flexGrow: 1, paddingHorizontal: layout.screenGutter, paddingTop: spacing.sm, paddingBottom: spacing.md },
  earlier: { alignSelf: 'center' },
  day: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  rule: { flex: 1, height: borders.hairline },
  typing: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs, paddingTop: spacing.md },
  typingText: { flexShrink: 1 },
  pillRoom: { position: 'absolute', left: 0, right: 0, bottom: 12, alignItems: 'center', pointerEvents: 'box-none' },
  pill: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.md,
    borderWidth: borders.standard,
    borderRadius: radii.round,
  },
});
