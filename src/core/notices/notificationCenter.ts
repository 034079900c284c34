// Lets code without a screen show short notices. The component that draws toasts listens here; notices sent before it
// does are dropped.
import { isDecoyHeld } from '../decoyHold';
import { devPrivacyInfo } from '../diagnostics/privacyDiagnostics';

export type AppNotice = {
  title: string;
  message?: string;
  variant?: 'default' | 'success' | 'error' | 'warning' | 'info';
};

type NoticeHandler = (notice: AppNotice) => void;

export class NotificationCenter {
  private handler: NoticeHandler | undefined;

  /** The last one set wins. */
  setHandler(handler: NoticeHandler): void {
    this.handler = handler;
  }

  clearHandler(): void {
    this.handler = undefined;
  }

  notify(notice: AppNotice): void {
    if (isDecoyHeld()) return;
    if (this.handler) this.handler(notice);
    else devPrivacyInfo('notification emitted without UI handler', { variant: notice.variant ?? 'default' });
  }
}

export const notificationCenter = new NotificationCenter();
