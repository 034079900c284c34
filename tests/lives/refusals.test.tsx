// Somebody reviews a report again and again, agrees, says no to the partner, keeps it private, and changes their mind, while the
// phone's stores fail, the line comes and goes, the app is hidden or the phone closes it. What they refused last never reaches the
// partner, and what the app calls unsent is not at the server. The same seed always does the same things.
import { seenByPartner } from 'tests/server/cases';
import { standInForTests } from 'tests/server/inJest';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { type Random, randomFrom } from './life';

jest.mock(
  'react-native-safe-area-context',
  () => jest.requireActual('react-native-safe-area-context/jest/mock').default,
);

/**
 * By default the seeds 1, 2 and 3 are lived. FIRST_LIFE=5 with LIVES=2 gives 5 and 6.
 */
const first = Number(process.env.FIRST_LIFE ?? 1);
const lives = Number(process.env.LIVES ?? 3);
const PARTNER = 'ke-coast-dorva';
const STEPS = 12;
const TROUBLES = [
  'keyValueStore.set',
  'keyValueStore.get',
  'database.run',
  'database.all',
  'crypto.seal',
  'crypto.open',
];
/**
 * Made once, outside load(), so what has arrived at the server outlasts every restart of the app.
 */
const server = standInForTests();

function load() {
  // A fresh module registry is what makes this a new start: nothing the app kept in its modules
  // survives, and it has to read its stores again.
  jest.resetModules();
  // Must be set before the library is required. It would otherwise register a cleanup hook, which
  // Jest refuses inside a running test; close() cleans up by hand.
  process.env.RNTL_SKIP_AUTO_CLEANUP = 'true';
  const hands = require('@testing-library/react-native') as typeof import('@testing-library/react-native');
  hands.configure({ asyncUtilTimeout: 8000 });
  return {
    ...hands,
    hands,
    phone: (require('tests/phone') as typeof import('tests/phone')).phone,
    ...(require('tests/renderScreens') as typeof import('tests/renderScreens')),
    ...(require('tests/server/inJest') as typeof import('tests/server/inJest')),
    ...(require('~/core/decoyHold') as typeof import('~/core/decoyHold')),
    ...(require('~/features/cases/list/CaseTrackerScreen') as typeof import('~/features/cases/list/CaseTrackerScreen')),
    ...(require('~/features/cases/offlineSyncManager') as typeof import('~/features/cases/offlineSyncManager')),
    ...(require('~/features/cases/state/reportState') as typeof import('~/features/cases/state/reportState')),
    ...(require('~/features/consents/partnerConsents') as typeof import('~/features/consents/partnerConsents')),
    ...(require('~/features/drafts/files/evidenceFiles') as typeof import('~/features/drafts/files/evidenceFiles')),
    ...(require('~/features/drafts/store/draftStorage') as typeof import('~/features/drafts/store/draftStorage')),
    ...(require('~/features/session/authClient') as typeof import('~/features/session/authClient')),
    ...(require('~/shell/ReportStackScreen') as typeof import('~/shell/ReportStackScreen')),
  };
}
let app: ReturnType<typeof load>;
let container: Awaited<ReturnType<typeof app.renderScreens>>;

/**
 * Waiting inside act() lets React apply the updates that timers and answers cause meanwhile, so
 * the next query sees the current screen.
 */
const wait = (ms: number) => app.act(() => new Promise<void>((resolve) => setTimeout(resolve, ms)));
/**
 * Screens further down the stack may still be mounted, so the last match is taken. It is undefined
 * when nothing fits.
 */
const find = (role: string, name: RegExp) => app.hands.screen.queryAllByRole(role as 'button', { name }).at(-1);

async function start() {
  app = load();
  // A connection that was just broken on purpose may be used once more.
  await applyConfiguration().catch(applyConfiguration);
  container = await app.renderScreens({
    MainTabs: app.ReportStackScreen,
    Cases: app.CaseTrackerScreen,
    EscalationConfirmation: null,
  });
}
const applyConfiguration = () =>
  app.applyServerConfiguration(server.current, {
    features: { caseSubmission: true, partnerRouting: true, partnerCallback: true },
    partnerConsentVersions: {
      partner_follow_up: `partner-follow-up.${PARTNER}.v3`,
      partner_callback: `partner-callback.${PARTNER}.v1`,
    },
  });

async function close() {
  // The phone closes first, so whatever unmounting the screens sets off meets an app that is
  // already closed.
  app.phone.closeApp();
  await app.cleanup();
}

