/*
 * Draws the chat of whoever uses this phone and ties together the desk, which holds the
 * conversation and does the work, the assistant's setup and the chooser. The outer component
 * settles whose chat it is, and its key gives each owner a separate inner one. That one creates a
 * single desk, draws from the desk's snapshots and passes the person's actions back to it. The
 * other way round, the desk reads the screen's present values through a ref that an effect refills
 * after each render. This effect stands before the one that starts the desk, because effects run
 * in the order they are written.
 */
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { registerQuickExitClearer } from '~/core/quickExitClearers';
import { startAutomaticLocalAssistantPreparation } from '~/features/localAi/assistant/preparation';
import { useAuth } from '~/features/session/AuthProvider';
import { isAnonymousAccountUser } from '~/features/session/sessionChange';
import { appearance } from '~/phone/appearance';
import { appState } from '~/phone/appState';
import { useToast } from '~/ui';
import { AboveKeyboard } from '~/ui/screens/AboveKeyboard';
import { Screen } from '~/ui/screens/Screen';
import { useScrollsWhole } from '~/ui/screens/useScrollsWhole';
import { useBackPress, useChooserRequests, useElsewhere, useSecondStart } from './chatScreenHooks';
import type { ChatContext } from './desk/chatContext';
import { mergeChatSessions } from './desk/conversations';
import { createChatDesk } from './desk/createChatDesk';
import { ConsentModal } from './online/ConsentModal';
import type { ChatSession } from './online/chatApi';
import { useAssistantChooser } from './setup/useAssistantChooser';
import { DEFAULT_LOCAL_CHAT_OWNER_ID } from './storage/localChatSessions';
import { decideChatBackPress } from './thread/chatScroll';
import { useAssistantSetup } from './useAssistantSetup';
import { AssistantChooser, type AssistantChooserForm } from './views/AssistantChooser';
import { ChatLoading } from './views/ChatLoading';
import { ChatStatusPanel } from './views/ChatStatusPanel';
import { ChooserSheet } from './views/ChooserSheet';
import { ConversationSidebar, ConversationsSheet } from './views/Conversations';
import { HelpNowCard } from './views/HelpNowCard';
import { SetupView } from './views/SetupView';
import { Thread } from './views/Thread';

/**
 * Window width from which the sidebar is open by default: 820 counts as wide, 819 doesn't.
 */
const WIDE_LAYOUT = 820;

