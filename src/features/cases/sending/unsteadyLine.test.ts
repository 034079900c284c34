// Two hundred reports over the worst of lines, while people change their minds and the phone closes the app.
import { setTimeout as wait } from 'node:timers/promises';
import { standInForTests } from 'tests/server/inJest';

// The factory stays registered across jest.resetModules, so every app started below gets the same
// two answers.
jest.mock('../caseSubmission', () => ({ isCaseSubmissionEnabled: () => true, areReportsRefused: () => false }));

const REPORTS = 200;
const SEED = Number(process.env.SEED ?? 7);
/**
 * Loaded once, outside startApp, so its cases and attachments outlive each restart of the app.
 */
const server = standInForTests();

/** The same luck in every run, unless SEED says otherwise. */
let state = SEED;
/**
 * The bitwise steps keep everything within 32 bits. The final >>> 0 makes the number unsigned, so
 * the quotient is at least 0 and always below 1.
 */
function random(): number {
  state = (state + 0x6d2b79f5) | 0;
  let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
  mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
  return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
}
/**
 * Since random() stays below 1, the index never reaches the length: 0.7 of five choices gives 3.5,
 * hence index 3. A choice listed twice is twice as likely.
 */
const pick = <T>(choices: readonly T[]) => choices[Math.floor(random() * choices.length)] as T;

/** How often something goes wrong on the line. */
let trouble = 0.35;
/** Consents under which a case has at least been on its way. */
const underWay = new Set<unknown>();

/**
 * Wraps the global fetch and returns the function that puts the steady one back.
 */
function disturbLine() {
  const steady = globalThis.fetch;
  const lost = () => new TypeError('Network request failed');
  globalThis.fetch = async (url, init) => {
    const go = () => steady(url, init);
    // Noted before luck is drawn, so even a dropped request counts as under way. The key is the
    // consent id, by which the test later finds the case.
    if (String(url).endsWith('/api/cases')) underWay.add(JSON.parse(String(init?.body)).idempotencyKey);
    // Sign-in is spared. Of the other requests, about 65 in 100 pass untouched while trouble is
    // 0.35.
    if (String(url).includes('/auth/') || random() > trouble) return go();
    const happens = pick(['drop', 'lost answer', 'stall', 'repeat', 'refusal', 'late refusal'] as const);
    if (happens === 'drop') throw lost();
    if (happens === 'stall') {
      // It arrives after the phone has given up.
      setTimeout(() => void go().catch(() => {}), 10 + random() * 50);
      throw lost();
    }
    if (happens === 'repeat') void go().catch(() => {});
    // In both cases the server has done the work, but the app hears of a failure and will try
    // again. A plain 'refusal' never reaches the server.
    if (happens === 'lost answer' || happens === 'late refusal') await go();
    if (happens === 'lost answer') throw lost();
    if (happens === 'repeat') return go();
    return Response.json({ message: 'No' }, { status: pick([429, 500, 502, 503]) });
  };
  return () => {
    globalThis.fetch = steady;
  };
}

/** The app as it starts on the phone: every module new, and only what was stored still there. */
async function startApp() {
  // The modules must be required after this reset. Imports at the top of the file would keep the
  // memory of the app that was closed.
  jest.resetModules();
  const { phone } = require('tests/phone') as typeof import('tests/phone');
  const { setRuntimeConfigOverride } =
    require('~/core/config/runtimeConfig') as typeof import('~/core/config/runtimeConfig');
  const { url } = server.current;
  await setRuntimeConfigOverride({ apiBaseUrl: `${url}/api`, authBaseUrl: `${url}/auth` });
  const { draftStorage } =
    require('~/features/drafts/store/draftStorage') as typeof import('~/features/drafts/store/draftStorage');
  const { recordPathwayConsent } =
    require('~/features/consents/consentLedger') as typeof import('~/features/consents/consentLedger');
  const { authClient } = require('~/features/session/authClient') as typeof import('~/features/session/authClient');
  const { offlineSyncManager: queue } = require('../offlineSyncManager') as typeof import('../offlineSyncManager');
  return { phone, draftStorage, recordPathwayConsent, authClient, queue };
}
type App = Awaited<ReturnType<typeof startApp>>;

type Sent = { id: string; consent: string; pathway: 'referral' | 'escalate'; files: number[] };

