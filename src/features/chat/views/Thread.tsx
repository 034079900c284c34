// The open conversation: what was said, and where to write on.
import { type ReactNode, useCallback, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { copyText as copyChatText } from '~/core/copyText';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { isAiPilotDiagnosticsEnabled, recordAiPilotFeedback } from '~/features/localAi/pilot/pilotDiagnostics';
import { CHAT_STORAGE_COPY } from '~/i18n/chatErrorCopy';
import { Button, useToast } from '~/ui';
import { useScrollsWhole } from '~/ui/screens/useScrollsWhole';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, layout, spacing } from '~/ui/theme/tokens';
import type { ChatMessage } from '../chatMessage';
import type { ChatDesk, ChatState } from '../desk/createChatDesk';
import { assistantTypingLabel } from '../setup/localModelLabels';
import { getLastAssistantActionMessageId, getLastEditableUserMessageId } from '../thread/messageActions';
import type { AssistantSetup } from '../useAssistantSetup';
import { AssistantBadgeButton } from './AssistantBadgeButton';
import { Composer } from './Composer';
import { nameOf } from './Conversations';
import { MessageList } from './MessageList';
import { MessageRow, type ReplyFeedback } from './MessageRow';
import { SidebarButton } from './SidebarButton';

type ThreadProps = {
  /** By the list of conversations: then nothing of it is read out. */
  isCovered: boolean;
  desk: ChatDesk;
  state: ChatState;
  setup: AssistantSetup;
  /** The person's own. */
  name?: string;
  /** Shown while the phone gives no conversation. */
  help: ReactNode;
  /**
   * Where it is absent, the toolbar has no button for the sidebar.
   */
  onOpenSidebar?: () => void;
  onOpenChooser: () => void;
};

/**
 * Messages and their state come from state, what the person does goes to desk, and setup tells
 * what is allowed. The middle shows the list, an invitation to ask, or, without a conversation, a
 * way to try again together with help. Below it stands the composer or, if canChat is false, a
 * notice with a button that leaves reading.
 */
export function Thread({ isCovered, desk, state, setup, name, help, onOpenSidebar, onOpenChooser }: ThreadProps) {
  const { colors } = useTheme();
  // If true, the toolbar goes without its title and the heading of an empty conversation is
  // smaller, which leaves more height for the rest.
  const isLow = useScrollsWhole();
  // conversation may be null. The composer is then still drawn if canChat holds, but as not
  // available.
  const { conversation, messages } = state;
  const { model, setupState, gate, copy, onlineCopy, languageCode } = setup;
  const texts = onlineCopy.chat.model;
  const { badge } = setupState.choice;
  // feedback is taken out because a row gets only its own answer. What remains is spread into each
  // row as its functions.
  const { feedback, ...actions } = useRowActions(desk, copy.toast);

  // Both ids are found once per render, and each row then only compares its own id with them.
  const editId = getLastEditableUserMessageId(messages);
  const retryId = getLastAssistantActionMessageId(messages);
  const renderMessage = (message: ChatMessage, previous: ChatMessage | undefined) => {
    // One action prop can serve editing and retrying, since MessageRow draws the first only for a
    // prompt and the second only for a reply.
    const mayEdit = message.id === editId && !gate.readOnly;
    const mayRetry = message.id === retryId && gate.showRetryButton;
    // Asks only with diagnostics on, and only about a reply that has the present model's label
    // among its sources. Once a model with another label is in use, earlier replies lose their
    // rating buttons.
    const asksFeedback = isAiPilotDiagnosticsEnabled() && message.sources?.includes(model.label) === true;
    return (
      <MessageRow
        {...actions}
        message={message}
        copy={copy}
        languageCode={languageCode}
        isClose={previous?.role === message.role}
        isEdited={message.id === state.editingMessageId}
        action={mayEdit || mayRetry ? (state.isBusy ? 'busy' : 'shown') : 'none'}
        feedback={asksFeedback ? (feedback[message.id] ?? 'open') : undefined}
      />
    );
  };
  // The second condition looks at the latest prompt. It keeps the label right for a reply that was
  // asked for online, even if the choice for the next one has changed since.
  const isAskedOnline =
    setupState.choice.onlineAnswersNext ||
    messages.findLast(({ role }) => role === 'user')?.deliveryStatus === 'sent-online';
  // An online reply does not wait for the model on the phone, so its label does not go by the
  // state of that model.
  const typingLabel = isAskedOnline ? copy.assistantTyping.ready : assistantTypingLabel(model, copy);

  return (
    <View aria-hidden={isCovered} style={styles.fill}>
      <View style={[styles.toolbar, { borderColor: colors.divider }]}>
        {onOpenSidebar && <SidebarButton onPress={onOpenSidebar} />}
        {/* The list of conversations tells it too. */}
        {!isLow && (
          <AppText accessibilityRole="header" type="titleSmall" style={styles.title}>
            {nameOf(conversation, copy)}
          </AppText>
        )}
        <AssistantBadgeButton
          // Whoever chose online replies gets basic answers while there is no signal.
          badge={setupState.canChat && badge.kind === 'choose' ? { kind: 'basic' } : badge}
          copy={texts}
          onPress={onOpenChooser}
        />
      </View>
      {conversation && setup.hasQuestion ? (
        <MessageList
          key={conversation.id}
          messages={messages}
          renderMessage={renderMessage}
          typingLabel={state.isTyping ? typingLabel : null}
          copy={copy}
        />
      ) : (
        <ScrollView contentContainerStyle={styles.empty}>
          <AppText accessibilityRole="header" type={isLow ? 'titleSmall' : 'headlineSmall'} style={styles.centred}>
            {conversation ? copy.emptyPrompt(name ?? copy.defaultGreetingName) : copy.chatUnavailable}
          </AppText>
          {!conversation && (
            <>
              <Button
                title={CHAT_STORAGE_COPY.tryAgain}
                variant="secondary"
                style={styles.middle}
                onPress={desk.retry}
              />
              {help}
            </>
          )}
        </ScrollView>
      )}
      <View>
        {setupState.canChat ? (
          <Composer
            text={desk.composer}
            copy={copy}
            isAvailable={conversation !== null}
            isBusy={state.isBusy}
            isEditing={state.editingMessageId !== null}
            onLeave={desk.leaveEmptyEdit}
            onAttach={() => void desk.attachFiles()}
            onSend={() => void desk.submitMessage()}
            onStop={desk.stopActiveReply}
          />
        ) : (
          <View style={[styles.readOnly, { borderColor: colors.divider }]}>
            <AppText type="bodyS" tone="textSecondary">
              {texts.readOnlyNotice}
            </AppText>
            <Button title={texts.openSetup} fullWidth onPress={() => setup.setReadingSaved(false)} />
          </View>
        )}
      </View>
    </View>
  );
}

