// The assistant that answers online: for whoever has an account, and has agreed to the wording in force.
import { Refusal, type Routes, readJson } from './routing.ts';
import type { World } from './world.ts';

type Turn = { role: string; content: string };

const LONGEST_MESSAGE = 4000;

/** How it answers, and what it was asked; a test changes the one and reads the other. */
export const newAssistantDesk = () => ({ source: 'online', asked: [] as Turn[][] });

export function assistant({ accounts, configuration, assistantDesk }: World): Routes {
  return {
    'POST /api/assistant/v1/reply': async (request) => {
      accounts.signedIn(request);
      const { consent, language, messages } = await readJson(request);
      const { purpose, version } = (consent ?? {}) as Record<string, unknown>;
      if (purpose !== 'online_assistant' || version !== configuration.onlineAssistantConsentVersion) {
        throw new Refusal(403, 'consent_required', 'Nobody agreed to this');
      }
      const turns = (Array.isArray(messages) ? messages : []) as Turn[];
      const last = turns.at(-1);
      if (last?.role !== 'user' || language !== 'en') throw new Refusal(400, 'invalid_request', 'There is no question');
      if (turns.some(({ content }) => content.length > LONGEST_MESSAGE)) {
        throw new Refusal(413, 'payload_too_large', 'That is too long');
      }
      assistantDesk.asked.push(turns);
      const reply = `You asked: **${last.content}**\n\n1. Call 1195\n2. Go to the nearest hospital`;
      return { source: assistantDesk.source, reply, model: 'stand-in' };
    },
  };
}