async function report(app: App, number: number): Promise<Sent> {
  const id = `draft_${number}`;
  const pathway = pick(['referral', 'escalate'] as const);
  const { id: consent, version, grantedAt } = await app.recordPathwayConsent({ pathway });
  // Gives none to two files, each with a size of its own that also serves as id: report 4 has 1012
  // and 1013, report 5 starts at 1015.
  const files = Array.from({ length: Math.floor(random() * 3) }, (_, index) => 1000 + number * 3 + index);
  await app.draftStorage.saveDraft({
    id,
    currentStep: 'completed',
    patterns: ['stalking'],
    selectedProvider: 'clinic',
    selectedChannel: 'call',
    pathwayConsent: { recordId: consent, purpose: 'pathway_submission', version, pathway, grantedAt },
    mediaFiles: files.map((size) => {
      const uri = `${app.phone.documents}koralune-evidence/evidence-${size}.jpg`;
      app.phone.files.set(uri, new Uint8Array(size));
      return { id: `${size}`, type: 'photo', uri, fileName: 'photo.jpg', size, timestamp: new Date() };
    }),
  });
  await app.queue.addToSyncQueue({ id: `submit_${id}`, type: 'submit', data: { draftId: id, pathway }, maxRetries: 3 });
  return { id, consent, pathway, files };
}

/** Gives what must not arrive any more. */
async function changeMind(app: App, { id, consent }: Sent): Promise<string | null> {
  // Two of five changes are edits, after which the report must still arrive in full. The other
  // three take it out of the queue and return its consent.
  const change = pick(['edit', 'edit', 'close', 'delete', 'take back'] as const);
  if (change === 'edit') {
    await app.draftStorage.updateExistingDraft(id, ({ mediaFiles = [] }) => ({
      incidentDescription: 'Edited',
      mediaFiles: mediaFiles.map((item) => ({ ...item, description: 'Edited' })),
    }));
    return null;
  }
  if (change === 'close') await app.draftStorage.saveExistingDraft({ id, status: 'closed' });
  await app.queue.removeQueueItemsForDraft(id);
  if (change === 'delete') await app.draftStorage.deleteDraft(id);
  return consent;
}

test(`each report arrives once and whole, and none that was taken back (SEED=${SEED})`, async () => {
  let app = await startApp();
  await app.authClient.signInAnonymously();
  const steadyLine = disturbLine();
  const reports: Sent[] = [];
  /** By consent: whether the case had been on its way when its person took it back. */
  const takenBack = new Map<string, boolean>();
  while (reports.length < REPORTS) {
    reports.push(await report(app, reports.length));
    if (random() < 0.4) {
      const chosen = pick(reports);
      const consent = await changeMind(app, chosen);
      // Looked up after the change is complete, so a case sent while it was going on counts as
      // under way. Only the first taking back of a consent is kept.
      if (consent && !takenBack.has(consent)) takenBack.set(consent, underWay.has(consent));
    }
    if (random() < 0.2) await wait(random() * 40);
    // Not awaited, so that new reports, edits and restarts fall into the middle of a running sync.
    if (random() < 0.3) void app.queue.startSync(random() < 0.5).catch(() => {});
    if (random() < 0.1) {
      app.phone.closeApp();
      app = await startApp();
    }
  }

  trouble = 0.1;
  await app.queue.loadSyncQueue();
  // Rounds 0 to 4 still meet some trouble. From round 5 on the line is steady, so whatever remains
  // queued after that is stuck for another reason.
  for (let round = 0; round < 20 && app.queue.getSyncQueueSize() > 0; round += 1) {
    await app.queue.startSync(true);
    if (round > 3) trouble = 0;
  }
  steadyLine();
  expect(app.queue.getSyncQueueItems()).toEqual([]);

  const { cases, attachments } = server.current;
  const drafts = new Map((await app.draftStorage.getAllDrafts()).map((draft) => [draft.id, draft]));
  // Collects one line of text for each report that went wrong, so a failure shows them all at
  // once.
  const wrong = reports.flatMap(({ id, consent, pathway, files }) => {
    const made = cases.filter(({ idempotencyKey }) => idempotencyKey === consent);
    const wasUnderWay = takenBack.get(consent);
    // A case already on its way may have arrived once; any other must not exist at all. Closed and
    // deleted drafts end here too, so the checks below expect a stored draft.
    if (wasUnderWay !== undefined) return made.length > (wasUnderWay ? 1 : 0) ? [`${id} came although taken back`] : [];
    const arrived = attachments.filter(({ caseId, status }) => caseId === made[0]?.id && status === 'uploaded');
    // sort() compares as text, which is right here because every size has four digits, from 1000
    // to 1598.
    const sizes = arrived.map(({ size_bytes }) => size_bytes).sort();
    const isWhole = JSON.stringify(sizes) === JSON.stringify(pathway === 'escalate' ? files : []);
    const draft = drafts.get(id);
    const isNoted = draft?.status === 'submitted' && draft.caseId === made[0]?.id;
    return made.length === 1 && isWhole && isNoted
      ? []
      : [`${id}: ${made.length} cases, files ${sizes} of ${files}, ${draft?.status}`];
  });
  expect(wrong).toEqual([]);
  const deleted = reports.filter(({ id }) => !drafts.has(id));
  // Guards against a run whose luck hardly ever deletes or takes back, which would pass without
  // having tried either.
  expect(deleted.length).toBeGreaterThan(5);
  expect(takenBack.size).toBeGreaterThan(20);
}, 120_000);
