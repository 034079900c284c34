/*
 * Checks the first screens in a real page: they open without an error, a button that has just come
 * up takes no tap yet, and a message from the start without an account doesn't outlast it. Each
 * test opens an app of its own, which `await using` closes even if an assertion throws.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openApp } from './app.ts';
import { press, sees, startWithoutAccount } from './hands.ts';

test('the app opens on its first screen without an error', async () => {
  await using app = await openApp();
  await app.page.getByRole('button', { name: 'Continue without an account' }).waitFor();
  assert.deepEqual(app.errors, []);
});

test('an impatient tap that lands as the next screen comes does not press what has just appeared there', async () => {
  await using app = await openApp();
  const { page } = app;
  await press(page, 'Continue without an account');
  app.server.disturb({ path: '/auth', delay: 1000 });
  await press(page, 'I understand');
  // The look has to happen inside the page, in the callback that first finds the button, as a
  // question sent from here could come too late. Were the button there before the observer and
  // nothing changed afterwards, the promise would never settle.
  const isPressable = await page.evaluate(
    () =>
      new Promise<boolean>((found) => {
        const observer = new MutationObserver(() => {
          const finish = document.querySelector('[aria-label="Finish"]');
          if (!finish) return;
          observer.disconnect();
          const { x, y, width, height } = finish.getBoundingClientRect();
          found(finish.contains(document.elementFromPoint(x + width / 2, y + height / 2)));
        });
        observer.observe(document.body, { childList: true, subtree: true });
      }),
  );
  assert.equal(isPressable, false);
  await press(page, 'Finish');
  await sees(page, 'Immediate Help');
});

test('what a start without an account has told ends with phone setup', async () => {
  await using app = await openApp();
  await startWithoutAccount(app.page, async () => {
    await sees(app.page, 'No-account session');
    await app.page.waitForTimeout(1200);
  });
  assert.equal(await app.page.getByText('No-account session').filter({ visible: true }).count(), 0);
});
