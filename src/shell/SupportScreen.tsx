/*
 * Shows the chat, and numbers to call once drawing the chat has thrown. The error sets hasFailed,
 * which swaps the content on the next render, and is then noted and passed on. Nothing here sets
 * hasFailed back, so the numbers stay until the screen is mounted anew.
 */
import { Component, type ReactNode } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { HelpNumbers } from '~/features/account/HelpNumbers';
import { ChatLegalAidScreen } from '~/features/chat/ChatLegalAidScreen';
import { LANDING_COPY } from '~/i18n/accountCopy';
import { Section, ShellScreen } from '~/ui';
import { ScreenFailed } from './ScreenBoundary';

/** The chat. Whenever it can't load, there are numbers to call in its place. */
export class SupportScreen extends Component<object, { hasFailed: boolean }> {
  static override contextType = ScreenFailed;
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    noteFailure('the chat could not be drawn', error);
    // The error stops at this class and never reaches the boundary around the screen, so
    // ScreenFailed has to be called from here as well.
    (this.context as () => void)();
  }

  override render(): ReactNode {
    return this.state.hasFailed ? <HelpInstead /> : <ChatLegalAidScreen />;
  }
}

function HelpInstead() {
  return (
    <ShellScreen>
      <Section title={LANDING_COPY.helpTitle} description={LANDING_COPY.helpNote}>
        <HelpNumbers />
      </Section>
    </ShellScreen>
  );
}
