// One message of the chat, with what can be done about it.
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ChatLegalAidCopy } from '~/i18n/chatCopyEn';
import { getLocalAiPilotCopy } from '~/i18n/localAiCopy';
import { getOnlineAssistantCopy, isOnlineReplyMessage } from '~/i18n/onlineAssistantCopy';
import { Badge } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing, typography } from '~/ui/theme/tokens';
import type { ChatAttachment, ChatMessage } from '../chatMessage';
import { MarkdownText } from '../markdown/MarkdownText';
import { formatFileSize, formatMessageTime } from '../thread/formatMessageTime';

/** In larger type the name and the time would push the answer out of sight on a small phone. */
const LARGEST_HEAD = 1.3;

export type ReplyFeedback = 'helpful' | 'not-helpful';

/**
 * These take the message or its id, so one set of functions can serve all rows. They should keep
 * their identity between renders, or the memo of MessageRow saves nothing.
 */
export type MessageRowActions = {
  onCopy: (message: ChatMessage) => void;
  onEdit: (message: ChatMessage) => void;
  onRetry: (message: ChatMessage) => void;
  /**
   * Gets the id alone, because the answer is kept by message id and not in the message.
   */
  onFeedback: (messageId: string, value: ReplyFeedback) => void;
};

export type MessageRowProps = MessageRowActions & {
  message: ChatMessage;
  copy: ChatLegalAidCopy;
  /**
   * Chooses the texts about online and local replies, and is passed on when the time is formatted.
   */
  languageCode: string;
  /** The message above has the same author. */
  isClose: boolean;
  /** "busy": it can be seen, but not be pressed now. */
  action: 'none' | 'shown' | 'busy';
  /** Its words stand in the field below, to be changed. */
  isEdited: boolean;
  /** Absent where nobody asks how helpful a reply was. */
  feedback?: ReplyFeedback | 'open';
};

/**
 * memo compares the props one by one, by identity. A row is drawn again when its message object, a
 * flag or a function is another one, so a message has to be replaced and not changed in place, or
 * the row keeps its old words.
 */
export const MessageRow = memo(function MessageRow(props: MessageRowProps) {
  // Any role other than 'user' is drawn as a reply.
  const { message, isClose } = props;
  return (
    <View style={isClose ? styles.close : styles.apart}>
      {message.role === 'user' ? <Prompt {...props} /> : <Reply {...props} />}
    </View>
  );
});

/**
 * Copying is offered on each prompt. Editing appears only if action is not 'none', and while that
 * is 'busy' the button stays in its place but takes no press.
 */
function Prompt({ message, copy, languageCode, action, isEdited, onCopy, onEdit }: MessageRowProps) {
  const { colors } = useTheme();
  // Undefined for a message that was simply sent; the footer then holds nothing but the buttons.
  const status = describeDelivery(message, copy, languageCode);
  return (
    <View style={styles.prompt}>
      <View style={[styles.bubble, { backgroundColor: colors.primary }]}>
        <AppText type="bodyMedium" tone="primaryForeground">
          {message.content}
        </AppText>
        {message.attachments?.map((attachment) => (
          <AttachmentCard key={attachment.id} attachment={attachment} copy={copy} />
        ))}
      </View>
      <View style={styles.footer}>
        {status && (
          <AppText type="bodySmall" tone="textSecondary" style={styles.status}>
            {status}
          </AppText>
        )}
        <RowButton
          icon="copy-outline"
          label={`${copy.copyPrompt}: ${firstWords(message)}`}
          onPress={() => onCopy(message)}
        />
        {action !== 'none' && (
          <RowButton
            icon="create-outline"
            label={copy.editLatestPrompt}
            selected={isEdited || undefined}
            disabled={action === 'busy'}
            onPress={() => onEdit(message)}
          />
        )}
      </View>
    </View>
  );
}

