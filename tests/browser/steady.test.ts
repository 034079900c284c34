/*
 * Measures where the controls of a screen stand, takes the signal away, gives it back, and
 * measures again each time. One walk from home through a report to the escalation form does this
 * on five screens, once in normal and once in double type. Every screen is compared with its own
 * first measurement, so a shift that stays after the signal returns fails too.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { openApp } from './app.ts';
import { press, sees, startWithoutAccount, tellReport } from './hands.ts';

/** How far from the top everything stands that can be pressed on the screen in front. */
const heights = (page: Page) =>
  page.evaluate(() => {
    const found: Record<string, number> = {};
    for (const control of document.querySelectorAll<HTMLElement>('[role], input, textarea')) {
      // The empty alternative `^$` lets in inputs and textareas that have no role, and `tab$`
      // keeps out `tablist` and `tabpanel`.
      const isPressed = /button|radio|checkbox|switch|tab$|^$/.test(control.getAttribute('role') ?? '');
      const isShown = control.checkVisibility({ opacityProperty: true, visibilityProperty: true });
      if (!isPressed || !isShown || control.closest('[aria-hidden=true]')) continue;
      const name = control.getAttribute('aria-label') ?? control.textContent;
      // Where several controls share a name, the first in the document counts. Rounding hides
      // shifts of a fraction of a pixel.
      found[name] ??= Math.round(control.getBoundingClientRect().top);
    }
    return found;
  });

const configuration = { features: { caseSubmission: true } };
for (const [type, phone] of Object.entries({
  normal: {},
  large: { path: '/?fontScale=2', size: { width: 320, height: 640 } },
}))
  test(`in ${type} type, losing and finding the signal moves nothing that can be pressed`, async () => {
    await using app = await openApp({ configuration, ...phone });
    const { page } = app;
    async function staysSteady(screen: string) {
      await page.waitForTimeout(700);
      const before = await heights(page);
      // Without this, a screen that is still empty would pass, as there would be nothing to
      // compare.
      assert.ok(Object.keys(before).length > 3, screen);
      for (const isOffline of [true, false]) {
        await app.setOffline(isOffline);
        await page.waitForTimeout(400);
        const now = await heights(page);
        for (const [name, top] of Object.entries(before)) {
          // A control that has gone is passed over, and so is one that has only now come: what
          // counts is that those which stay don't move.
          if (name in now && name !== 'Dismiss notification')
            assert.equal(now[name], top, `"${name}" on ${screen}, ${isOffline ? 'offline' : 'online'}`);
        }
      }
    }
    await startWithoutAccount(page);
    await staysSteady('Home');
    await tellReport(page);
    await staysSteady('the review');
    await press(page, 'Back to evidence');
    await sees(page, 'Add evidence');
    await staysSteady('the evidence');
    await press(page, 'Continue to review and next step');
    await press(page, /^Get help/, 'radio');
    await press(page, 'Choose provider');
    await sees(page, 'Find a provider');
    await staysSteady('the providers');
    await press(page, 'Back');
    await press(page, /^Escalate for action/, 'radio');
    await press(page, 'Add escalation details');
    await staysSteady('the escalation form');
  });
