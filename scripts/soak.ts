// npm run soak                     10,000 random lives of the app, side by side
// npm run soak -- --lives=500      fewer
// npm run soak -- --from=20001     other ones
// npm run soak -- --seed=47        one life again, as a failing one names itself
// npm run soak -- --hidden         lives in which somebody hides the app; each takes some seconds
// npm run soak -- --refusals       lives of people who say no on the review; each takes some seconds, too
import { spawn } from 'node:child_process';
import { availableParallelism } from 'node:os';

const given = (name: string) => process.argv.find((arg) => arg.startsWith(`--${name}=`))?.split('=')[1];
const seed = given('seed');
const kind = ['hidden', 'refusals'].find((name) => process.argv.includes(`--${name}`)) ?? 'lives';
const lives = seed ? 1 : Number(given('lives') ?? (kind === 'lives' ? 10_000 : 200));
const first = Number(seed ?? given('from') ?? 1);
/** A process is given up when it has grown old: loading the app so often leaves memory behind. */
const AT_ONCE = 50;

let next = first;
let lived = 0;
let failed = 0;

async function work(): Promise<void> {
  while (next < first + lives) {
    const from = next;
    const count = Math.min(AT_ONCE, first + lives - from);
    next += count;
    const output = await run(from, count);
    lived += count;
    if (output === null) console.log(`${lived} of ${lives} lived`);
    else {
      failed += 1;
      console.log(output);
    }
  }
}

/** Gives what a failing run says. */
function run(from: number, count: number): Promise<string | null> {
  const env = { ...process.env, FIRST_LIFE: String(from), LIVES: String(count) };
  const jest = spawn('jest', ['--runInBand', '--silent', `tests/lives/${kind}`], { env });
  let output = '';
  for (const stream of [jest.stdout, jest.stderr]) {
    stream.on('data', (text) => {
      output += text;
    });
  }
  return new Promise((resolve) => jest.on('close', (code) => resolve(code === 0 ? null : output)));
}

await Promise.all(Array.from({ length: Math.min(availableParallelism(), Math.ceil(lives / AT_ONCE)) }, work));
console.log(failed === 0 ? `${lived} lives, and every promise was kept` : `${failed} runs found a broken promise`);
process.exitCode = failed === 0 ? 0 : 1;
