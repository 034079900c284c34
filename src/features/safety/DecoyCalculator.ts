// The logic of the calculator that hides the app. It calculates normally, and remembers the typed digits, because those
// followed by "=" may be the PIN.
import { createListeners } from '~/core/createListeners';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { appState } from '~/phone/appState';
import { CALCULATOR_ERROR, formatCalculatorResult } from './formatCalculatorResult';
import { removeLegacyCalculatorState } from './legacyCalculatorState';

const MAX_DIGITS = 15;

/** Differences this small are rounding errors of binary fractions. */
const sum = (a: number, b: number) => (Math.abs(a + b) < Math.abs(a) * 1e-15 ? 0 : a + b);

const OPERATIONS = {
  '+': sum,
  '-': (a: number, b: number) => sum(a, -b),
  '×': (a: number, b: number) => a * b,
  '÷': (a: number, b: number) => (b === 0 ? Number.NaN : a / b),
};
export type CalculatorOperation = keyof typeof OPERATIONS;

export type CalculatorState = {
  display: string;
  operation: CalculatorOperation | null;
  previousValue: string | null;
  /** The next digit starts a new number. */
  isNewInput: boolean;
};

const AT_REST: CalculatorState = { display: '0', operation: null, previousValue: null, isNewInput: true };

export class DecoyCalculator {
  private static instance?: DecoyCalculator;
  private state = AT_REST;
  /** The typed digits with leading zeros; `null` once a point or "%" means that it can't be a PIN. Never shown. */
  private entry: string | null = '';
  /** True if the display shows the second number of the current operation, typed or made by "%". */
  private hasOperand = false;
  /** The exact value behind the display, if it has more digits, and the same for the previous number. */
  private exact: number | null = null;
  private exactPrevious = 0;
  private timesCleared = 0;
  private readonly listeners = createListeners<[state: CalculatorState]>();

  static getInstance(): DecoyCalculator {
    DecoyCalculator.instance ??= new DecoyCalculator();
    return DecoyCalculator.instance;
  }

  private constructor() {
    void removeLegacyCalculatorState();
    // Somebody who picks up the phone must not find typed digits.
    appState.onChange((status) => {
      if (status !== 'active') this.clear();
    });
  }

  addListener(listener: (state: CalculatorState) => void): () => void {
    return this.listeners.add(listener);
  }

  getState(): CalculatorState {
    return { ...this.state };
  }

  inputNumber(digit: string): void {
    if (!/^[0-9]$/.test(digit)) return;
    const { display, isNewInput } = this.state;
    if (isNewInput) this.entry = '';
    else if (display.replace('.', '').length >= MAX_DIGITS) return;
    if (this.entry !== null) this.entry += digit;
    this.exact = null;
    this.hasOperand = true;
    this.show({ display: isNewInput || display === '0' ? digit : display + digit, isNewInput: false });
  }

  inputDecimal(): void {
    const { display, isNewInput } = this.state;
    if (!isNewInput && display.includes('.')) return;
    this.entry = null;
    this.exact = null;
    this.hasOperand = true;
    this.show({ display: isNewInput ? '0.' : `${display}.`, isNewInput: false });
  }

  inputOperation(operation: CalculatorOperation): void {
    if (this.isError()) return;
    this.entry = '';
    if (this.hasOperand) this.calculate();
    if (this.isError()) return;
    this.hasOperand = false;
    this.exactPrevious = this.value();
    this.show({ operation, previousValue: this.state.display, isNewInput: true });
  }

  /** When adding or subtracting, the percentage of the number before it, as in a discount; otherwise a hundredth. */
  inputPercent(): void {
    if (this.isError()) return;
    const { operation } = this.state;
    const whole = operation === '+' || operation === '-' ? this.exactPrevious : 1;
    this.entry = null;
    this.hasOperand = true;
    this.showResult((whole * this.value()) / 100);
  }

  backspace(): void {
    if (this.isError()) this.clear();
    if (this.state.isNewInput) return;
    this.entry = this.entry?.slice(0, -1) ?? null;
    this.show({ display: this.state.display.slice(0, -1) || '0' });
  }

  /** Also cancels a PIN that is still being checked. */
  clear(): void {
    this.timesCleared += 1;
    this.entry = '';
    this.exact = null;
    this.hasOperand = false;
    this.show(AT_REST);
  }

  /** Handles "=": shows the result at once, and then returns whether the digits were the PIN. */
  async submit(): Promise<{ shouldUnlock: boolean }> {
    const candidate = this.state.operation ? null : this.entry;
    this.entry = '';
    this.calculate();
    this.state = { ...this.state, isNewInput: true };
    const { timesCleared } = this;
    const answer = await DecoyPinManager.getInstance().checkPin(candidate);
    // After the phone was put away, the next person who looks may be somebody else.
    const shouldUnlock = answer === 'right' && timesCleared === this.timesCleared;
    // Nobody may read the PIN there, also when the phone couldn't tell whether it was right.
    if (shouldUnlock || answer === 'unreadable') this.clear();
    return { shouldUnlock };
  }

  private calculate(): void {
    const { operation } = this.state;
    if (!operation) return;
    this.hasOperand = false;
    this.state = { ...this.state, operation: null, previousValue: null };
    this.showResult(OPERATIONS[operation](this.exactPrevious, this.value()));
  }

  private showResult(value: number): void {
    const display = formatCalculatorResult(value);
    this.exact = value;
    if (display === CALCULATOR_ERROR) {
      this.entry = '';
      this.hasOperand = false;
      this.show({ ...AT_REST, display });
    } else this.show({ display, isNewInput: true });
  }

  private value(): number {
    return this.exact ?? parseFloat(this.state.display);
  }

  private isError(): boolean {
    return this.state.display === CALCULATOR_ERROR;
  }

  private show(change: Partial<CalculatorState>): void {
    this.state = { ...this.state, ...change };
    this.listeners.tell(this.getState());
  }
}
