// What the signed-in person has asked the maker to do with their submitted data.
import { z } from 'zod';
import { readTime } from '~/core/readTime';
import { request } from '~/core/server/request';
import { crypto } from '~/phone/crypto';
import { requireSession } from './serverConsents';

export type RightsRequest = {
  id: string;
  requestType: string;
  status: string;
  /** Missing until the server has set one. */
  dueAt: Date | undefined;
  createdAt: Date;
};

/**
 * A row needs a text for its id and its type. A status that is no text becomes empty, and a
 * creation time that can't be read becomes the present moment, so neither costs the row.
 */
const rowSchema = z
  .object({
    id: z.string(),
    request_type: z.string(),
    status: z.string().catch(''),
    due_at: z.unknown().optional(),
    created_at: z.unknown().optional(),
  })
  .transform(
    (row): RightsRequest => ({
      id: row.id,
      requestType: row.request_type,
      status: row.status,
      dueAt: readTime(row.due_at),
      createdAt: readTime(row.created_at) ?? new Date(),
    }),
  );

const requireToken = () => requireSession('Submitted-data rights history requires an authenticated case account.');

export async function fetchRightsRequests(): Promise<RightsRequest[]> {
  await requireToken();
  const { requests } = z.object({ requests: z.array(z.unknown()) }).parse(await request({ path: '/privacy/dsar' }));
  // A row that does not fit has no data and is dropped, while the others stay. A reply without a
  // list of requests has already been rejected above.
  return requests.flatMap((row) => rowSchema.safeParse(row).data ?? []);
}

export async function requestSubmittedDataRight(requestType: string): Promise<RightsRequest> {
  await requireToken();
  const body = { requestType, idempotencyKey: crypto.randomUUID() };
  const reply = await request({ path: '/privacy/dsar', method: 'POST', body });
  // Here a misfit rejects, as there is no other row to return. The server has answered by then, so
  // a rejection doesn't prove that it noted nothing.
  return z.object({ request: rowSchema }).parse(reply).request;
}
