// The consents that the maker's server holds for the signed-in person.
import { z } from 'zod';
import { readTime } from '~/core/readTime';
import { ApiError, request } from '~/core/server/request';
import { isValidUuid } from '~/core/uuid';
import { getOwnedApiToken, requireOwnedApiToken } from '~/features/session/ownedApiToken';

export type ServerConsent = { id: string; purpose: string; status: string; consentVersion?: string };

const listedConsent = z.object({
  id: z.string(),
  purpose: z.string(),
  status: z.string(),
  consent_version: z.string().optional().catch(undefined),
});
const consentList = z.object({ consents: z.array(z.unknown()).nullish() });
const acknowledgement = z.object({ withdrawal: z.object({ status: z.literal('withdrawn') }) });

/** Makes every following call one of the signed-in person; fails with `refusal` when nobody is. */
export async function requireSession(refusal: string): Promise<void> {
  if (!(await getOwnedApiToken())) throw new Error(refusal);
}

/** The sender of the case has already set the token of the person it belongs to. */
export async function createServerConsent(
  purpose: string,
  consentVersion: string,
): Promise<{ id: string; grantedAt: string }> {
  const reply = await request({ path: '/privacy/consents', method: 'POST', body: { purpose, consentVersion } });
  const created = z.object({
    consent: z.object({
      id: z.string().refine(isValidUuid),
      purpose: z.literal(purpose),
      consent_version: z.literal(consentVersion),
      status: z.literal('granted'),
      granted_at: z.unknown().optional(),
    }),
  });
  const { data } = created.safeParse(reply);
  if (!data) throw new Error('Consent service returned an invalid partner consent record.');
  const { id, granted_at } = data.consent;
  return { id, grantedAt: (readTime(granted_at) ?? new Date()).toISOString() };
}

export async function listServerConsents(token?: string): Promise<ServerConsent[]> {
  if (!token) await requireOwnedApiToken();
  const rows = consentList.safeParse(await request({ path: '/privacy/consents', token })).data?.consents ?? [];
  return rows.flatMap((row) => {
    const { data } = listedConsent.safeParse(row);
    if (!data) return [];
    const { consent_version: consentVersion, ...consent } = data;
    return [{ ...consent, ...(consentVersion !== undefined && { consentVersion }) }];
  });
}

/**
 * Fails unless the server says that it is done, now or before: the answer to an earlier try may have been lost. A session that has
 * ended on this phone can still say it with its `token`.
 */
export async function withdrawServerConsent(id: string, token?: string): Promise<void> {
  if (!token) await requireOwnedApiToken();
  let refusal: unknown = new Error('Consent service returned an invalid withdrawal acknowledgement.');
  try {
    const path = `/privacy/consents/${encodeURIComponent(id)}/withdraw`;
    const reply = await request({ path, method: 'POST', token });
    if (acknowledgement.safeParse(reply).success) return;
  } catch (error) {
    if (!(error instanceof ApiError && error.status === 409)) throw error;
    refusal = error;
  }
  const held = (await listServerConsents(token)).find((consent) => consent.id === id);
  if (held?.status !== 'withdrawn') throw refusal;
}
