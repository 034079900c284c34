/*
 * Drives a `ConfirmCenter` through a fake host and checks both what reaches the screen and how
 * each promise ends. Most tests build their center with `openHost`, which records the titles shown
 * and holds back the steps that follow a choice. A choice therefore has two halves: `choose` or
 * `dismiss` brings up the next dialog at once, and `afterClose` then runs the callback and settles
 * the promise. Awaiting an answer before `afterClose` would hang, unless the dialog was replaced
 * or cleared.
 */
import { holdForDecoy, releaseDecoyHold } from '../decoyHold';
import { runQuickExitClear } from '../quickExitClearers';
import { type ActiveDialog, type ConfirmAction, ConfirmCenter, type ConfirmOptions } from './confirmCenter';
import type { decideConfirmBack } from './confirmOptions';

const action = (id: string, role: ConfirmAction['role'], onPress?: () => unknown): ConfirmAction => ({
  id,
  label: id,
  role,
  onPress,
});
const keep = action('keep', 'cancel');
const remove = action('remove', 'destructive');
const save = action('save', 'primary');

const ask = (title: string, more: Partial<ConfirmOptions> = {}): ConfirmOptions => ({
  title,
  actions: [save, keep],
  ...more,
});

/** A center with a host that shows one title at a time; the test decides when what follows a choice runs. */
function openHost() {
  const center = new ConfirmCenter();
  const shown: (string | undefined)[] = [];
  const steps: (() => void)[] = [];
  let active: ActiveDialog | undefined;
  // Attaching calls the listener at once, so `shown` starts with undefined before any dialog is
  // asked for.
  const detach = center.attachHost((dialog) => {
    active = dialog;
    shown.push(dialog?.options.title);
  });
  center.configureHost({ scheduleAfterClose: (step) => steps.push(step) });
  return {
    center,
    shown,
    detach,
    // Keys start at 1, so -1 matches no dialog when nothing is on screen.
    key: () => active?.key ?? -1,
    afterClose: () => {
      // The list is emptied before the steps run, so a step scheduled by one of them waits for the
      // next call.
      for (const step of steps.splice(0)) step();
    },
  };
}

// The hold lives outside the centers and would otherwise leak from one test into the next.
afterEach(releaseDecoyHold);

test('dialogs wait their turn; a request displaces only a request', async () => {
  const { center, shown, key, afterClose } = openHost();
  // Both are requests, so b takes the place of a, and a ends with its cancel action.
  const [a, b] = [center.request(ask('a')), center.request(ask('b'))];
  await expect(a).resolves.toBe('keep');
  const c = center.show(ask('c'));
  center.choose(key(), 'save');
  // Choosing in b has already moved c onto the screen. Since c was queued rather than requested, d
  // can't displace it and has to wait.
  const d = center.request(ask('d'));
  afterClose();
  await expect(b).resolves.toBe('save');
  center.choose(key(), 'save');
  afterClose();
  await expect(c).resolves.toEqual({ actionId: 'save', outcome: 'chosen' });
  center.dismiss(key());
  afterClose();
  await expect(d).resolves.toBe('keep');
  expect(shown).toEqual([undefined, 'a', 'b', 'c', 'd', undefined]);
});

test('the next dialog is up before the chosen callback runs, and a failing callback changes no answer', async () => {
  const { center, shown, key, afterClose } = openHost();
  const reported = jest.fn();
  center.setActionErrorReporter(reported);
  const seen: unknown[] = [];
  const fail = async () => {
    seen.push(shown.at(-1));
    throw new Error('x');
  };
  const first = center.show(ask('first', { actions: [action('go', 'primary', fail)] }));
  const second = center.show(ask('second', { onDismiss: fail }));
  center.choose(key(), 'go');
  afterClose();
  await expect(first).resolves.toMatchObject({ outcome: 'chosen' });
  center.dismiss(key());
  afterClose();
  await expect(second).resolves.toEqual({ actionId: 'keep', outcome: 'dismissed' });
  // The first callback already sees the second dialog; the other runs after the last dialog has
  // gone and sees undefined.
  expect(seen).toEqual(['second', undefined]);
  expect(reported).toHaveBeenCalledTimes(2);
});

test('quick exit takes away what is shown, what waits, and what was just chosen', async () => {
  const { center, shown, key, afterClose } = openHost();
  const onPress = jest.fn();
  const chosen = center.show(ask('chosen', { actions: [action('send', 'primary', onPress), keep] }));
  const rest = [center.show(ask('shown')), center.show(ask('waiting'))];
  center.choose(key(), 'send');
  runQuickExitClear();
  // Clearing has already run the pending step and settled it as cleared. This late call finds the
  // step gone from `closing` and does nothing, so `onPress` stays uncalled.
  afterClose();
  for (const end of [chosen, ...rest]) await expect(end).resolves.toEqual({ actionId: 'keep', outcome: 'cleared' });
  expect(onPress).not.toHaveBeenCalled();
  expect(shown.at(-1)).toBeUndefined();
});

