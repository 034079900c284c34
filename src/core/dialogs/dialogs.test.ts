/*
 * Checks the dialog helpers against the shared `confirmCenter`, with a listener in place of the
 * component that draws. Each test opens a dialog, reads the labels and roles it was given, answers
 * through `press` or `back`, and looks at what the caller gets. Since the center is shared, the
 * host is attached before each test and detached after it, which also ends any dialog left open.
 */
import { holdForDecoy, releaseDecoyHold } from '../decoyHold';
import { type ActiveDialog, confirmCenter } from './confirmCenter';
import { type DialogButton, getActionEmphasis } from './dialogRequest';
import { confirm, notify, showAlert, showDialog } from './dialogs';

let active: ActiveDialog | undefined;
let detach: () => void;
beforeEach(() => {
  detach = confirmCenter.attachHost((dialog) => {
    active = dialog;
  });
});
afterEach(() => {
  detach();
  releaseDecoyHold();
});

const labels = () => active?.options.actions.map(({ label, role }) => `${label}: ${role}`);
/**
 * Action ids are button positions as text, so `press(1)` chooses "1", the second button.
 */
const press = (index: number) => confirmCenter.choose(active?.key ?? -1, String(index));
const back = () => confirmCenter.back(active?.key ?? -1);

// `preferred` counts only among default buttons: in the last case it is set on a cancel button,
// which keeps its role.
test.each<[DialogButton[], string[]]>([
  [
    [{ label: 'a' }, { label: 'b' }],
    ['secondary', 'primary'],
  ],
  [
    [{ label: 'a', preferred: true }, { label: 'b' }],
    ['primary', 'secondary'],
  ],
  [
    [
      { label: 'a', style: 'cancel', preferred: true },
      { label: 'b', style: 'destructive' },
    ],
    ['cancel', 'destructive'],
  ],
])('the emphasis of %j', (buttons, roles) => {
  expect(getActionEmphasis(buttons)).toEqual(roles);
});

test('a dialog gives back the caller’s own button, or null', async () => {
  const actions = [{ label: 'First' }, { label: 'Second' }];
  const chosen = showDialog({ title: 'Which?', actions });
  press(0);
  // `toBe` asks for the very object that was passed in, not an equal copy.
  expect(await chosen).toBe(actions[0]);
  const left = showDialog({ title: 'Which?', actions, dismissible: true });
  back();
  expect(await left).toBeNull();
  holdForDecoy();
  expect(await showDialog({ title: 'Which?', actions })).toBeNull();
});

test('only the confirming button confirms', async () => {
  const question = { title: 'Remove?', message: '', dismissible: true, confirmLabel: 'Remove', destructive: true };
  const answers = [];
  // Cancel comes first, so position 1 confirms; position 0 and the back button both give false.
  for (const answer of [() => press(1), () => press(0), back]) {
    const result = confirm(question);
    expect(labels()).toEqual(['Cancel: cancel', 'Remove: destructive']);
    answer();
    answers.push(await result);
  }
  expect(answers).toEqual([true, false, false]);
});

test('a notice ends with its one button', async () => {
  const done = notify({ title: 'Saved', message: 'On this phone.' });
  expect(labels()).toEqual(['OK: primary']);
  // With one button that isn't destructive, back closes the notice whether it is dismissible or
  // not.
  back();
  await done;
  expect(active).toBeUndefined();
});

test('an alert runs the pressed button’s callback, and can’t be tapped away unless it says so', () => {
  const onPress = jest.fn();
  const onDismiss = jest.fn();
  // The cancel button has no text and gets the fallback label. Without `cancelable` the alert is
  // fixed, so the dismissal below is refused and `onDismiss` is not called.
  showAlert('Storage', 'Try again?', [{ style: 'cancel' }, { text: 'Again', onPress }], { onDismiss });
  expect(labels()).toEqual(['OK: cancel', 'Again: primary']);
  expect(confirmCenter.dismiss(active?.key ?? -1)).toBe(false);
  press(1);
  showAlert('Storage', undefined, undefined, { cancelable: true, onDismiss });
  expect(labels()).toEqual(['OK: primary']);
  expect(confirmCenter.dismiss(active?.key ?? -1)).toBe(true);
  expect([onPress.mock.calls.length, onDismiss.mock.calls.length]).toEqual([1, 1]);
});
