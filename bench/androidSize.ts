/*
 * Divides the summed size of the real app's .hbc files by that of the empty app's, both exported
 * for Android just before.
 */
import { globSync, statSync } from 'node:fs';
import { exportEmptyApp } from './emptyApp.ts';
import { exportApp } from './exportApp.ts';

export const row = 'Size of the Android bytecode, against an empty app with the same libraries';

export const limit = 2.15;

export async function measure() {
  return size(exportApp('android')) / size(await exportEmptyApp('android'));
}

function size(folder: string) {
  return globSync(`${folder}/**/*.hbc`).reduce((total, file) => total + statSync(file).size, 0);
}
