import { Component, type ReactNode } from 'react';
import { HelpNumbers } from '../features/account/HelpNumbers';
import { LANDING_COPY } from '../i18n/accountCopy';
import { Section, ShellScreen } from '../ui';

/** The chat. Whenever it can't load, there are numbers to call in its place. */
export class SupportScreen extends Component<object, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render(): ReactNode {
    return this.state.hasFailed ? <HelpInstead /> : <Chat />;
  }
}

function Chat() {
  const { ChatLegalAidScreen }: typeof import('../features/chat/ChatLegalAidScreen') =
    require('../features/chat/ChatLegalAidScreen');
  return <ChatLegalAidScreen />;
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
