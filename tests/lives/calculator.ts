// What the app promises to whoever is watched: once the calculator stands in front, it does so after every restart too.
import type { Area } from './life';

const loadMark = () => require('~/shell/calculatorMark') as typeof import('~/shell/calculatorMark');

export function calculator(): Area {
  let app: ReturnType<typeof loadMark>;
  let isInFront: boolean | 'maybe' = 'maybe';

  async function change(next: boolean) {
    isInFront = 'maybe';
    await app.markCalculator(next);
    isInFront = next;
  }

  return {
    operations: { hide: () => change(true), unlock: () => change(false) },
    start() {
      app = loadMark();
    },
    async check() {
      const found = await app.wasCalculatorInFront();
      if (isInFront !== 'maybe') expect(found).toBe(isInFront);
      isInFront = found;
    },
  };
}
