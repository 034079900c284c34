/*
 * Types key sequences into the calculator without a screen and checks the display and whether "="
 * unlocks. A table covers the arithmetic; the block after it sets a PIN and covers typed digits,
 * leaving the phone and a check still under way. `press` drives the instance that `newCalculator`
 * makes before each test, so no digits or pending operation carry over.
 */
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import type { DecoyCalculator } from './DecoyCalculator';

let calculator: DecoyCalculator;
beforeEach(() => {
  calculator = newCalculator();
});

/** As after a start of the app, listening to this test's phone. */
function newCalculator(): DecoyCalculator {
  // `getInstance` keeps one instance per loaded module, so a new calculator needs the module
  // loaded anew. The callback runs synchronously, so `fresh` is set when `isolateModules` returns.
  let fresh: typeof import('./DecoyCalculator') | undefined;
  jest.isolateModules(() => {
    fresh = require('./DecoyCalculator');
  });
  if (!fresh) throw new Error('The calculator did not load');
  return fresh.DecoyCalculator.getInstance();
}

const OPERATIONS = { '+': '+', '-': '-', '×': '×', '÷': '÷' } as const;

/** Presses one key after the other; gives what "=" answered last. */
async function press(keys: string): Promise<boolean> {
  // Waits only at "=", so all keys before it, and the result that "=" shows, are done as soon as
  // `press` returns its promise. Tests use this to look at the display while the check is still
  // running.
  let unlocked = false;
  for (const key of keys.replaceAll(' ', '')) {
    if (key in OPERATIONS) calculator.inputOperation(key as keyof typeof OPERATIONS);
    else if (key === '%') calculator.inputPercent();
    else if (key === '.') calculator.inputDecimal();
    else if (key === '<') calculator.backspace();
    else if (key === '=') unlocked = (await calculator.submit()).shouldUnlock;
    else calculator.inputNumber(key);
  }
  return unlocked;
}
const shown = () => calculator.getState().display;

// In "5 + =" no second number was typed, so the displayed 5 is used again: 10. "200 + 10 %" takes
// 200 × 10 / 100 = 20, but after "×" the percentage is a hundredth: 0.1. "10 ÷ 3 × 3" gives 10
// because the exact quotient is kept behind the rounded display.
test.each([
  ['2 + 3 × 4 =', '20'],
  ['5 + =', '10'],
  ['5 + × 2 =', '10'],
  ['0.1 + 0.2 =', '0.3'],
  ['0.1 + 0.2 - 0.3 =', '0'],
  ['10 ÷ 3 × 3 =', '10'],
  ['10 ÷ 3 = × 3 =', '10'],
  ['999999999999999 - 999999999999998 =', '1'],
  ['2 ÷ 3 =', '0.6666666667'],
  ['1 - 3 =', '-2'],
  ['1 - 3 = × 2 =', '-4'],
  ['99999 × 99999 =', '9999800001'],
  ['123456789 × 1000000 =', '1.23456789e+14'],
  ['9999999999 + 1 =', '1e+10'],
  ['1 ÷ 8000000 =', '1.25e-7'],
  ['1 ÷ 1000000 =', '0.000001'],
  ['50 %', '0.5'],
  ['200 + 10 %', '20'],
  ['200 + 10 % =', '220'],
  ['200 + 10 % + 5 =', '225'],
  ['200 × 10 %', '0.1'],
  ['5 ÷ 0 =', 'Error'],
  ['5 ÷ 0 = + %', 'Error'],
  ['5 ÷ 0 = 7', '7'],
  ['5 ÷ 0 = <', '0'],
  ['12 < < <', '0'],
  ['1.5 < < + 1 =', '2'],
  ['.5. + 1 =', '1.5'],
  ['2 + 3 = <', '5'],
  ['2 + 3 = .5', '0.5'],
  ['1234567890123456', '123456789012345'],
  ['007', '7'],
])('%s shows %s', async (keys, display) => {
  await press(keys);
  expect(shown()).toBe(display);
});

describe('with the PIN 0482', () => {
  beforeEach(() => DecoyPinManager.getInstance().setPinConfig('0482', false));

  // The digits count as typed, so "482" fails without its leading zero, and "04829 <" is 0482
  // again. A pending operation, a point or "%" rules a PIN out.
  test.each([
    ['0482 =', true],
    ['7 + 1 = 0482 =', true],
    ['04829 < =', true],
    ['482 =', false],
    ['0482 + =', false],
    ['5 + 0482 =', false],
    ['04.82 =', false],
    ['0482 % =', false],
    ['0482 = ', true],
    ['9999 =', false],
  ])('%s opens the app: %s', async (keys, opens) => {
    expect(await press(keys)).toBe(opens);
    if (opens) expect(shown()).toBe('0');
  });

  test('a wrong PIN looks like any number, at once and after the check', async () => {
    const answer = press('4321 =');
    expect(shown()).toBe('4321');
    expect(await answer).toBe(false);
    expect(shown()).toBe('4321');
    expect(phone.calls('crypto.pbkdf2Sha256')).toHaveLength(2);
  });

  test('nothing typed is left for whoever opens the phone next', async () => {
    await press('04');
    pretendAppState.leave();
    pretendAppState.comeBack();
    expect(shown()).toBe('0');
    // Leaving cleared "04", so "82" stands alone and doesn't complete the PIN.
    expect(await press('82 =')).toBe(false);
  });

  test.each([
    [
      'the phone was put away',
      () => {
        pretendAppState.leave();
        pretendAppState.comeBack();
      },
    ],
    ['"C" took it back', () => calculator.clear()],
  ])('a PIN that was still being checked when %s opens nothing', async (_event, happen) => {
    // Keeps the check open long enough for `happen` to fall into it. Both events clear the
    // calculator, and `submit` refuses to unlock if that happened while it waited.
    phone.delay('secureStore.get', 10);
    const answer = press('0482 =');
    happen();
    expect(await answer).toBe(false);
  });

  test('what cannot be a PIN costs no derivation, however often "=" is pressed', async () => {
    const before = phone.calls('crypto.pbkdf2Sha256').length;
    // The candidates are `null` while "+" is pending, then three times no digits, and at last a
    // single "7".
    expect(await press('12 + 3 = = = = 7 =')).toBe(false);
    expect(phone.calls('crypto.pbkdf2Sha256')).toHaveLength(before);
  });
});
