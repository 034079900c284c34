/*
 * Tells one report's evidence from start to end: it adds a photo, a document and a recording,
 * marks and notes the photo, removes the document, then closes the app during a second recording.
 * The app is closed and opened again between these stages, so what is checked next comes from what
 * it stored. Each stage needs the items that the one before it left, so the order is fixed. Cards
 * on the screen are checked along with the keys in the preview's `files` store.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type App, openApp } from './app.ts';
import { addFile, closeAndOpen, kept, press, sees, startWithoutAccount, until } from './hands.ts';

const keptFiles = ({ page }: App) => kept(page, 'files');

test('a report is told whole: place, photo, document and recording, and found again as it was left', async () => {
  await using app = await openApp({ permissions: ['microphone'] });
  // Every closing and opening hands back the page to go on with, so `page` is assigned anew each
  // time.
  let { page } = app;
  await startWithoutAccount(page);
  const photo = await page.screenshot({ type: 'jpeg' });
  const document = await page.pdf();

  await page.getByText('Start report').last().click();
  await page.getByText('Verbal harassment').first().click();
  await press(page, 'Continue to location');
  await press(page, 'Continue to evidence');
  await sees(page, 'Add evidence');

  await addFile(page, 'Take photo', { name: 'bus.jpg', mimeType: 'image/jpeg', buffer: photo });
  await sees(page, 'Photo added');
  await page
    .getByRole('group', { name: /^Evidence item 1/ })
    .locator('img')
    .waitFor({ state: 'attached' });
  await addFile(page, 'Attach document', { name: 'receipt.pdf', mimeType: 'application/pdf', buffer: document });
  await sees(page, 'Document(s) added');
  const card = page.getByRole('group', { name: /^Evidence item 2/ });
  // A card without a box yet counts as y = 0, which fails `y > 0`, so the check is tried again
  // until the card is laid out and fully inside the width.
  await until(async () => {
    const { x = 0, y = 0, width = 0 } = (await card.boundingBox()) ?? {};
    return y > 0 && y < 700 && x >= 0 && x + width <= 412;
  }, 'the new card comes into view');
  // Measured with the chooser already open, so that only the recording itself could move the
  // field.
  const place = async () => (await page.getByLabel('Text evidence', { exact: true }).boundingBox())?.y;
  await press(page, 'Choose media evidence type');
  const before = await place();
  await press(page, 'Record audio');
  await sees(page, 'Recording audio... 0:01');
  assert.equal(await place(), before, 'a recording moves nothing');
  await press(page, 'Stop');
  await sees(page, 'Recording saved');

  await press(page, 'Open photo annotation tools');
  const picture = page.getByTestId('annotation-area');
  const box = await picture.boundingBox();
  assert.ok(box);
  // For a picture of 400 by 300 this is the point 100, 75. After the restart, the mark is looked
  // up as "top left".
  await picture.click({ position: { x: box.width / 4, y: box.height / 4 } });
  await press(page, 'Save (1)');
  await sees(page, 'Annotations saved');
  await press(page, 'Open photo evidence details');
  await page.getByLabel('Notes', { exact: true }).fill('Taken from the back seat');
  await press(page, 'Done');

  page = await closeAndOpen(app);
  await sees(page, 'Evidence items (3)');
  await press(page, 'Open document evidence details, item 2');
  await press(page, 'Remove document evidence');
  await press(page, 'Remove');
  await sees(page, 'Evidence items (2)');
  // The file goes after its entry; whoever ends the app in between keeps it for longer.
  while ((await keptFiles(app)).length > 2) await page.waitForTimeout(50);

  page = await closeAndOpen(app);
  await sees(page, 'Evidence items (2)');
  await press(page, 'Open photo evidence details');
  assert.equal(await page.getByLabel('Notes', { exact: true }).inputValue(), 'Taken from the back seat');
  await press(page, 'Annotate photo');
  await page.getByRole('button', { name: 'Remove Blur area, top left' }).first().waitFor();
  await press(page, 'Cancel');
  await page.getByRole('group', { name: 'Evidence item 2: Audio. Audio evidence 2' }).waitFor();
  // Only the two pieces that were kept, and no copy of anything elsewhere.
  const names = (await keptFiles(app)).map((uri) => uri.replace(/.*\/documents\/koralune-evidence\/.*\./, '')).sort();
  // Each key is cut down to what follows its last dot, then sorted because the store's order says
  // nothing. A file outside that folder keeps its whole address and fails here.
  assert.deepEqual(names, ['aac', 'jpeg']);

  await press(page, 'Choose media evidence type');
  await press(page, 'Record audio');
  await sees(page, 'Recording audio... 0:03');
  // Nobody pressed Stop: the recording under way must still become the third item, next to the
  // photo and the first recording.
  page = await closeAndOpen(app);
  await sees(page, 'Evidence items (3)');
  assert.equal((await keptFiles(app)).length, 3);
  assert.deepEqual(app.errors, []);
});
