export const CALCULATOR_ERROR = 'Error';

/** Rounds to ten digits, which also hides rounding errors of binary fractions: 0.1 + 0.2 is 0.3. */
export function formatCalculatorResult(value: number): string {
  const result = Number(value.toPrecision(10));
  if (!Number.isFinite(result)) return CALCULATOR_ERROR;
  const size = Math.abs(result);
  return size >= 1e10 || (size > 0 && size < 1e-6) ? result.toExponential() : String(result);
}