function AttachmentCard({ attachment, copy }: { attachment: ChatAttachment; copy: ChatLegalAidCopy }) {
  const { colors } = useTheme();
  const { fileName, mimeType, size } = attachment;
  // An empty or undefined part drops out together with its dash. Without a type, the line begins
  // with the size.
  const meta = [mimeType, formatFileSize(size), copy.attachmentLocalLabel].filter(Boolean).join(' - ');
  return (
    <View style={[styles.attachment, { backgroundColor: colors.surface }]}>
      <Icon name={attachmentIcon(mimeType)} size={20} color={colors.primary} />
      <View style={styles.grow}>
        <AppText numberOfLines={1} ellipsizeMode="middle" type="bodySmall">
          {fileName}
        </AppText>
        <AppText numberOfLines={1} type="labelSmall" tone="textSecondary">
          {meta}
        </AppText>
      </View>
    </View>
  );
}

/**
 * An undefined type becomes '' and ends at the general document icon. Lower case comes first, so
 * 'Image/PNG' still gets the picture icon. For a PDF the word is looked for anywhere in the type,
 * which finds 'application/x-pdf' too.
 */
function attachmentIcon(mimeType = ''): IconName {
  const type = mimeType.toLowerCase();
  if (type.startsWith('image/')) return 'image-outline';
  if (type.startsWith('audio/')) return 'mic-outline';
  if (type.startsWith('video/')) return 'videocam-outline';
  return type.includes('pdf') ? 'document-text-outline' : 'document-attach-outline';
}

/**
 * Three things vary from reply to reply: the mark of its origin, the retry button, which goes by
 * action, and the two rating buttons, which are drawn only where feedback is set.
 */
function Reply({ message, copy, languageCode, action, feedback, onCopy, onRetry, onFeedback }: MessageRowProps) {
  const { colors } = useTheme();
  // Where there is no room, the card uses spacing.xs at its sides in place of spacing.md, which
  // leaves the text a wider line.
  const hasRoom = useRoomForPictures();
  // An online reply gets a cloud and a badge, any other one the icon of a phone.
  const isOnline = isOnlineReplyMessage(message);
  const { helpful, notHelpful } = getLocalAiPilotCopy(languageCode).feedback;
  // Both buttons take a press only while feedback is 'open'. Once it is 'helpful', that button is
  // coloured as the chosen one, the other turns faint, and neither can be pressed again.
  const rate = (value: ReplyFeedback, icon: IconName, label: string) => (
    <RowButton
      icon={icon}
      label={label}
      disabled={feedback !== 'open'}
      selected={feedback === value}
      onPress={() => onFeedback(message.id, value)}
    />
  );
  return (
    <View
      style={[
        styles.reply,
        !hasRoom && styles.narrow,
        { backgroundColor: colors.surface, borderColor: colors.divider },
      ]}
    >
      <View style={styles.author}>
        <Icon name={isOnline ? 'cloud-outline' : 'phone-portrait-outline'} size={16} color={colors.primary} />
        <AppText maxFontSizeMultiplier={LARGEST_HEAD} type="labelMedium" tone="textPrimary">
          {copy.assistantName}
        </AppText>
        {isOnline && (
          <Badge variant="info" size="sm">
            {getOnlineAssistantCopy(languageCode).chat.badge}
          </Badge>
        )}
        <AppText maxFontSizeMultiplier={LARGEST_HEAD} type="bodySmall" tone="textSecondary">
          {formatMessageTime(message.createdAt, languageCode, copy.unknownTime)}
        </AppText>
      </View>
      <MarkdownText
        content={message.content}
        textStyle={typography.bodyMedium}
        linkColor={colors.primary}
        codeBackgroundColor={colors.muted}
        codeTextColor={colors.textPrimary}
        quoteBorderColor={colors.border}
      />
      <View style={styles.sources}>
        {message.sources?.map((source) => (
          <Badge key={source} variant="secondary" size="sm" style={styles.source}>
            {source}
          </Badge>
        ))}
      </View>
      <View style={styles.actions}>
        <RowButton
          icon="copy-outline"
          label={`${copy.copyReply}: ${firstWords(message)}`}
          onPress={() => onCopy(message)}
        />
        {action !== 'none' && (
          <RowButton
            icon="refresh-outline"
            label={copy.retryLatestReply}
            disabled={action === 'busy'}
            onPress={() => onRetry(message)}
          />
        )}
        {feedback && rate('helpful', 'thumbs-up-outline', helpful)}
        {feedback && rate('not-helpful', 'thumbs-down-outline', notHelpful)}
      </View>
    </View>
  );
}

