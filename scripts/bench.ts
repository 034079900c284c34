// npm run bench            every row
// npm run bench -- name    the rows of the files in bench/ whose name holds "name"
//
// A file in bench/ with `row` (what is compared with what) and `measure` (the ratio) adds a row. Ratios are measured
// side by side in this one run: absolute times would tell about the machine, not about the app.
import { globSync } from 'node:fs';
import { resolve } from 'node:path';

type Row = { row?: string; measure?(): Promise<number> };

const name = process.argv[2] ?? '';
for (const file of globSync('bench/*.ts').sort()) {
  if (!file.includes(name)) continue;
  const { row, measure }: Row = await import(resolve(file));
  if (row && measure) console.log(`${(await measure()).toFixed(2)}  ${row}`);
}
