// What the app promises about sending: a report that somebody agreed to send arrives once, in their own name, and none that
// was deleted before.
import type { Area, Random } from './life';

const load = () => ({
  ...(require('~/features/cases/offlineSyncManager') as typeof import('~/features/cases/offlineSyncManager')),
  ...(require('~/features/drafts/record/consentedReport') as typeof import('~/features/drafts/record/consentedReport')),
  ...(require('~/features/drafts/store/draftStorage') as typeof import('~/features/drafts/store/draftStorage')),
  ...(require('~/i18n/caseSubmissionCopy') as typeof import('~/i18n/caseSubmissionCopy')),
});

const loadConfirmReport = () =>
  require('~/features/review/consent/confirmReport') as typeof import('~/features/review/consent/confirmReport');

type Agreed = { draftId: string; account: string; mustArrive: boolean };
type Account = () => string | undefined;

export function sending(account: Account, pickReport: (random: Random) => string | undefined) {
  let app: ReturnType<typeof load>;
  let hasLine = true;
  /** By the id of the consent. */
  const agreed = new Map<string, Agreed>();
  /** The accounts that a case was made for, by the id of its consent. */
  const cases = new Map<string, Set<string>>();
  const deleted = new Set<string>();

  const area: Area = {
    operations: {
      async agreeToSend(random) {
        const owner = account();
        const id = pickReport(random);
        if (!owner || !id) return;
        const change = { id, selectedProvider: 'clinic', selectedChannel: 'call', currentStep: 'ConsentGate' } as const;
        const draft = await app.draftStorage.saveExistingDraft(change);
        if (!draft) return;
        let consent = '';
        await loadConfirmReport().confirmReport({
          draft,
          pathway: 'referral',
          summary: { sends: 'report' } as never,
          sharing: null,
          isLocalGuest: false,
          online: { isOnline: true },
          connectWithoutAccount: async () => 'try-again',
          navigation: { navigate() {} },
          isHere: () => true,
          onCheckpoint({ pathwayConsent }) {
            consent = pathwayConsent?.recordId ?? '';
            agreed.set(consent, { draftId: id, account: owner, mustArrive: false });
            // A restored backup brought it back.
            deleted.delete(id);
          },
          toasts: {
            show({ title }) {
              const promise = agreed.get(consent);
              if (promise && title === app.CASE_SUBMISSION_COPY.queuedTitle) promise.mustArrive = true;
              return '';
            },
            dismiss() {},
          },
        });
      },
      async loseLine() {
        hasLine = false;
      },
      async findLine() {
        hasLine = true;
        await app.offlineSyncManager.startSync();
      },
    },
    start() {
      app = load();
      app.draftStorage.subscribe((event) => {
        if (event.type === 'delete') deleted.add(event.draftId);
        // All reports were replaced or removed, as somebody wished.
        if (event.type === 'replace' || event.type === 'clear') {
          for (const promise of agreed.values()) promise.mustArrive = false;
        }
      });
    },
    async check() {
      hasLine = true;
      const owner = account();
      if (owner) await app.offlineSyncManager.startSync(true);
      for (const [consent, { draftId, account, mustArrive }] of agreed) {
        const made = [...(cases.get(consent) ?? [])];
        // A guest who signs in takes their reports along.
        expect([[], [account]]).toContainEqual(account === 'anonymous' ? made.slice(0, 1).map(() => account) : made);
        const draft = await app.draftStorage.getDraft(draftId);
        const stands = draft?.pathwayConsent?.recordId === consent && app.isCoveredByConsent(draft);
        // Whoever agrees again to a report that has arrived makes no second case.
        const isFirst = !draft?.caseId || draft.caseId === consent;
        if (mustArrive && owner === account && stands && isFirst) expect(made).toEqual([account]);
      }
    },
  };

  /** The maker's server. */
  async function serve(url: string, request: RequestInit = {}): Promise<Response> {
    if (!hasLine) throw new TypeError('Network request failed');
    if (request.method !== 'POST' || !url.endsWith('/cases')) return Response.json({}, { status: 404 });
    const { idempotencyKey: consent } = JSON.parse(String(request.body));
    const owner = new Headers(request.headers).get('Authorization')?.replace('Bearer ', '') ?? '';
    const promise = agreed.get(consent);
    if (promise && deleted.has(promise.draftId) && !cases.has(consent)) {
      throw new Error(`${promise.draftId} was sent after it was deleted`);
    }
    cases.set(consent, (cases.get(consent) ?? new Set()).add(owner));
    const now = new Date().toISOString();
    return Response.json({ case: { id: consent, status: 'submitted', created_at: now, updated_at: now } });
  }

  return { ...area, serve };
}
