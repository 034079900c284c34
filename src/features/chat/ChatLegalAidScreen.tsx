// The chat with the assistant. Whatever answers, somebody is always answered, and always told what left the phone.
import { useFocusEffect, useIsFocused, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { noteFailure } from '../../core/diagnostics/noteFailure';
import { registerQuickExitClearer } from '../../core/quickExitClearers';
import { CHAT_STORAGE_COPY } from '../../i18n/chatErrorCopy';
import type { MainTabParamList } from '../../navigation/routes';
import { appearance } from '../../phone/appearance';
import { appState } from '../../phone/appState';
import { backButton } from '../../phone/backButton';
import { Button, LoadingState, useToast } from '../../ui';
import { AboveKeyboard } from '../../ui/screens/AboveKeyboard';
import { Screen } from '../../ui/screens/Screen';
import { useScrollsWhole } from '../../ui/screens/useScrollsWhole';
import { keepToastsAbove } from '../../ui/states/toastFloor';
import { AppText } from '../../ui/text/AppText';
import { useTheme } from '../../ui/theme/ThemeProvider';
import { borders, layout, spacing, typography } from '../../ui/theme/tokens';
import { startAutomaticLocalAssistantPreparation } from '../localAi/assistant/preparation';
import { isAiPilotDiagnosticsEnabled, recordAiPilotFeedback } from '../localAi/pilot/pilotDiagnostics';
import { useAuth } from '../session/AuthProvider';
import { isAnonymousAccountUser } from '../session/sessionChange';
import type { ChatMessage } from './chatMessage';
import type { ChatContext } from './desk/chatContext';
import { mergeChatSessions } from './desk/conversations';
import { createChatDesk } from './desk/createChatDesk';
import { ConsentModal } from './online/ConsentModal';
import type { ChatSession } from './online/chatApi';
import { resolveModelChooserRequest } from './setup/assistantSetupState';
import { assistantTypingLabel } from './setup/localModelLabels';
import { useAssistantChooser } from './setup/useAssistantChooser';
import { DEFAULT_LOCAL_CHAT_OWNER_ID } from './storage/localChatSessions';
import { copyChatText } from './thread/chatClipboard';
import { decideChatBackPress } from './thread/chatScroll';
import { getLastAssistantActionMessageId, getLastEditableUserMessageId } from './thread/messageActions';
import { useAssistantSetup } from './useAssistantSetup';
import { AssistantBadgeButton } from './views/AssistantBadgeButton';
import { AssistantChooser, type AssistantChooserForm } from './views/AssistantChooser';
import { ChatStatusPanel } from './views/ChatStatusPanel';
import { ChooserSheet } from './views/ChooserSheet';
import { Composer } from './views/Composer';
import { ConversationSidebar, ConversationsSheet } from './views/Conversations';
import { HelpNowCard } from './views/HelpNowCard';
import { MessageList } from './views/MessageList';
import { MessageRow, type MessageRowActions, type ReplyFeedback } from './views/MessageRow';
import { SetupView } from './views/SetupView';
import { SidebarButton } from './views/SidebarButton';

const WIDE_LAYOUT = 820;

export function ChatLegalAidScreen() {
  const { user, session, isLocalGuest } = useAuth();
  // While one person leaves, nobody is here, and nothing of a chat may be opened.
  if (!session && !isLocalGuest) return null;
  const owner = user?.id ?? DEFAULT_LOCAL_CHAT_OWNER_ID;
  const profile = user?.user_metadata.full_name;
  const name = typeof profile === 'string' && profile.trim() ? profile.trim().split(/\s+/)[0] : undefined;
  return (
    <Chat
      key={owner}
      owner={owner}
      isGuest={!user || isAnonymousAccountUser(user)}
      name={name ?? (user?.email?.trim().split('@')[0] || undefined)}
    />
  );
}

/** Of one person: with the next, everything starts anew. */
function Chat({ owner, isGuest, name }: { owner: string; isGuest: boolean; name?: string }) {
  const { colors } = useTheme();
  const { show } = useToast();
  const { width } = appearance.useWindow();
  const context = useRef<ChatContext | null>(null);
  const [desk] = useState(() =>
    createChatDesk({ id: owner, isGuest }, () => {
      if (!context.current) throw new Error('The chat was asked before it was there.');
      return context.current;
    }),
  );
  const state = useSyncExternalStore(desk.subscribe, desk.getState);
  const setup = useAssistantSetup(state);
  const { model, settings, setupState, gate, copy, onlineCopy, languageCode, isOnline } = setup;
  const { canChat } = setupState;
  const { conversation, conversations, messages } = state;
  const texts = onlineCopy.chat.model;
  const chooser = useAssistantChooser({
    model,
    settings,
    setupState,
    onlineRequests: desk.onlineRequests,
    copy,
    onlineCopy,
  });
  const [isListOpen, setListOpen] = useState(false);
  const [isStatusOpen, setStatusOpen] = useState(false);
  const [feedback, setFeedback] = useState<Readonly<Record<string, ReplyFeedback>>>({});

  const isLow = useScrollsWhole();
  const isWide = width >= WIDE_LAYOUT;
  const [sidebar, setSidebar] = useState({ isWide, isOpen: isWide });
  if (sidebar.isWide !== isWide) setSidebar({ isWide, isOpen: isWide });
  const showSidebar = (isOpen: boolean) => setSidebar({ isWide, isOpen });

  const isLoading = state.isLoading || !settings.loaded;

  useEffect(() => {
    context.current = {
      languageCode,
      isOnline,
      canChat,
      preferLocal: setup.preferLocal,
      isReadyNow: setup.isReadyNow,
      isDownloading: model.status.state === 'downloading',
      copy,
      onPreparationProgress: model.onPreparationProgress,
      show,
    };
  });
  useEffect(() => desk.start(), [desk]);
  useEffect(() => registerQuickExitClearer(desk.stopAll), [desk]);
  useEffect(
    () =>
      appState.onChange((status) => {
        if (status === 'active') desk.retry();
        else desk.saveLeftovers();
      }),
    [desk],
  );
  useEffect(() => {
    if (conversation?.id && isOnline) void desk.processQueue();
  }, [desk, conversation?.id, isOnline]);

  useChooserRequests(chooser.openSheet, () => setup.setReadingSaved(false), {
    loaded: !isLoading && model.isHydrated,
    canChat,
  });
  useSecondStart(setup.hasEntered && model.status.state === 'error' && model.status.modelDownloaded, () =>
    startAutomaticLocalAssistantPreparation(model.onPreparationProgress),
  );
  const refreshOffer = useEffectEvent(() => void chooser.refreshSettings());
  const showsSetup = gate.showSetupScreen;
  useEffect(() => {
    if (showsSetup) refreshOffer();
  }, [showsSetup]);
  useBackPress(() => {
    const decision = decideChatBackPress({
      isFocused: true,
      showingSetupScreen: showsSetup,
      isWideLayout: isWide,
      sidebarExpanded: sidebar.isOpen && !isLoading,
    });
    if (decision === 'default') return false;
    showSidebar(false);
    return true;
  });

  const onFootLayout = useToastsAbove();

  const [rowActions] = useState<Omit<MessageRowActions, 'onFeedback'>>(() => ({
    onEdit: desk.startPromptEdit,
    onRetry: (message) => void desk.retryAssistantReply(message),
    onCopy: (message) => void copyMessage(message, context.current),
  }));
  const onFeedback = useCallback((messageId: string, value: ReplyFeedback) => {
    recordAiPilotFeedback(value);
    setFeedback((given) => ({ [messageId]: value, ...given }));
  }, []);

  function startNew() {
    setListOpen(false);
    if (!isWide) showSidebar(false);
    if (canChat) {
      Keyboard.dismiss();
      return void desk.startNewConversation();
    }
    setup.setReadingSaved(false);
    show({ title: texts.openSetup, message: texts.newChatNeedsSetup, variant: 'info' });
  }
  function openConversation(next: ChatSession) {
    setListOpen(false);
    if (!isWide) showSidebar(false);
    Keyboard.dismiss();
    desk.openConversation(next);
  }
  function openList() {
    Keyboard.dismiss();
    setListOpen(true);
    desk.refreshConversationList(conversations.length === 0).catch((error) => noteFailure('chat list failed', error));
  }

  const drawChooser = (form: AssistantChooserForm) => (
    <AssistantChooser
      form={form}
      setupState={setupState}
      model={model}
      actions={chooser}
      copy={copy}
      onlineCopy={onlineCopy}
      isLocalConversation={conversation !== null && setup.isLocal}
    />
  );
  const helpNow = <HelpNowCard copy={texts} note={copy.welcomeMessage} onCall={chooser.callHelpLine} />;

  if (isLoading) {
    return (
      <Screen edges={['left', 'right']}>
        <LoadingState title={copy.loadingChat} />
      </Screen>
    );
  }

  const editId = getLastEditableUserMessageId(messages);
  const retryId = getLastAssistantActionMessageId(messages);
  const renderMessage = (message: ChatMessage, previous: ChatMessage | undefined) => {
    const mayAct =
      message.role === 'user'
        ? message.id === editId && !gate.readOnly
        : message.id === retryId && gate.showRetryButton;
    const asksFeedback =
      isAiPilotDiagnosticsEnabled() && !message.isOffline && message.sources?.includes(model.label) === true;
    return (
      <MessageRow
        {...rowActions}
        onFeedback={onFeedback}
        message={message}
        copy={copy}
        languageCode={languageCode}
        isClose={previous?.role === message.role}
        action={mayAct ? (state.isBusy ? 'busy' : 'shown') : 'none'}
        feedback={asksFeedback ? (feedback[message.id] ?? 'open') : undefined}
      />
    );
  };
  const place = conversations.findIndex(({ id }) => id === conversation?.id);

  const thread = (
    <View style={styles.fill}>
      <View style={[styles.toolbar, { borderColor: colors.divider }]}>
        {!sidebar.isOpen && <SidebarButton onPress={() => showSidebar(true)} />}
        {/* The list of conversations tells it too. */}
        {!isLow && (
          <AppText accessibilityRole="header" style={[typography.titleSmall, styles.title]}>
            {place < 0 ? copy.newConversation : copy.conversationTitle(place + 1)}
          </AppText>
        )}
        <AssistantBadgeButton badge={setupState.choice.badge} copy={texts} onPress={chooser.openSheet} />
      </View>
      {conversation && setup.hasQuestion ? (
        <MessageList
          key={conversation.id}
          messages={messages}
          renderMessage={renderMessage}
          typingLabel={state.isTyping ? assistantTypingLabel(model, copy) : null}
          copy={copy}
        />
      ) : (
        <View style={styles.empty}>
          <AppText accessibilityRole="header" style={[typography.headlineSmall, styles.centred]}>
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
              {helpNow}
            </>
          )}
        </View>
      )}
      <View onLayout={onFootLayout}>
        {canChat ? (
          <Composer
            text={desk.composer}
            copy={copy}
            isAvailable={conversation !== null}
            isBusy={state.isBusy}
            isEditing={state.editingMessageId !== null}
            onAttach={() => void desk.attachFiles()}
            onSend={() => void desk.submitMessage()}
            onStop={desk.stopActiveReply}
          />
        ) : (
          <View style={[styles.readOnly, { borderColor: colors.divider }]}>
            <AppText style={[typography.bodyS, { color: colors.textSecondary }]}>{texts.readOnlyNotice}</AppText>
            <Button title={texts.openSetup} fullWidth onPress={() => setup.setReadingSaved(false)} />
          </View>
        )}
      </View>
    </View>
  );

  return (
    <Screen edges={['left', 'right']}>
      <AboveKeyboard>
        {showsSetup ? (
          <SetupView
            chooser={model.isHydrated ? drawChooser('setup') : null}
            help={helpNow}
            setupState={setupState}
            copy={texts}
            onReadSaved={() => setup.setReadingSaved(true)}
          />
        ) : (
          <View style={styles.row}>
            {sidebar.isOpen && (
              <ConversationSidebar
                conversations={mergeChatSessions(conversation ? [conversation] : [], conversations)}
                openId={conversation?.id}
                copy={copy}
                languageCode={languageCode}
                isWide={isWide}
                modeBadge={setup.modeBadge}
                onOpen={openConversation}
                onNew={startNew}
                onClose={() => showSidebar(false)}
                onShowStatus={() => setStatusOpen(true)}
                onShowAll={openList}
              />
            )}
            {thread}
          </View>
        )}
      </AboveKeyboard>
      {isListOpen && (
        <ConversationsSheet
          conversations={conversations}
          openId={conversation?.id}
          copy={copy}
          languageCode={languageCode}
          isLoading={state.isListLoading}
          onOpen={openConversation}
          onNew={startNew}
          onClose={() => setListOpen(false)}
          onDelete={(gone) => void desk.deleteConversation(gone)}
        />
      )}
      {chooser.isSheetOpen && (
        <ChooserSheet copy={texts} onClose={chooser.closeSheet}>
          {drawChooser('sheet')}
        </ChooserSheet>
      )}
      <ChatStatusPanel isOpen={isStatusOpen} setup={setup} onClose={() => setStatusOpen(false)} />
      <ConsentModal
        visible={chooser.isAskingConsent}
        title={onlineCopy.consent.title}
        description={onlineCopy.consent.intro}
        consentText={onlineCopy.consent.points.map((point) => `• ${point}`).join('\n\n')}
        acceptText={onlineCopy.consent.agree}
        declineText={onlineCopy.consent.decline}
        onAccept={() => chooser.answerOnlineConsent(true)}
        onDecline={() => chooser.answerOnlineConsent(false)}
        onClose={() => chooser.answerOnlineConsent(false)}
      />
    </Screen>
  );
}