/** So that somebody who only hears the buttons knows which message is meant. */
function firstWords({ content }: ChatMessage): string {
  // '## Your rights at work, in short: ask' becomes 'Your rights at work, in short:', which is six
  // words. The marks are removed before the trim, because the space behind them would otherwise
  // give an empty first word.
  return content
    .replace(/[*_`#]/g, '')
    .trim()
    .split(/\s+/)
    .slice(0, 6)
    .join(' ');
}

/**
 * The drawn square is 28 wide. With a hitSlop of 8 on each side, the area that takes a touch is
 * 44. A disabled button turns faint only if it is not the selected one, so a rating that was given
 * stays easy to see.
 */
function RowButton({
  icon,
  label,
  disabled = false,
  selected,
  onPress,
}: {
  icon: IconName;
  /**
   * The icon has no words of its own, so this is what a screen reader says. It is not drawn.
   */
  label: string;
  disabled?: boolean;
  /**
   * Undefined where being selected has no meaning, as for copying; then no such state is passed
   * on.
   */
  selected?: boolean;
  onPress: () => void;
}) {
  const { colors } = useTheme();
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      accessibilityLabel={label}
      accessibilityState={{ disabled, selected }}
      hitSlop={8}
      style={[styles.button, disabled && !selected && styles.faint]}
    >
      <Icon name={icon} size={18} color={selected ? colors.primary : colors.textSecondary} />
    </Touchable>
  );
}

/**
 * Gives the line below a prompt, or undefined for no line. A status that is named here goes before
 * isOffline.
 */
function describeDelivery(message: ChatMessage, copy: ChatLegalAidCopy, languageCode: string): string | undefined {
  const { queued, localOnly, failed, offline } = copy.deliveryStatus;
  switch (message.deliveryStatus) {
    case 'queued':
      return queued;
    case 'local-only':
      return localOnly;
    // This text belongs to the online assistant's copy, so it is looked up by language and not
    // taken from deliveryStatus.
    case 'sent-online':
      return getOnlineAssistantCopy(languageCode).chat.sentOnlineStatus;
    case 'failed':
      return failed;
    // Stands apart from the default, so that a sent message is not called offline even if
    // isOffline is set.
    case 'sent':
      return undefined;
    // A message without a status, or with one not named above, is judged by isOffline alone.
    default:
      return message.isOffline ? offline : undefined;
  }
}

/**
 * narrow sets only paddingHorizontal, which goes before the padding of reply at the sides and
 * leaves top and bottom as they are. status may shrink, so a long text wraps and does not push the
 * buttons out of the row.
 */
const styles = StyleSheet.create({
  close: { paddingTop: spacing.xs },
  apart: { paddingTop: spacing.lg },
  grow: { flex: 1 },
  prompt: { alignSelf: 'flex-end', maxWidth: '88%', gap: spacing.xxs },
  bubble: {
    alignSelf: 'flex-end',
    maxWidth: '100%',
    gap: spacing.xs,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    borderRadius: radii.lg,
    borderBottomRightRadius: radii.xs,
  },
  attachment: {
    minHeight: 48,
    minWidth: 200,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.sm,
    paddingVertical: spacing.xs,
    borderRadius: radii.input,
  },
  footer: { flexDirection: 'row', alignItems: 'flex-start', justifyContent: 'flex-end', gap: spacing.sm },
  status: { flexShrink: 1, textAlign: 'right' },
  reply: { gap: spacing.sm, padding: spacing.md, borderRadius: radii.card, borderWidth: 1 },
  narrow: { paddingHorizontal: spacing.xs },
  author: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  sources: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xxs },
  source: { maxWidth: '100%', borderRadius: radii.sm },
  actions: { flexDirection: 'row', gap: spacing.md },
  button: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center' },
  faint: { opacity: 0.42 },
});
