import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openApp } from './app.ts';

test('the app opens on its first screen without an error', async () => {
  await using app = await openApp();
  await app.page.getByRole('button', { name: 'Continue without an account' }).waitFor();
  assert.deepEqual(app.errors, []);
});
