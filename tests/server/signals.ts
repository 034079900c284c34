// The safety map's signals. Each lot comes once, under a consent that was not withdrawn.
import { Refusal, type Routes, readJson } from './routing.ts';
import type { World } from './world.ts';

export function signals({ accounts, consents, signals: held }: World): Routes {
  // Kept as long as these routes, and shared by all accounts.
  const lots = new Set<unknown>();
  return {
    'POST /api/rsi/signals/batch': async (request) => {
      accounts.signedIn(request);
      const { consent, ingestionId, signals: given } = await readJson(request);
      const { recordId } = (consent ?? {}) as { recordId?: unknown };
      if (!recordId || !ingestionId || !Array.isArray(given)) throw new Refusal(400, 'invalid_signals', 'No signals');
      // Only a withdrawn row refuses the lot; an id that isn't held passes.
      if (consents.some(({ id, status }) => id === recordId && status === 'withdrawn')) {
        throw new Refusal(403, 'consent_withdrawn', 'The consent was withdrawn');
      }
      // A lot sent again gets the same kind of answer but adds nothing. Refused lots never get
      // this far, so their id stays free for another try.
      if (!lots.has(ingestionId)) held.push(...given);
      lots.add(ingestionId);
      return { accepted: true, count: given.length };
    },
  };
}