test('while the calculator holds the screen nothing is asked and no choice has an effect', async () => {
  const { center, shown, key, afterClose } = openHost();
  const onPress = jest.fn();
  const before = center.show(ask('before', { actions: [action('send', 'primary', onPress), keep] }));
  center.choose(key(), 'send');
  // This sets the hold without clearing the center, as its own `hold` would. The pending step has
  // to notice the hold itself when it runs.
  holdForDecoy();
  afterClose();
  await expect(before).resolves.toEqual({ actionId: 'keep', outcome: 'cleared' });
  await expect(center.request(ask('during'))).resolves.toBe('keep');
  expect(onPress).not.toHaveBeenCalled();
  expect(shown).not.toContain('during');
});

test('without a host a request is answered at once, and a lost host answers for all', async () => {
  // With nobody to ask, the primary action is the answer. A named cancel action takes precedence
  // over it, and a dialog without actions gives "ok".
  await expect(new ConfirmCenter().request(ask('a'))).resolves.toBe('save');
  await expect(new ConfirmCenter().request(ask('a', { cancelActionId: 'keep' }))).resolves.toBe('keep');
  await expect(new ConfirmCenter().request(ask('a', { actions: [] }))).resolves.toBe('ok');

  const { center, detach } = openHost();
  // Here c waits although it is a request, because a was queued. Detaching the only host then ends
  // the one on screen and both that wait.
  const all = [center.show(ask('a')), center.show(ask('b')), center.request(ask('c'))];
  detach();
  await expect(Promise.all(all)).resolves.toEqual([
    { actionId: 'keep', outcome: 'no-host' },
    { actionId: 'keep', outcome: 'no-host' },
    'keep',
  ]);
});

test.each<[string, Partial<ConfirmOptions>, ReturnType<typeof decideConfirmBack>]>([
  ['a plain dialog is dismissed', {}, { kind: 'dismiss' }],
  ['one without buttons too', { actions: [] }, { kind: 'dismiss' }],
  ['leaving never stands for something destructive', { actions: [remove, save] }, { kind: 'ignore' }],
  ['a fixed one takes "cancel"', { dismissible: false }, { kind: 'choose', actionId: 'keep' }],
  ['or its only button', { dismissible: false, actions: [save] }, { kind: 'choose', actionId: 'save' }],
  ['unless that is destructive', { dismissible: false, actions: [remove] }, { kind: 'ignore' }],
  ['of two it takes none', { dismissible: false, actions: [save, action('other', 'secondary')] }, { kind: 'ignore' }],
])('the back button: %s', (_, options, decision) => {
  const { center, key } = openHost();
  void center.show(ask('a', options));
  // A key that isn't the current one must leave the dialog untouched, or the next line would have
  // nothing to act on.
  expect(center.back(key() + 1)).toEqual({ kind: 'ignore' });
  expect(center.back(key())).toEqual(decision);
  expect(center.getActive() === undefined).toBe(decision.kind !== 'ignore');
});

test('what is no longer on screen can’t be answered', () => {
  const { center, key } = openHost();
  void center.show(ask('a', { dismissible: false }));
  // Three separate refusals: an unknown action, a key that is not on screen, and a dialog that may
  // not be dismissed.
  expect([center.choose(key(), 'nothing'), center.choose(key() + 1, 'save'), center.dismiss(key())]).toEqual([
    false,
    false,
    false,
  ]);
});

test('a host that does not show a dialog in time is asked again, then the dialog is dropped', async () => {
  jest.useFakeTimers();
  const { center, shown } = openHost();
  const attempts: number[] = [];
  // This replaces the whole configuration from `openHost`, including its `scheduleAfterClose`.
  center.configureHost({
    showTimeoutMs: 100,
    onNotShown: ({ attempt }) => {
      attempts.push(attempt);
      return attempt < 1 ? 'retry' : 'drop';
    },
  });
  const lost = center.show(ask('lost'));
  const next = center.show(ask('next'));
  // At 100 ms attempt 0 is retried, which starts the timer again; at 200 ms attempt 1 is dropped
  // and the next dialog comes up with a timer of its own.
  jest.advanceTimersByTime(200);
  await expect(lost).resolves.toEqual({ actionId: 'keep', outcome: 'not-shown' });
  // Marking it as shown stops that timer, so the following 1000 ms add no further attempt.
  center.markShown(center.getActive()?.key ?? -1);
  jest.advanceTimersByTime(1000);
  expect(attempts).toEqual([0, 1]);
  expect(shown.at(-1)).toBe('next');
  center.clearAll();
  await next;
  jest.useRealTimers();
});

test('a presenter can stand in for a host', async () => {
  const center = new ConfirmCenter();
  // The reply comes while the dialog is still being presented. "typed" is the id of no action, yet
  // it is passed on as the answer, so a presenter can return free text.
  center.setHandler((options, reply) => reply(options.title === 'a' ? 'save' : 'typed'));
  await expect(center.request(ask('a'))).resolves.toBe('save');
  await expect(center.request(ask('b'))).resolves.toBe('typed');
  center.clearHandler();
  await expect(center.show(ask('c'), 'replace')).resolves.toMatchObject({ outcome: 'no-host' });
});
