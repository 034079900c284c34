// What the signed-in person has asked the maker to do with their submitted data.
import { z } from 'zod';
import { request } from '~/core/server/request';
import { crypto } from '~/phone/crypto';
import { requireSession } from './serverConsents';

export type RightsRequest = { id: string; requestType: string; status: string; dueAt: Date; createdAt: Date };

const rowSchema = z
  .object({
    id: z.string(),
    request_type: z.string(),
    status: z.string(),
    due_at: z.string(),
    created_at: z.string(),
  })
  .transform(
    (row): RightsRequest => ({
      id: row.id,
      requestType: row.request_type,
      status: row.status,
      dueAt: new Date(row.due_at),
      createdAt: new Date(row.created_at),
    }),
  );

const requireToken = () => requireSession('Submitted-data rights history requires an authenticated case account.');

export async function fetchRightsRequests(): Promise<RightsRequest[]> {
  await requireToken();
  return z.object({ requests: z.array(rowSchema) }).parse(await request({ path: '/privacy/dsar' })).requests;
}

export async function requestSubmittedDataRight(requestType: string): Promise<RightsRequest> {
  await requireToken();
  const body = { requestType, idempotencyKey: crypto.randomUUID() };
  const reply = await request({ path: '/privacy/dsar', method: 'POST', body });
  return z.object({ request: rowSchema }).parse(reply).request;
}
