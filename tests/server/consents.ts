// The consents that the maker's server holds for each account, and the requests people make about their data.
import { randomUUID } from 'node:crypto';
import { Refusal, type Routes, readJson } from './routing.ts';
import type { World } from './world.ts';

export type HeldConsent = {
  id: string;
  accountId: string;
  purpose: string;
  /**
   * Null only on a row that a withdrawal made for an id not held before. A consent given by POST
   * has a non-empty text here.
   */
  consent_version: string | null;
  status: 'granted' | 'withdrawn';
  granted_at: string;
  withdrawn_at: string | null;
};
export type RightsRequest = {
  id: string;
  accountId: string;
  /**
   * Looked up together with the account, so two accounts may use the same key.
   */
  idempotencyKey: string;
  request_type: string;
  status: string;
  due_at: string;
  created_at: string;
};

const REQUEST_TYPES = ['access', 'export', 'correction', 'restriction', 'objection', 'deletion'];
/**
 * In milliseconds, 2,592,000,000, to be added to the clock. A request made at noon UTC on 1 March
 * is due at noon UTC on 31 March, whatever the length of the month.
 */
const THIRTY_DAYS = 30 * 24 * 3_600_000;

/**
 * Both lists are the world's own arrays, and the signals route reads the same consents. Change
 * them in place: a new array put in their stead would not be seen there.
 */
export function consents({ clock, accounts, consents: held, rightsRequests }: World): Routes {
  const now = () => new Date(clock.now()).toISOString();
  const newConsent = (accountId: string, purpose: string, consent_version: string | null): HeldConsent => ({
    id: randomUUID(),
    accountId,
    purpose,
    consent_version,
    status: 'granted',
    granted_at: now(),
    withdrawn_at: null,
  });

  return {
    'GET /api/privacy/consents': (request) => {
      const { id } = accounts.signedIn(request);
      return { consents: held.filter(({ accountId }) => accountId === id).map(withoutOwner) };
    },
    'POST /api/privacy/consents': async (request) => {
      const { id: accountId } = accounts.signedIn(request);
      const { purpose, consentVersion } = await readJson(request);
      // A body that isn't a JSON object arrives from readJson as an empty one, so it ends here
      // with a 400 too.
      if (typeof purpose !== 'string' || typeof consentVersion !== 'string' || !purpose || !consentVersion) {
        throw new Refusal(400, 'invalid_consent', 'A purpose and its wording are needed');
      }
      const consent = newConsent(accountId, purpose, consentVersion);
      held.push(consent);
      return { consent: withoutOwner(consent) };
    },
    'POST /api/privacy/consents/:id/withdraw': (request, { id = '' }) => {
      const account = accounts.signedIn(request);
      const known = held.find((each) => each.id === id);
      // Another account's consent gets the answer "not found" and stays as it is, so the reply
      // doesn't tell that the id is in use.
      if (known && known.accountId !== account.id) throw new Refusal(404, 'not_found', 'There is no such consent');
      // A phone names its own consents for map signals. Signals that come after the withdrawal find it here.
      const consent = known ?? { ...newConsent(account.id, 'anonymous_aggregate', null), id };
      // The row is held under the id from the path, which replaces the random one. A second
      // withdrawal then finds this row instead of adding another.
      if (!known) held.push(consent);
      consent.status = 'withdrawn';
      // Only the first withdrawal sets the moment. Withdrawn at 10:00 and again at 11:00, the
      // consent still answers 10:00.
      consent.withdrawn_at ??= now();
      return { withdrawal: { id, status: consent.status, withdrawn_at: consent.withdrawn_at } };
    },

    'GET /api/privacy/dsar': (request) => {
      const { id } = accounts.signedIn(request);
      return { requests: rightsRequests.filter(({ accountId }) => accountId === id).map(withoutOwner) };
    },
    'POST /api/privacy/dsar': async (request) => {
      const { id: accountId } = accounts.signedIn(request);
      const { requestType, idempotencyKey } = await readJson(request);
      if (!REQUEST_TYPES.includes(String(requestType)) || typeof idempotencyKey !== 'string' || !idempotencyKey) {
        throw new Refusal(400, 'invalid_request', 'This request cannot be taken');
      }
      // A repeated key gets the first request back, even if it now names another type: "access"
      // and then "export" under one key leaves one "access" request. Nothing is awaited between
      // this search and the push, so two simultaneous sends can't both add a row.
      const made = rightsRequests.find(
        (each) => each.accountId === accountId && each.idempotencyKey === idempotencyKey,
      );
      if (made) return { request: withoutOwner(made) };
      const created: RightsRequest = {
        id: randomUUID(),
        accountId,
        idempotencyKey,
        request_type: String(requestType),
        status: 'identity_check_pending',
        due_at: new Date(clock.now() + THIRTY_DAYS).toISOString(),
        created_at: now(),
      };
      rightsRequests.push(created);
      return { request: withoutOwner(created) };
    },
  };
}

/**
 * The rest pattern makes a new object, so the held row keeps the owner that the filters above
 * need.
 */
function withoutOwner<Row extends { accountId: string }>({ accountId: _, ...row }: Row): Omit<Row, 'accountId'> {
  return row;
}
