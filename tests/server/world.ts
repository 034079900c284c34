// What the protocols share, and what a test looks at and changes.
import { createAccounts } from './accounts.ts';
import { newAssistantDesk } from './assistant.ts';
import { type HeldAttachment, type HeldCase, newPartnerDesk } from './cases.ts';
import { newChatRoom } from './chat.ts';
import type { HeldConsent, RightsRequest } from './consents.ts';
import { createMailbox } from './mailbox.ts';
import { newModelHost } from './models.ts';
import type { ServedPack } from './providerPack.ts';
import { newLibrary } from './tipsAndRights.ts';
import { createTraffic } from './traffic.ts';

export type Clock = { now(): number };
export type World = ReturnType<typeof createWorld>;

export function createWorld() {
  let ahead = 0;
  const clock: Clock = { now: () => Date.now() + ahead };
  const configuration: Record<string, unknown> & { features: Record<string, boolean> } = { features: {} };
  return {
    ...createTraffic(),
    clock,
    /** Lets time pass for the server: tokens and links expire, limits end. */
    advance(milliseconds: number) {
      ahead += milliseconds;
    },
    mailbox: createMailbox(clock),
    accounts: createAccounts(clock),
    /** Of every account. */
    consents: [] as HeldConsent[],
    rightsRequests: [] as RightsRequest[],
    cases: [] as HeldCase[],
    attachments: [] as HeldAttachment[],
    partners: newPartnerDesk(),
    modelHost: newModelHost(),
    assistantDesk: newAssistantDesk(),
    chatRoom: newChatRoom(),
    /** The released pack of support listings, if there is one. */
    directory: {} as { served?: ServedPack },
    library: newLibrary(),
    /** What the safety map was given. */
    signals: [] as unknown[],
    /** What the runtime configuration says; the app sees a change at its next refresh. */
    configuration,
  };
}
