// npm run bench            every row
// npm run bench -- name    the rows of the files in bench/ whose name holds "name"
//
// A file in bench/ with `row` (what is compared with what) and `measure` (the ratio) adds a row, `limit` the most it may be.
// Ratios are measured side by side in this one run: absolute times would tell about the machine, not about the app.
import { globSync } from 'node:fs';
import { resolve } from 'node:path';
import { provideChromium } from './provideChromium.ts';

type Row = { row?: string; limit?: number; measure?(): Promise<number> };

const name = process.argv[2] ?? '';
if (!(await provideChromium()).ok) process.exit(1);
for (const file of globSync('bench/*.ts').sort()) {
  if (!file.includes(name)) continue;
  const { row, limit = Number.POSITIVE_INFINITY, measure }: Row = await import(resolve(file));
  if (!row || !measure) continue;
  const ratio = await measure();
  const isTooMuch = ratio > limit;
  if (isTooMuch) process.exitCode = 1;
  console.log(`${ratio.toFixed(2)}  ${row}${isTooMuch ? ` ✗ more than ${limit}` : ''}`);
}
