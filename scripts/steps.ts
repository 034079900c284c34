// Runs commands side by side and tells when each begins and ends: a good one in a line, a failed one with all it said.
import { spawn } from 'node:child_process';

export type Tally = { passed: number; failed: number; skipped: number };
export type Step = { ok: boolean } & Tally;

const running = new Set<ReturnType<typeof spawn>>();
process.once('exit', () => {
  for (const child of running) child.kill();
});

export async function run(name: string, command: string, args: string[], env: Record<string, string> = {}) {
  const started = Date.now();
  console.log(`… ${name}`);
  // No step asks anybody anything.
  const child = spawn(command, args, {
    env: { ...process.env, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  running.add(child);
  const output: string[] = [];
  child.stdout.on('data', (text) => output.push(String(text)));
  child.stderr.on('data', (text) => output.push(String(text)));
  const code = await new Promise<number | null>((resolve) => {
    child.once('error', (error) => {
      output.push(String(error));
      resolve(null);
    });
    child.once('close', resolve);
  });
  running.delete(child);

  const text = output.join('');
  const tally = count(text);
  const seconds = ((Date.now() - started) / 1000).toFixed(0);
  const tests = tally.passed + tally.failed > 0 ? `, ${tally.passed} passed, ${tally.failed} failed` : '';
  console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds} s${tests})`);
  if (code !== 0) console.log(`${text.trimEnd()}\n`);
  // A step that broke without a failed test, like one that doesn't compile, is a failure too.
  return { ok: code === 0, ...tally, failed: code === 0 ? tally.failed : Math.max(1, tally.failed) };
}

/** Jest says "Tests: 1 failed, 9 passed, 10 total"; Node's runner has a line for each, like "ℹ pass 9". */
function count(text: string): Tally {
  const number = (...patterns: RegExp[]) =>
    patterns.reduce((total, pattern) => total + Number(pattern.exec(text)?.[1] ?? 0), 0);
  return {
    passed: number(/^Tests:.*?(\d+) passed/m, /^ℹ pass (\d+)/m),
    failed: number(/^Tests:.*?(\d+) failed/m, /^ℹ fail (\d+)/m, /^ℹ cancelled (\d+)/m),
    skipped: number(/^Tests:.*?(\d+) skipped/m, /^ℹ skipped (\d+)/m),
  };
}
