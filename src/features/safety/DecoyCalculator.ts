// The calculator that stands in for the app. It calculates like any other; beside that it remembers the digits typed
// for the number on display, because those, followed by "=", may be the decoy PIN.
import { appState } from '../../phone/appState';
import { DecoyPinManager } from './DecoyPinManager';
import { CALCULATOR_ERROR, formatCalculatorResult } from './formatCalculatorResult';
import { removeLegacyCalculatorState } from './legacyCalculatorState';

const MAX_DIGITS = 15;

/** What is left of two equal numbers is the dust of binary fractions. */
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
  /** The typed digits, leading zeros included; `null` once a point or percent makes it no PIN. Never shown. */
  private entry: string | null = '';
  /** The display holds the pending operation's second number, typed or made by "%". */
  private hasOperand = false;
  /** What the display stands for, where that has more digits; and the same for the previous value. */
  private exact: number | null = null;
  private exactPrevious = 0;
  private timesCleared = 0;
  private readonly listeners = new Set<(state: CalculatorState) => void>();

  static getInstance(): DecoyCalculator {
    DecoyCalculator.instance ??= new DecoyCalculator();
    return DecoyCalculator.instance;
  }

  private constructor() {
    void removeLegacyCalculatorState();
    // Nobody who picks up the phone finds typed digits.
    appState.onChange((status) => {
      if (status !== 'active') this.clear();
    });
  }

  addListener(listener: (state: CalculatorState) => void): () => void {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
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

  /** Of the number before it when adding or subtracting, as people reckon a discount; else of one. */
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

  /** Also takes back a PIN that is still being checked. */
  clear(): void {
    this.timesCleared += 1;
    this.entry = '';
    this.exact = null;
    this.hasOperand = false;
    this.show(AT_REST);
  }

  /** "=": shows the result at once, and then answers whether the digits were the PIN. */
  async submit(): Promise<{ shouldUnlock: boolean }> {
    const candidate = this.state.operation ? null : this.entry;
    this.entry = '';
    this.calculate();
    this.state = { ...this.state, isNewInput: true };
    const { timesCleared } = this;
    const isPin = await DecoyPinManager.getInstance().verifyPin(candidate);
    // Whoever looks next, after the phone was put away, may be somebody else.
    const shouldUnlock = isPin && timesCleared === this.timesCleared;
    if (shouldUnlock) this.clear();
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
    for (const listener of [...this.listeners]) listener(this.getState());
  }
}