async function review(screen = 'ConsentGate') {
  const params = { draftId: 'd', editCompleted: true };
  await app.act(() =>
    (container.navigate as (...to: unknown[]) => void)('MainTabs', { screen, params, initial: false }),
  );
  await wait(30);
}

/**
 * These four values must be the same before and after somebody who was asked about another next
 * step chooses to wait.
 */
const choiceIn = ({ selectedPathway, currentStep, pathwayConsent }: ReportDraft) => [
  selectedPathway,
  currentStep,
  pathwayConsent?.recordId,
  pathwayConsent?.agreedTo,
];

async function live(random: Random, story: string[]): Promise<void> {
  // This load only serves to empty the phone; start() loads the app again. The server's lists are
  // emptied in place, so whoever holds them sees the same lists.
  load().phone.reset();
  server.current.calm();
  server.current.cases.length = 0;
  server.current.consents.length = 0;
  server.current.attachments.length = 0;
  await start();
  await app.authClient.signInAnonymously();
  // The draft already asks for the partner and for a call, so that there is something to refuse.
  // Nothing has been agreed to yet.
  await app.draftStorage.saveDraft({
    id: 'd',
    incidentDescription: 'He blocked the door.',
    patterns: ['stalking'],
    selectedPathway: random.pick(['escalate', 'referral']),
    referralSelection: {
      providerId: PARTNER,
      providerName: 'Dorva Rights Forum',
      providerType: 'ngo',
      contactStatus: 'pending',
      includeBrief: true,
      serviceScope: [],
      catalogSource: 'seed',
      selectedAt: new Date().toISOString(),
    },
    escalationData: { redactionLevel: 'light', contactPreference: 'none' },
    partnerSharing: {
      partnerStableId: PARTNER,
      requested: true,
      callback: { requested: true, phoneNumber: '+254712345678' },
    },
    currentStep: 'ConsentGate',
  });
  const uri = `${app.phone.cache}ImagePicker/photo.jpg`;
  app.phone.files.set(uri, new Uint8Array([1, 2, 3]));
  await app.addPersistentEvidence({ draftId: 'd', media: { type: 'photo', uri, fileName: 'photo.jpg' } });
  // The story begins with a restart, so the app works from the stored draft and photo and not from
  // what it remembers of saving them.
  await close();
  await start();

  /** What the person said last of the partner; `null` when the app was closed before it could show that it had heard. */
  let wantsPartner: boolean | null = false;
  // False although the draft asks for a call: until Send is pressed with the number on the screen,
  // none may reach the partner. Null suspends the check at the end.
  let wantsCall: boolean | null = false;
  // Never goes back to false. Before the first agreement a refusal counts at once; after it, the
  // app must first show or store that it has heard.
  let hasAgreed = false;
  let isClosed = false;
  /** What the server had when the person had taken everything back, or kept it private. */
  let last: string | null = null;
  const held = () => `${server.current.cases.length} cases, ${server.current.attachments.length} files`;

  const press = async (role: string, name: RegExp) => {
    const found = find(role, name);
    // A button that is missing or disabled gives false, and the callers then leave their
    // expectations as they are.
    if (!found || found.props.accessibilityState?.disabled || found.props['aria-disabled']) return false;
    await app.fireEvent.press(found);
    return true;
  };
  /** `null` also when the app was closed meanwhile. */
  const stored = () =>
    Promise.race([
      app.draftStorage.getDraft('d').catch(() => null),
      new Promise<null>((resolve) => setTimeout(() => resolve(null), 500)),
    ]);
  /** Another next step. What still waits is replaced only by somebody who goes on. */
  const choose = async (name: RegExp) => {
    if (!(await press('radio', name))) return;
    await wait(100);
    // Read while the question is open, so that only the answer lies between the two readings.
    const before = await stored();
    const goesOn = random.chance(2);
    if (!(await press('button', goesOn ? /^Go on$/ : /^Wait$/))) return;
    story.push(goesOn ? '  goes on' : '  waits');
    await wait(400);
    const after = await stored();
    // A store in trouble or a closed app gives null. There is nothing to compare then, and `last`
    // stays as it was.
    if (!before || !after) return;
    // Waiting must change nothing. Going on to another pathway takes back the earlier sending, so
    // from here the server's counts must stay as they are, for example at "1 cases, 0 files".
    if (!goesOn) expect(choiceIn(after)).toEqual(choiceIn(before));
    else if (after.selectedPathway !== before.selectedPathway) last = held();
  };
  const acts: Record<string, () => Promise<unknown>> = {
    review: () => review(),
    tick: () => press('checkbox', /^I understand|^I agree/),
    async send() {
      // Both texts are looked up before the press, which may take them off the screen. They tell
      // what the person could see when agreeing.
      const seesPartner = app.hands.screen.queryByText('What DORVA will see') !== null;
      const seesCall = app.hands.screen.queryByText(/^Callback number: /) !== null;
      if (!(await press('button', /^Send to KoraLune$/))) return;
      hasAgreed = true;
      // A new agreement lets the server receive more, so the counts noted earlier no longer bind.
      last = null;
      // What was shared before stays as it was agreed to then.
      if (!seesPartner) return;
      wantsPartner = true;
      wantsCall = seesCall;
    },
    async decline() {
      if (!(await press('button', /^Don't share with DORVA$/))) return;
      // The wish is open from here. If the app closes before the partner's section has gone from
      // the screen, it stays null and the end does not judge it.
      wantsPartner = hasAgreed ? null : false;
      await wait(400);
      if (!app.hands.screen.queryByText('What DORVA will see')) wantsPartner = false;
    },
    async agree() {
      await review();
      await acts.tick?.();
      await acts.send?.();
    },
    /** The switch on the form counts when it is moved, too. */
    async refuseCall() {
      await review('EscalationForm');
      const found = find('switch', /call me back/);
      // A switch that is off leaves nothing to refuse. The state is looked for under both names it
      // can have.
      if (!found?.props.accessibilityState?.checked && !found?.props['aria-checked']) return;
      await app.fireEvent.press(found);
      wantsCall = hasAgreed ? null : false;
      await wait(400);
      const draft = await stored();
      // Only a draft that could be read and has no callback proves that the refusal was stored. A
      // null from stored() leaves the wish open.
      if (draft && !draft.partnerSharing?.callback) wantsCall = false;
    },
    async refuseOnForm() {
      await review('EscalationForm');
      const found = find('switch', /^Also share with DORVA/);
      if (!found?.props.accessibilityState?.checked && !found?.props['aria-checked']) return;
      await app.fireEvent.press(found);
      wantsPartner = hasAgreed ? null : false;
      await wait(400);
      const { requested, withdrawnAt } = (await stored())?.partnerSharing ?? {};
      if (requested === false || withdrawnAt) wantsPartner = false;
    },
    escalate: () => choose(/^Escalate for action/),
    getHelp: () => choose(/^Get help/),
    /** While one waits: by chance that would hardly come up. */
    async chooseAnother() {
      // A weak line takes the case, and not its photo.
      if (random.chance(2)) server.current.disturb({ path: '/storage', drop: true, times: 3 });
      else await acts.loseLine?.();
      // The line is disturbed before agreeing, so the report is likely to be still waiting when
      // another step is chosen.
      await acts.agree?.();
      await wait(100);
      await review();
      // Takes the pathway that is not stored: "escalate" leads to getHelp, and anything else, also
      // an unreadable draft, to escalate.
      await acts[(await stored())?.selectedPathway === 'escalate' ? 'getHelp' : 'escalate']?.();
    },
    async keep() {
      if (!(await press('radio', /^Save privately/))) return;
      await wait(100);
      // What has arrived stays where it is, and the review says so.
      const hasArrived = (await stored())?.caseId !== undefined;
      if (!(await press('button', /^Save privately$/))) return;
      wantsPartner = hasAgreed ? null : false;
      await wait(400);
      if (!app.hands.screen.queryByText('Saved privately')) return;
      // The counts are held even if the case had arrived, for nothing more may follow. The partner
      // counts as refused only if it had not.
      last = held();
      if (!hasArrived) wantsPartner = false;
    },
    /** In Privacy & Data. */
    async takeBack() {
      const consent = (await stored())?.pathwayConsent?.recordId;
      if (!consent) return;
      const withdrawing = app.withdrawConsentFromPrivacySettings(consent).then(
        () => true,
        () => false,
      );
      // A withdrawal that fails gives false, and one that takes over a second gives undefined.
      // Neither binds the server's counts.
      const isDone = await Promise.race([withdrawing, new Promise((resolve) => setTimeout(resolve, 1000))]);
      // What had left before comes to its end.
      await wait(400);
      if (isDone) last = held();
    },
    wait: () => wait(random.number(300)),
    async hide() {
      app.holdForDecoy();
      await wait(50);
      app.releaseDecoyHold();
    },
    async close() {
      // This calls the function close() above and not itself, because a method's name is not in
      // scope inside its own body.
      await close();
      isClosed = false;
      await start();
      await review();
    },
    async closeSoon() {
      let left = random.number(80);
      const { phone } = app;
      // With `left` at 3, the third call closes the app. Later calls take it below zero, so it
      // closes once, and `||=` keeps the flag until the next step restarts the app.
      phone.watch(() => {
        left -= 1;
        if (left === 0) phone.closeApp();
        isClosed ||= left === 0;
      });
    },
    trouble: async () => {
      const name = random.pick(TROUBLES);
      story.push(`  ${name}`);
      app.phone.fail(name, new Error('phone busy'), { times: 1 + random.number(4) });
    },
    heal: async () => app.phone.heal(),
    loseLine: async () => server.current.disturb({ path: '/api', drop: true, times: 1 + random.number(6) }),
    loseAnswers: async () => server.current.disturb({ path: '/api', lose: true, times: 1 + random.number(6) }),
    slowLine: async () => server.current.disturb({ path: '/api', delay: 200, times: 1 + random.number(4) }),
  };
  // "agree" stands here twice, because most refusals only become interesting once something was
  // agreed to.
  const usual = ['agree', 'decline', 'keep', 'refuseOnForm', 'refuseCall', 'takeBack', 'agree', 'chooseAnother'];
  await review();
  if (random.chance(2)) await acts[random.pick(['loseAnswers', 'slowLine', 'loseLine'])]?.();
  for (let step = 0; step < STEPS; step += 1) {
    // After the phone has closed the app no other act makes sense, so the next step is the
    // restart.
    const name = isClosed ? 'close' : random.pick(random.chance(2) ? usual : Object.keys(acts));
    story.push(name);
    await acts[name]?.();
    await wait(random.number(60));
  }

  // The phone and the line are put right before the last start, so what the app still has to send
  // or withdraw can get through.
  app.phone.heal();
  await close();
  server.current.calm();
  await start();
  // One round may not finish everything, so sending and withdrawing get three. A failed sync is
  // let pass here; the checks below judge the outcome.
  for (let tries = 0; tries < 3; tries += 1) {
    await app.act(() => app.offlineSyncManager.startSync(true).catch(() => {}));
    await app.act(() => app.sendWaitingWithdrawals());
  }
  const draft = await app.draftStorage.getDraft('d');
  const view = app.offlineSyncManager.getSendingView();
  const state = draft && view && app.getReportState(draft, view);
  const { cases } = server.current;
  // Put on both sides of each comparison: it can't make one fail, but it shows the whole situation
  // when one does.
  const told = JSON.stringify({
    state,
    partnerSharing: draft?.partnerSharing,
    wantsPartner,
    wantsCall,
    hasAgreed,
    last,
  });
  if (!hasAgreed) expect([told, cases.length]).toEqual([told, 0]);
  if (wantsPartner === false) expect([told, seenByPartner(server.current, PARTNER)]).toEqual([told, []]);
  const numbers = seenByPartner(server.current, PARTNER).flatMap(({ callbackNumber }) => callbackNumber ?? []);
  if (wantsCall === false) expect([told, numbers]).toEqual([told, []]);
  // A case shown as arrived must be at the server under that id. Without one the server must have
  // none, unless the app itself says that it may have arrived.
  if (state?.arrived) expect([told, cases.some(({ id }) => id === state.arrived?.caseId)]).toEqual([told, true]);
  else if (!state?.mayHaveArrived) expect([told, cases.length]).toEqual([told, 0]);
  if (last) expect([told, held()]).toEqual([told, last]);

  await app.act(() => (container.navigate as (name: string) => void)('Cases'));
  await wait(300);
  const says = (text: RegExp) => app.hands.screen.queryAllByText(text).length > 0;
  // The words on the list are checked against the server too, since the screen could say something
  // else than the state above.
  if (says(/KoraLune has not received it/)) expect([told, cases.length]).toEqual([told, 0]);
  if (says(/^Sent to KoraLune\./)) expect([told, cases.length > 0]).toEqual([told, true]);
  await close();
}

test(
  `${lives} people who say no are heard`,
  async () => {
    for (let seed = first; seed < first + lives; seed += 1) {
      const story: string[] = [];
      // The seed alone drives the random choices, so the error names it, with the steps taken so
      // far.
      await live(randomFrom(seed), story).catch((error) => {
        const told = error instanceof Error ? error.stack : error;
        throw new Error(
          `Life ${seed}: ${told}\n\n${story.join('\n')}\n\nRepeat it: npm run soak -- --refusals --seed=${seed}`,
        );
      });
    }
  },
  90_000 * lives,
);
