// The person's conversations: beside the open one, and all of them in a sheet.
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import type { ChatLegalAidCopy } from '~/i18n/chatCopyEn';
import { appearance } from '~/phone/appearance';
import { Button, IconButton, Sheet, SheetContent, SheetHeader, SheetTitle } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { isLocalChatSession } from '../desk/conversations';
import type { ChatSession } from '../online/chatApi';
import { formatMessageTime } from '../thread/formatMessageTime';

/**
 * Only the start of the list is shown, in the order it was given. Of 12 conversations the sidebar
 * has 8, and the other 4 are reached through the button below them.
 */
const MOST_IN_SIDEBAR = 8;
/** From here on the longest word needs all the room there is. */
const LARGE_TYPE = 1.5;
const PRODUCT = 'KoraLune AI';
/**
 * Shared by the back arrow and the dimmed area beside the panel, since both close the sidebar.
 */
const COLLAPSE = 'Collapse conversation sidebar';

/**
 * No conversation, or one without a number, is called new. A number of 0 counts as none.
 */
export function nameOf(conversation: ChatSession | null, copy: ChatLegalAidCopy): string {
  return conversation?.number ? copy.conversationTitle(conversation.number) : copy.newConversation;
}

/**
 * What the sidebar and the sheet have in common. Without an openId no row is marked as open, and
 * every row can be pressed.
 */
type ListProps = {
  conversations: readonly ChatSession[];
  openId?: string;
  copy: ChatLegalAidCopy;
  languageCode: string;
  onOpen: (conversation: ChatSession) => void;
  onNew: () => void;
};

type SidebarProps = ListProps & {
  /** Beside the messages, not over them. */
  isWide: boolean;
  /**
   * Shown under the name, and also read out as part of the button's label.
   */
  modeBadge: string;
  onClose: () => void;
  onShowStatus: () => void;
  onShowAll: () => void;
};

/**
 * Builds one panel and places it in one of two ways: as it is when there is room beside the
 * messages, otherwise over them with a dimmed area that closes it. The panel scrolls as a whole,
 * so its last button stays reachable on a low screen or with large type.
 */
export function ConversationSidebar(props: SidebarProps) {
  const { conversations, openId, copy, isWide, modeBadge, onNew, onClose, onShowStatus, onShowAll } = props;
  const { colors } = useTheme();
  // At a font scale of 1.5 or more the panel takes 88% of the width in place of its fixed 248.
  const isLarge = appearance.useWindow().fontScale >= LARGE_TYPE;
  const panel = (
    <ScrollView
      style={[styles.sidebar, isLarge && styles.wide, { backgroundColor: colors.surface, borderColor: colors.divider }]}
      contentContainerStyle={styles.column}
    >
      <View style={styles.head}>
        <IconButton icon="arrow-back" accessibilityLabel={COLLAPSE} onPress={onClose} />
        <Touchable
          onPress={onShowStatus}
          accessibilityLabel={`${copy.modal.chatStatusTitle}: ${modeBadge}`}
          style={styles.name}
        >
          <AppText type="titleSmall">{PRODUCT}</AppText>
          <View style={styles.mode}>
            <AppText type="bodySmall" tone="primary" style={styles.shrink}>
              {modeBadge}
            </AppText>
            <Icon name="information-circle-outline" size={16} color={colors.primary} />
          </View>
        </Touchable>
      </View>
      <Button
        title={copy.newConversationShort}
        accessibilityLabel={copy.startNewChat}
        fullWidth
        icon={<Icon name="create-outline" size={18} color={colors.primaryForeground} />}
        onPress={onNew}
      />
      <View style={[styles.line, { backgroundColor: colors.divider }]} />
      <AppText accessibilityRole="header" type="labelSmall" tone="textSecondary">
        {copy.conversations.toUpperCase()}
      </AppText>
      <View style={styles.rows}>
        {conversations.slice(0, MOST_IN_SIDEBAR).map((conversation) => (
          <ConversationRow
            key={conversation.id}
            {...props}
            conversation={conversation}
            title={nameOf(conversation, copy)}
            isOpen={conversation.id === openId}
          />
        ))}
      </View>
      <Button title={copy.openConversations} variant="secondary" size="sm" fullWidth onPress={onShowAll} />
    </ScrollView>
  );
  // The dimmed area below comes before the panel, so the panel lies on top of it and keeps its own
  // taps. Only a tap beside the panel closes it.
  if (isWide) return panel;
  return (
    <View style={styles.over}>
      <Touchable
        onPress={onClose}
        accessibilityLabel={COLLAPSE}
        style={[StyleSheet.absoluteFill, { backgroundColor: colors.scrim }]}
      />
      {panel}
    </View>
  );
}

/**
 * Callers spread their own props into a row, and it takes just these three from them. The rest is
 * worked out for each conversation.
 */
type RowProps = Pick<ListProps, 'copy' | 'languageCode' | 'onOpen'> & {
  conversation: ChatSession;
  title: string;
  isOpen: boolean;
};

/**
 * Used by both the sidebar and the sheet. The row of the open conversation is disabled, so
 * pressing it can't open the same one again, and it is marked as selected for screen readers.
 */