/** The same functions each time, so that no row is drawn anew for them. */
function useRowActions(desk: ChatDesk, copy: AssistantSetup['copy']['toast']) {
  const { show } = useToast();
  // Answers by message id. They last as long as Thread stays mounted; after that, the buttons are
  // open again.
  const [feedback, setFeedback] = useState<Readonly<Record<string, ReplyFeedback>>>({});
  // Taken apart into strings, which are compared by value. A new copy object with the same texts
  // then leaves onCopy the same function.
  const { copiedTitle, copiedMessage, copyFailedTitle, copyFailedMessage } = copy;

  const onCopy = useCallback(
    async ({ content }: ChatMessage) => {
      // The rows do not wait for this promise, so a failure has to be dealt with here: it is noted
      // for diagnostics and told to the person in a toast.
      try {
        await copyChatText(content);
        show({ title: copiedTitle, message: copiedMessage, variant: 'success' });
      } catch (error) {
        noteFailure('chat copy failed', error);
        show({ title: copyFailedTitle, message: copyFailedMessage, variant: 'error' });
      }
    },
    [show, copiedTitle, copiedMessage, copyFailedTitle, copyFailedMessage],
  );
  // The setter gets the earlier answers as an argument, so this function needs nothing from the
  // render and can stay the same for good.
  const onFeedback = useCallback((messageId: string, value: ReplyFeedback) => {
    recordAiPilotFeedback(value);
    // given is spread last, so the first answer stays. If it holds 'helpful' for a message, a
    // later 'not-helpful' for the same id changes nothing.
    setFeedback((given) => ({ [messageId]: value, ...given }));
  }, []);
  // desk's two functions are handed on as they are. They are called apart from desk, so they must
  // not rely on `this`, and the rows are spared a new drawing only while desk keeps them the same.
  return { feedback, onCopy, onFeedback, onEdit: desk.startPromptEdit, onRetry: desk.retryAssistantReply };
}

/**
 * title takes the width that is left over, which puts the assistant's badge at the far end of the
 * toolbar.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  toolbar: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.xs,
    borderBottomWidth: borders.hairline,
  },
  title: { flex: 1, paddingLeft: spacing.xxs },
  empty: { flexGrow: 1, justifyContent: 'center', gap: spacing.md, padding: layout.screenGutter },
  centred: { textAlign: 'center' },
  middle: { alignSelf: 'center' },
  readOnly: { gap: spacing.sm, padding: layout.screenGutter, borderTopWidth: borders.hairline },
});
