// The mails the server would send; a test or the page at "/" reads them here.
import type { Clock } from './world.ts';

export type Mail = { to: string; subject: string; text: string; link?: string; locale: string; at: string };

export function createMailbox(clock: Clock) {
  const mails: Mail[] = [];
  return {
    /** If off, the server behaves as if e-mail wasn't set up yet. */
    on: true,
    mails,
    send(mail: Omit<Mail, 'at'>) {
      if (this.on) mails.push({ ...mail, at: new Date(clock.now()).toISOString() });
    },
  };
}
