// The maker's server as far as sending needs it, without a network of its own. It keeps what it got, and what it should
// never have got.

export type HeldCase = {
  id: string;
  pathway: string;
  /**
   * Whoever has posted this case, as a repeat may come under another account.
   */
  accounts: Set<string>;
  uploaded: Set<string>;
  /** The consent under which a partner may read it. */
  partnerConsent?: string;
};

type PostedCase = {
  /**
   * The id of the consent to send, which is also the key in `cases`. Posting again under the same
   * one gives the same case.
   */
  idempotencyKey: string;
  workflow: { pathway?: string };
  partnerRouting?: { consentRecordId: string; partnerStableId: string };
};

const now = () => new Date().toISOString();

/** Each names what is wrong with a case, or a file, that comes for the first time. */
type Judge = {
  newCase(consent: string, hasPartner: boolean): string | undefined;
  newFile(consent: string): string | undefined;
};

export function caseServer(judge: Judge) {
  // Read anew at each request, so a test can switch them while the app runs.
  const line = { isUp: true, losesAnswers: false, losesFiles: false, takesReports: true };
  /** By the consent to send them. */
  const cases = new Map<string, HeldCase>();
  const partnerConsents = new Map<string, 'granted' | 'withdrawn'>();
  const wrong: string[] = [];
  let count = 0;
  const next = () => {
    count += 1;
    // Shaped like a UUID but counted: the seventh ends in 000000000007. Cases, partner consents
    // and attachments share the count.
    return `00000000-0000-4000-8000-${String(count).padStart(12, '0')}`;
  };
  const note = (fault: string | undefined) => {
    if (fault) wrong.push(fault);
  };
  const rowOf = ({ id, pathway }: HeldCase) => ({ id, pathway, status: 'submitted', created_at: now() });

  function take(account: string, { idempotencyKey: consent, workflow, partnerRouting }: PostedCase) {
    const known = cases.get(consent);
    // Judged only the first time. A repeat adds its account and gets the case as it was first
    // held, whatever pathway it names now.
    if (!known) note(judge.newCase(consent, Boolean(partnerRouting)));
    const { pathway = 'referral' } = workflow;
    const { consentRecordId, partnerStableId } = partnerRouting ?? {};
    const held: HeldCase = known ?? {
      id: next(),
      pathway,
      accounts: new Set(),
      uploaded: new Set(),
      ...(consentRecordId && { partnerConsent: consentRecordId }),
    };
    held.accounts.add(account);
    cases.set(consent, held);
    const partnerReferral = held.partnerConsent && { reference: 'R-1', partnerStableId: partnerStableId ?? 'omvera' };
    return { case: rowOf(held), ...(partnerReferral && { partnerReferral }) };
  }

  function answer(method: string, path: string, body: unknown, account: string): object | undefined {
    // From `/cases/c1/evidence/f1` come the id c1, the part "evidence" and the file f1. What is
    // missing at the end stays empty, and `/cases` alone gives no id.
    const [, id = '', part, file = ''] = /\/cases\/([^/]+)(?:\/(evidence)(?:\/([^/]+))?)?/.exec(path) ?? [];
    // The map goes by consent, so an id has to be searched for. The consent found with it is
    // needed to judge files.
    const [consentOfCase = '', held] = [...cases].find(([, each]) => each.id === id) ?? [];
    const [, consent = ''] = /\/consents\/([^/]+)\/withdraw/.exec(path) ?? [];
    if (consent) {
      partnerConsents.set(consent, 'withdrawn');
      return { withdrawal: { status: 'withdrawn' } };
    }
    if (path.endsWith('/privacy/consents')) {
      if (method === 'GET') return { consents: [...partnerConsents].map(([key, status]) => ({ id: key, status })) };
      const created = next();
      partnerConsents.set(created, 'granted');
      const { purpose, consentVersion: consent_version } = body as Record<string, string>;
      return { consent: { id: created, purpose, consent_version, status: 'granted' } };
    }
    if (path.endsWith('/cases') && method === 'POST') return take(account, body as PostedCase);
    if (path.includes('/storage/')) return {};
    if (path.endsWith('/runtime-config.json')) return { features: { caseSubmission: line.takesReports } };
    // What follows needs a case that is held. `serve` makes a 404 of undefined.
    if (!held) return undefined;
    if (file) {
      // A file confirmed twice is judged once.
      if (!held.uploaded.has(file)) note(judge.newFile(consentOfCase));
      held.uploaded.add(file);
      return { attachment: { id: file, status: 'uploaded' } };
    }
    if (part) {
      // Only hands out an id and a place to upload to. The file counts as uploaded when a later
      // request names that id. The address contains `/storage/`, by which `losesFiles` knows it.
      const attachment = { id: next() };
      return {
        upload: { url: `https://api.example/storage/${attachment.id}`, method: 'POST', fields: {} },
        attachment,
      };
    }
    return { case: rowOf(held), attachments: [...held.uploaded].map((key) => ({ id: key, status: 'uploaded' })) };
  }

  async function serve(url: string, { method = 'GET', body, headers }: RequestInit = {}): Promise<Response> {
    if (!line.isUp || (line.losesFiles && url.includes('/storage/'))) throw new TypeError('Network request failed');
    // The token itself stands for the account, and a request without one counts under the empty
    // name.
    const account = new Headers(headers).get('Authorization')?.replace('Bearer ', '') ?? '';
    const reply = answer(method, url, typeof body === 'string' ? JSON.parse(body) : undefined, account);
    // Thrown after the work, so the case or file is kept though the phone believes it failed. A
    // line that is down throws before, and nothing is kept.
    if (line.losesAnswers) throw new TypeError('Network request failed');
    return Response.json(reply ?? {}, { status: reply ? 200 : 404 });
  }

  return { line, cases, partnerConsents, wrong, serve };
}
