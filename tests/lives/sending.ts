// What the app promises about sending: what it calls sent is at the server, what it calls not sent isn't, what was refused
// never leaves, and what was taken back ends there.
import { CASE_SUBMISSION_COPY } from '~/i18n/caseSubmissionCopy';
import { caseServer } from './caseServer';
import type { Area, Random } from './life';

const load = () => ({
  ...(require('~/core/config/runtimeConfig') as typeof import('~/core/config/runtimeConfig')),
  ...(require('~/features/cases/offlineSyncManager') as typeof import('~/features/cases/offlineSyncManager')),
  ...(require('~/features/cases/localCaseActions') as typeof import('~/features/cases/localCaseActions')),
  ...(require('~/features/cases/state/reportState') as typeof import('~/features/cases/state/reportState')),
  ...(require('~/features/consents/partnerConsents') as typeof import('~/features/consents/partnerConsents')),
  ...(require('~/features/drafts/record/consentedReport') as typeof import('~/features/drafts/record/consentedReport')),
  ...(require('~/features/drafts/store/draftStorage') as typeof import('~/features/drafts/store/draftStorage')),
  ...(require('~/features/support/partners/partnerChoice') as typeof import('~/features/support/partners/partnerChoice')),
});

const loadReview = () => ({
  ...(require('~/core/dialogs/confirmCenter') as typeof import('~/core/dialogs/confirmCenter')),
  ...(require('~/features/review/consent/confirmReport') as typeof import('~/features/review/consent/confirmReport')),
  ...(require('~/features/review/consent/declineSharing') as typeof import('~/features/review/consent/declineSharing')),
  ...(require('~/features/review/consent/replaceWaiting') as typeof import('~/features/review/consent/replaceWaiting')),
});

type Agreed = {
  draftId: string;
  account: string;
  /** Why nothing may be sent under it any more. */
  ended?: string;
  wasReplaced?: boolean;
  /** Its person was told that it isn't sent, or left before anything could be told. */
  mayStay?: boolean;
  /** Its person began to take it back: the phone may have noted that before it closed the app. */
  mayBeTakenBack?: boolean;
  /** The same, for closing the report. */
  mayBeClosed?: boolean;
};
type Life = {
  account(): string | undefined;
  signIn(random: Random): Promise<unknown>;
  pickReport(random: Random): string | undefined;
  beginReport(random: Random): Promise<unknown>;
};