export function ChatLegalAidScreen() {
  const { user, session, isLocalGuest } = useAuth();
  // While a person signs out nobody is signed in, and no chat may be opened.
  if (!session && !isLocalGuest) return null;
  // A guest without an account has no user id, so their chats are kept under one fixed owner of
  // this phone.
  const owner = user?.id ?? DEFAULT_LOCAL_CHAT_OWNER_ID;
  const profile = user?.user_metadata.full_name;
  // The first word of the profile name: "  Mary Ann " gives "Mary". Profile data may hold other
  // types or just spaces; then the part of the email before the @ is used below, and `||` turns an
  // empty part into no name.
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

/** The chat of one person. The next person gets a new one. */
function Chat({ owner, isGuest, name }: { owner: string; isGuest: boolean; name?: string }) {
  'use no memo';
  const { show, dismiss } = useToast();
  const { width } = appearance.useWindow();
  // Holds the values of the latest render, so that a reply which arrives late is handled with
  // today's language, connection and notices, not with those from when it was asked for.
  const context = useRef<ChatContext | null>(null);
  // The initialiser runs for the first render, so the desk outlives later ones. `owner` and
  // `isGuest` are read just then; another owner comes with a new key and so gets another desk.
  const [desk] = useState(() =>
    createChatDesk({ id: owner, isGuest }, () => {
      // The ref is empty until the effects have run once, so the desk must not ask for its context
      // while it is being created or drawn for the first time.
      if (!context.current) throw new Error('The chat was asked before it was there.');
      return context.current;
    }),
  );
  // Both functions are handed over without their object, so they must work without `this`. React
  // compares snapshots by identity: `getState` has to return the same object until something
  // changes.
  const state = useSyncExternalStore(desk.subscribe, desk.getState);
  const setup = useAssistantSetup(state);
  const { model, settings, setupState, gate, copy, onlineCopy, languageCode, isOnline } = setup;
  const { canChat } = setupState;
  const { conversation, conversations } = state;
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

  const isWide = width >= WIDE_LAYOUT;
  // The choice is remembered with the layout it was made in. Turning a phone from 800 to 1100 wide
  // finds `isWide` changed, and the state becomes open; turning back closes it. Setting state
  // while drawing makes React draw again at once, and then the two agree, so it doesn't loop.
  const [sidebar, setSidebar] = useState({ isWide, isOpen: isWide });
  if (sidebar.isWide !== isWide) setSidebar({ isWide, isOpen: isWide });
  const showSidebar = (isOpen: boolean) => setSidebar({ isWide, isOpen });

  const hasNoticeRoom = !useScrollsWhole();
  const isElsewhere = useElsewhere();
  const isLoading = state.isLoading || !settings.loaded;

  // Has no dependency list on purpose: it must run after every render, or the desk would go on
  // with old values.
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
      hasNoticeRoom,
      isElsewhere,
      show,
      dismiss,
    };
  });
  // `start` returns how to close the desk, and React calls that when the chat leaves the screen.
  useEffect(() => desk.start(), [desk]);
  useEffect(() => registerQuickExitClearer(desk.stopAll), [desk]);
  useEffect(
    () =>
      appState.onChange((status) => {
        // Any other status counts as leaving, since the system may end an app in the background
        // without further word. What could not be saved earlier is tried then, and again on
        // return.
        if (status === 'active') desk.retry();
        else desk.saveLeftovers();
      }),
    [desk],
  );
  // Depends on the conversation's id, not on its object, so a new message doesn't set off another
  // run. Opening a conversation while online does, and so does a connection that comes back.
  useEffect(() => {
    if (conversation?.id && isOnline) void desk.processQueue();
  }, [desk, conversation?.id, isOnline]);

  // Whether a wish leads to the sheet or to setup depends on `canChat`, so it isn't decided until
  // the chat, the settings and the model's state have been read.
  useChooserRequests(chooser.openSheet, () => setup.setReadingSaved(false), {
    loaded: !isLoading && model.isHydrated,
    canChat,
  });
  // A model that isn't on the phone has nothing to start again, so an error without a finished
  // download doesn't count.
  useSecondStart(setup.hasEntered && model.status.state === 'error' && model.status.modelDownloaded, () =>
    startAutomaticLocalAssistantPreparation(model.onPreparationProgress),
  );
  // An effect event sees the latest chooser without being a dependency. The refresh thus runs each
  // time the setup page appears, not with each render.
  const refreshOffer = useEffectEvent(() => void chooser.refreshSettings());
  const showsSetup = gate.showSetupScreen;
  useEffect(() => {
    if (showsSetup) refreshOffer();
  }, [showsSetup]);
  useBackPress(() => {
    // `isFocused` can be fixed because the hook listens only while the screen is in front. While
    // loading, the sidebar isn't drawn, so a press on back must not be spent on closing it.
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

  function startNew() {
    setListOpen(false);
    // In a narrow layout the sidebar covers the conversation and has to make way; in a wide one it
    // stays beside it.
    if (!isWide) showSidebar(false);
    if (canChat) {
      Keyboard.dismiss();
      return void desk.startNewConversation();
    }
    // Without an assistant no conversation is begun. The person is taken from reading saved chats
    // to setup, and the notice says why.
    setup.setReadingSaved(false);
    show({ title: texts.openSetup, message: texts.newChatNeedsSetup, variant: 'info' });
  }
  // Doesn't ask for `canChat`: saved conversations can be read without an assistant.
  function openConversation(next: ChatSession) {
    setListOpen(false);
    if (!isWide) showSidebar(false);
    Keyboard.dismiss();
    desk.openConversation(next);
  }
  // The sheet opens at once with what is known, and the refresh follows. If that fails, the
  // failure is noted and the sheet stays open.
  function openList() {
    Keyboard.dismiss();
    setListOpen(true);
    desk.refreshConversationList(conversations.length === 0).catch((error) => noteFailure('chat list failed', error));
  }

  // The setup page and the sheet share this, so a choice has the same effect in both.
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
  // Made before the loading page returns, so that the help line can be reached while loading,
  // during setup and in the chat.
  const helpNow = <HelpNowCard copy={texts} note={copy.welcomeMessage} onCall={chooser.callHelpLine} />;

  // This return must stay below all hooks, because React needs them in the same number and order
  // each time.
  if (isLoading) {
    return (
      <Screen edges={['left', 'right']}>
        <ChatLoading title={copy.loadingChat} help={helpNow} />
      </Screen>
    );
  }

  // Sheets and the consent question stand outside the part that moves with the keyboard. Closing
  // the consent question without an answer counts as a refusal. The open conversation is merged
  // into the sidebar's list, so it shows there even before the list has it.
  return (
    <Screen edges={['left', 'right']}>
      <AboveKeyboard>
        {showsSetup ? (
          <SetupView
            chooser={model.isHydrated ? drawChooser('setup') : null}
            help={helpNow}
            setupState={setupState}
            copy={texts}
            onUseBasic={chooser.chooseBasicAnswers}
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
            <Thread
              isCovered={sidebar.isOpen && !isWide}
              desk={desk}
              state={state}
              setup={setup}
              name={name}
              help={helpNow}
              onOpenSidebar={sidebar.isOpen ? undefined : () => showSidebar(true)}
              onOpenChooser={chooser.openSheet}
            />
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

const styles = StyleSheet.create({ row: { flex: 1, flexDirection: 'row' } });
