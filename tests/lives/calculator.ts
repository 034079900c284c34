// What the app promises to whoever is watched: once the calculator stands in front, it does so after every restart too.
import type { Area } from './life';

const load = () => ({
  ...(require('../phone') as typeof import('../phone')),
  ...(require('~/core/decoyHold') as typeof import('~/core/decoyHold')),
  ...(require('~/shell/calculatorMark') as typeof import('~/shell/calculatorMark')),
});

const pause = () => new Promise((resolve) => setTimeout(resolve, 100));

export function calculator(): Area {
  let app: ReturnType<typeof load>;
  let isInFront: boolean | 'maybe' = 'maybe';

  async function change(next: boolean) {
    isInFront = 'maybe';
    if (next) app.holdForDecoy();
    else app.releaseDecoyHold();
    // Looked up on the phone itself: an app that is being killed may believe anything.
    while ([...app.phone.files.keys()].some((uri) => uri.endsWith('/in-front/app')) === next) await pause();
    isInFront = next;
  }

  return {
    operations: {
      async hide() {
        await change(true);
        await pause();
        await change(false);
      },
    },
    start() {
      app = load();
    },
    async check() {
      const found = await app.wasCalculatorInFront();
      if (isInFront !== 'maybe') expect(found).toBe(isInFront);
      isInFront = found;
    },
  };
}