export function sending({ account, signIn, pickReport, beginReport }: Life) {
  let app: ReturnType<typeof load>;
  /** By the id of the consent. */
  const agreed = new Map<string, Agreed>();
  /** Confirmations that haven't ended, by report. When the app is killed, the next start tells whether they were stored. */
  const underWay = new Map<string, (consent: string) => void>();
  /** Reports that no partner may get. */
  const withoutPartner = new Set<string>();

  const server = caseServer({
    newCase(consent, hasPartner) {
      const { draftId = '', ended } = agreed.get(consent) ?? {};
      if (ended) return `${draftId} was sent after it was ${ended}`;
      return hasPartner && withoutPartner.has(draftId) ? `${draftId} went to a partner that was refused` : undefined;
    },
    /** It may go under a later agreement than the case did. */
    newFile(consent) {
      const { draftId = '' } = agreed.get(consent) ?? {};
      const own = [...agreed.values()].filter((each) => each.draftId === draftId);
      const isWanted = own.length === 0 || own.some(({ ended }) => !ended);
      return isWanted ? undefined : `a file of ${draftId} was sent after it was ${own.at(-1)?.ended}`;
    },
  });
  const { line, cases } = server;
  async function findLine() {
    Object.assign(line, { isUp: true, losesAnswers: false, losesFiles: false, takesReports: true });
    await askServer();
  }
  /** Whether it takes reports. Without a line nobody answers. */
  const askServer = () => app.refreshRemoteRuntimeConfig().catch(() => {});

  /** What was under way already can't be called back. */
  function end(draftId: string, why: string) {
    for (const each of agreed.values()) if (each.draftId === draftId) each.ended ??= why;
  }

  async function confirm(random: Random, sends: 'report' | 'nothing', staysPrivate = false) {
    if (!account()) await signIn(random);
    if (!pickReport(random) || random.chance(4)) await beginReport(random);
    const owner = account();
    const id = pickReport(random);
    if (!owner || !id) return;
    const pathway = staysPrivate ? 'save-private' : random.pick(['referral', 'escalate'] as const);
    const change = { id, selectedProvider: 'clinic', selectedChannel: 'call', currentStep: 'ConsentGate' } as const;
    const draft = await app.draftStorage.saveExistingDraft(change);
    if (!draft) return;
    const wantsPartner = pathway === 'escalate' && random.chance(2);
    const wish = { partnerStableId: 'omvera', requested: wantsPartner };
    const isWithPartner = draft.partnerSharing?.outcome?.status === 'routed';
    let looks = random.chance(3) ? random.number(4) : Number.POSITIVE_INFINITY;
    let consentId = '';
    let isNotSent = false;
    const agree = (consent: string) => {
      if (!agreed.has(consent)) end(id, 'agreed to anew');
      // Repeated without an answer, it is still the agreement of whoever gave it first.
      const account = agreed.get(consent)?.account ?? owner;
      agreed.set(consent, { draftId: id, account, ...(sends === 'nothing' && { ended: 'only saved' }) });
      if (wantsPartner) withoutPartner.delete(id);
      else if (!isWithPartner) withoutPartner.add(id);
    };
    underWay.set(id, agree);
    await loadReview().confirmReport({
      draft,
      pathway,
      summary: { sends } as never,
      sharing: isWithPartner ? null : wantsPartner ? app.withPartnerConsentAgreement(wish, 'escalate') : wish,
      isLocalGuest: false,
      online: { isOnline: true },
      connectWithoutAccount: async () => 'try-again',
      navigation: { navigate() {} },
      // Some leave on the way.
      isHere() {
        looks -= 1;
        return looks >= 0;
      },
      onCheckpoint({ pathwayConsent }) {
        consentId = pathwayConsent?.recordId ?? '';
        agree(consentId);
      },
      toasts: {
        show({ title, variant }) {
          // An escalation that stays here because of the server is told as "info". Without an answer it must not stay.
          const hasAnswer = app.getRuntimeConfigSnapshot().source === 'remote';
          isNotSent ||= title === CASE_SUBMISSION_COPY.notSentTitle && (hasAnswer || variant !== 'info');
          return '';
        },
        dismiss() {},
      },
    });
    underWay.delete(id);
    const promise = agreed.get(consentId);
    if (promise) promise.mayStay = isNotSent || looks < 0;
    return id;
  }

  const area: Area = {
    operations: {
      agreeToSend: (random) => confirm(random, 'report'),
      agreeToSaveOnly: (random) => confirm(random, 'nothing'),
      savePrivately: (random) => confirm(random, 'nothing', true),
      /** In an app that was opened without a signal, and knows nothing of the server. By chance that would hardly come up. */
      async agreeWithoutSignal(random) {
        line.isUp = false;
        await app.clearRuntimeConfigOverride();
        await askServer();
        await confirm(random, 'report');
      },
      /** Another next step while one waits. By chance that would hardly come up. */
      async replaceWaiting(random) {
        // A weak one takes the case, and none of its files.
        Object.assign(line, random.chance(2) ? { isUp: false } : { losesFiles: true });
        const id = await confirm(random, 'report');
        await app.offlineSyncManager.startSync(true);
        const draft = await app.draftStorage.getDraft(id ?? '');
        if (!draft) return;
        const next = draft.selectedPathway === 'referral' ? 'escalate' : 'referral';
        const { confirmCenter, askToReplace, replaceWaiting } = loadReview();
        const goesOn = random.chance(2);
        confirmCenter.setHandler(({ actions }, reply) => reply(actions[goesOn ? 1 : 0]?.id ?? ''));
        // Who waits still has a report that has to arrive.
        if ((await askToReplace(draft, next)) !== 'go_on') return;
        await replaceWaiting(draft.id, { selectedPathway: next, currentStep: 'ConsentGate' });
        end(draft.id, 'replaced');
      },
      /** "Don't share" on the review, of a report that may be on its way. */
      async decline(random) {
        const draft = await app.draftStorage.getDraft(pickReport(random) ?? '');
        if (!draft?.partnerSharing?.requested) return;
        // From here on a confirmation that read it before counts no more.
        await loadReview().declineSharing(draft, draft.selectedPathway ?? 'escalate');
        withoutPartner.add(draft.id);
      },
      async takeBack(random) {
        const standing = [...agreed].filter(([, { ended }]) => !ended);
        if (standing.length === 0) return;
        const [consent, promise] = random.pick(standing);
        promise.mayBeTakenBack = true;
        await app.withdrawConsentFromPrivacySettings(consent);
        promise.ended = 'taken back';
      },
      async stopSharing(random) {
        const draft = await app.draftStorage.getDraft(pickReport(random) ?? '');
        if (!draft?.partnerSharing?.requested) return;
        await app.stopPartnerSharing(draft);
        withoutPartner.add(draft.id);
      },
      async closeReport(random) {
        const id = pickReport(random);
        if (!id) return;
        for (const each of agreed.values()) if (each.draftId === id) each.mayBeClosed = true;
        if (await app.closeLocalCase(id)) end(id, 'closed');
      },
      async loseLine() {
        line.isUp = false;
      },
      async loseAnswers() {
        line.losesAnswers = true;
      },
      async findLine() {
        await findLine();
        await app.offlineSyncManager.startSync();
      },
      async takeNoReports() {
        line.takesReports = false;
        await askServer();
      },
    },
    async start() {
      app = load();
      await askServer();
      app.draftStorage.subscribe((event) => {
        if (event.type === 'delete') end(event.draftId, 'deleted');
        // All reports were replaced or removed, as somebody wished: an older one doesn't know what became of it since.
        if (event.type === 'replace' || event.type === 'clear') {
          for (const promise of agreed.values()) promise.wasReplaced = true;
        }
      });
      for (const { id, pathwayConsent } of await app.draftStorage.getAllDrafts()) {
        if (pathwayConsent && !agreed.has(pathwayConsent.recordId)) underWay.get(id)?.(pathwayConsent.recordId);
      }
      underWay.clear();
    },
    async check() {
      await findLine();
      const owner = account();
      if (owner) await app.offlineSyncManager.startSync(true);
      await app.offlineSyncManager.loadSyncQueue(true);
      expect(server.wrong).toEqual([]);
      for (const [consent, promise] of agreed) {
        const made = [...(cases.get(consent)?.accounts ?? [])];
        // A guest who signs in takes their reports along.
        const isGuest = promise.account === 'anonymous';
        expect([[], [promise.account]]).toContainEqual(isGuest ? made.slice(0, 1).map(() => promise.account) : made);
      }
      const view = app.offlineSyncManager.getSendingView();
      if (!view) throw new Error('the queue was not read');
      for (const draft of await app.draftStorage.getAllDrafts()) {
        const own = [...agreed].filter(([, { draftId }]) => draftId === draft.id);
        const made = own.flatMap(([consent]) => cases.get(consent) ?? []);
        const state = app.getReportState(draft, view);
        const told = `${draft.id} ${JSON.stringify(state)}`;
        if (own.some(([, { wasReplaced }]) => wasReplaced)) continue;
        const { arrived } = state;
        if (arrived) {
          const held = made.find(({ id }) => id === arrived.caseId);
          const pathway = held?.pathway === 'escalation' ? 'escalate' : held?.pathway;
          expect([told, pathway]).toEqual([told, arrived.pathway]);
          expect([told, (held?.uploaded.size ?? 0) >= arrived.files.arrived]).toEqual([told, true]);
        } else if (!state.mayHaveArrived) expect([told, made.length]).toEqual([told, 0]);
        const last = agreed.get(draft.pathwayConsent?.recordId ?? '');
        const isDue = last && !last.ended && last.account === owner && app.isCoveredByConsent(draft);
        // With the line back, nothing that was queued is left.
        const ends = last?.mayStay ? ['arrived', 'not_sent'] : ['arrived'];
        const isTakenBack = last?.mayBeTakenBack && state.kind === 'held_back' && state.why === 'taken_back';
        const isClosed = last?.mayBeClosed && state.kind === 'on_phone' && state.because === 'closed';
        if (isDue && !isTakenBack && !isClosed) expect([told, ends.includes(state.kind)]).toEqual([told, true]);
      }
    },
  };

  return { ...area, serve: server.serve };
}