async function copyMessage({ content }: ChatMessage, context: ChatContext | null): Promise<void> {
  if (!context) return;
  const { copiedTitle, copiedMessage, copyFailedTitle, copyFailedMessage } = context.copy.toast;
  try {
    await copyChatText(content);
    context.show({ title: copiedTitle, message: copiedMessage, variant: 'success' });
  } catch (error) {
    noteFailure('chat copy failed', error);
    context.show({ title: copyFailedTitle, message: copyFailedMessage, variant: 'error' });
  }
}

/** Other screens ask for the assistant chooser; each wish counts once. */
function useChooserRequests(
  openSheet: () => void,
  openSetup: () => void,
  { loaded, canChat }: { loaded: boolean; canChat: boolean },
) {
  const { params } = useRoute<{ key: string; name: 'Support'; params?: MainTabParamList['Support'] }>();
  const request = params?.openModelChooser;
  const handled = useRef<number | undefined>(undefined);
  const answer = useEffectEvent((decision: 'sheet' | 'setup') => (decision === 'sheet' ? openSheet() : openSetup()));
  useEffect(() => {
    const decision = resolveModelChooserRequest({ request, handledRequest: handled.current, loaded, canChat });
    if (decision === 'none' || decision === 'wait') return;
    handled.current = request;
    answer(decision);
  }, [request, loaded, canChat]);
}