function ConversationRow({ conversation, title, isOpen, copy, languageCode, onOpen }: RowProps) {
  const { colors } = useTheme();
  // With large type the icon gives way, so the title gets its room.
  const isLarge = appearance.useWindow().fontScale >= LARGE_TYPE;
  // One of these two ends the line under the title and tells whether the conversation is local to
  // the phone or synced. An open local one reads "openNow - time - localPhone" with the copy's
  // words. For the others the first part is false and is filtered out, so no stray dash is left.
  const { localPhone, syncedHistory } = copy.currentMeta;
  const time = formatMessageTime(conversation.lastActivity, languageCode, copy.unknownTime);
  return (
    <Touchable
      onPress={() => onOpen(conversation)}
      disabled={isOpen}
      accessibilityLabel={`${copy.openConversations}: ${title}`}
      accessibilityState={{ selected: isOpen, disabled: isOpen }}
      style={[styles.row, isOpen && { backgroundColor: colors.primaryMuted }]}
    >
      {!isLarge && (
        <Icon
          name={isOpen ? 'chatbubble' : 'chatbubble-outline'}
          size={18}
          color={isOpen ? colors.primary : colors.textSecondary}
        />
      )}
      <View style={styles.texts}>
        <AppText type="titleSmall" tone={isOpen ? 'primary' : undefined}>
          {title}
        </AppText>
        <AppText type="bodySmall" tone="textSecondary">
          {[isOpen && copy.openNow, time, isLocalChatSession(conversation) ? localPhone : syncedHistory]
            .filter(Boolean)
            .join(' - ')}
        </AppText>
      </View>
    </Touchable>
  );
}

/**
 * Adds what only the full list can do: show that it is loading, and delete.
 */
type SheetProps = ListProps & {
  isLoading: boolean;
  onClose: () => void;
  onDelete: (conversation: ChatSession) => void;
};

/**
 * Open for as long as it is mounted, so the parent must remove it on onClose. Conversations
 * already known stay visible and usable under the loading line. The text for an empty list waits
 * until loading is over, so nobody is told too early that there are none.
 */
export function ConversationsSheet(props: SheetProps) {
  const { conversations, openId, copy, isLoading, onNew, onClose, onDelete } = props;
  const { colors } = useTheme();
  return (
    <Sheet open onOpenChange={onClose}>
      <SheetContent snapPoints={[1]}>
        <SheetHeader style={styles.sheetHeader}>
          <SheetTitle style={styles.shrink}>{copy.conversations}</SheetTitle>
          <Button
            title={copy.newConversationShort}
            accessibilityLabel={copy.startNewChat}
            size="sm"
            icon={<Icon name="create-outline" size={18} color={colors.primaryForeground} />}
            onPress={onNew}
          />
        </SheetHeader>
        {isLoading && (
          <View style={styles.loading}>
            <ActivityIndicator size="small" color={colors.primary} aria-hidden />
            <AppText tone="textSecondary">{copy.loading}</AppText>
          </View>
        )}
        {conversations.map((conversation) => {
          // Worked out once, so the row and its delete button name the same conversation.
          const title = nameOf(conversation, copy);
          // The delete button stands beside the row and not inside it. The open conversation's row
          // is disabled, yet it can still be deleted from here.
          return (
            <View key={conversation.id} style={styles.sheetRow}>
              <View style={styles.fill}>
                <ConversationRow
                  {...props}
                  conversation={conversation}
                  title={title}
                  isOpen={conversation.id === openId}
                />
              </View>
              <IconButton
                icon={<Icon name="trash-outline" size={20} color={colors.destructive} />}
                accessibilityLabel={`${copy.alerts.delete}: ${title}`}
                onPress={() => onDelete(conversation)}
              />
            </View>
          );
        })}
        {conversations.length === 0 && !isLoading && (
          <View style={styles.empty}>
            <AppText type="titleSmall">{copy.noConversationsTitle}</AppText>
            <AppText type="bodyS" tone="textSecondary">
              {copy.noConversationsSubtitle}
            </AppText>
          </View>
        )}
      </SheetContent>
    </Sheet>
  );
}

/**
 * 'wide' has to follow 'sidebar' in the style list, because the later width wins. 'fill' lets a
 * row in the sheet take all the width that the delete button leaves.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  shrink: { flexShrink: 1 },
  over: { ...StyleSheet.absoluteFill, zIndex: 2, flexDirection: 'row' },
  sidebar: { flexGrow: 0, flexShrink: 0, width: 248, borderRightWidth: borders.hairline },
  wide: { width: '88%' },
  column: { flexGrow: 1, gap: spacing.sm, padding: spacing.sm },
  head: { flexDirection: 'row', alignItems: 'center', gap: spacing.xxs },
  name: { flex: 1, minHeight: touchTargets.minimum, justifyContent: 'center' },
  mode: { flexDirection: 'row', alignItems: 'center', gap: spacing.xxs },
  line: { height: borders.hairline },
  rows: { flexGrow: 1, gap: spacing.xxs },
  row: {
    minHeight: touchTargets.row,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.sm,
    paddingVertical: spacing.xs,
    borderRadius: radii.input,
  },
  texts: { flex: 1 },
  sheetHeader: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.xs,
  },
  sheetRow: { flexDirection: 'row', alignItems: 'center', gap: spacing.xxs },
  loading: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs, paddingVertical: spacing.sm },
  empty: { alignItems: 'center', gap: spacing.xxs, paddingVertical: spacing.xl },
});