/** A saved model that did not start gets one more chance while the screen is there. */
function useSecondStart(isNeeded: boolean, start: () => Promise<unknown>) {
  const isDone = useRef(false);
  const startOnce = useEffectEvent(() => {
    if (isDone.current) return;
    isDone.current = true;
    start().catch((error) => noteFailure('local assistant background reload failed', error));
  });
  useEffect(() => {
    if (isNeeded) startOnce();
  }, [isNeeded]);
}

function useBackPress(onBack: () => boolean) {
  const handle = useEffectEvent(onBack);
  useFocusEffect(useCallback(() => backButton.onPress(() => handle()), []));
}

/** Notices stand above the field that the person writes in. */
function useToastsAbove() {
  const [height, setHeight] = useState(0);
  const isFocused = useIsFocused();
  useEffect(() => (isFocused && height > 0 ? keepToastsAbove(height) : undefined), [isFocused, height]);
  return ({ nativeEvent }: { nativeEvent: { layout: { height: number } } }) => setHeight(nativeEvent.layout.height);
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  row: { flex: 1, flexDirection: 'row' },
  toolbar: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.xs,
    borderBottomWidth: borders.hairline,
  },
  title: { flex: 1, paddingLeft: spacing.xxs },
  empty: { flex: 1, justifyContent: 'center', gap: spacing.md, padding: layout.screenGutter },
  centred: { textAlign: 'center' },
  middle: { alignSelf: 'center' },
  readOnly: { gap: spacing.sm, padding: layout.screenGutter, borderTopWidth: borders.hairline },
});
