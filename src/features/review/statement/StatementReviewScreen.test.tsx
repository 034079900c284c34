/*
 * Drives the statement screen as a person would, by pressing, typing and leaving, and then checks
 * both what is shown and what `draftStorage` holds for the draft `d1`. `restart` runs before each
 * test, `open` stores the draft before it renders the screen, and `press` waits for a button to
 * appear. Several tests slow down or break the `phone` double at a chosen moment, since much of
 * what is checked depends on the order of typing, keeping, saving and leaving.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderReport } from 'tests/renderReport';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { runQuickExitClear } from '~/core/quickExitClearers';
import { hasUnsavedEdits, keepEdits } from '~/features/drafts/open/unsavedEdits';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { ownWordsOf } from '~/features/drafts/record/ownWords';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { clipboard } from '~/phone/clipboard';
import { StatementReviewScreen } from './StatementReviewScreen';

beforeEach(restart);

const WORDS = 'Incident description: Jane Wanjiku was there.';
/**
 * The given fields replace the default ones altogether, so a test that passes only `patterns`
 * opens a draft without a description.
 */
async function open(fields: Partial<ReportDraft> = { incidentDescription: 'Jane Wanjiku was there.' }) {
  await draftStorage.saveDraft({ id: 'd1', ...fields });
  return renderReport('StatementReview', { draftId: 'd1' });
}
/**
 * Takes the last match, because a dialog can show a button with the same name as one on the page
 * beneath it. In the closing test the first `Cancel` answers the dialog and the second one leaves
 * the editor.
 */
const press = async (name: string | RegExp, role = 'button') => {
  const found = await screen.findAllByRole(role, { name });
  await fireEvent.press(found[found.length - 1] as (typeof found)[number]);
};
/**
 * Stays undefined while words merely wait in the editor, which is how tests tell kept words from a
 * saved statement.
 */
const stored = async () => (await draftStorage.getDraft('d1'))?.textEvidence;
const saved = () => new TextDecoder().decode([...phone.files].find(([path]) => path.startsWith('content://'))?.[1]);

// The clipboard gets the whole text while the screen still shows `***`, and a visit to the editor
// does not switch the mask off.
test('hiding names changes only what is seen', async () => {
  await open();
  await screen.findByText(WORDS);
  await press('Show masked');
  await screen.findByText('Incident description: *** was there.');
  await press('Copy statement text');
  await screen.findByText('Statement copied');
  expect(await clipboard.read()).toBe(WORDS);
  await press('Edit Statement');
  await press('Cancel');
  await screen.findByText('Incident description: *** was there.');
});

// `CaseDetail` needs no component here: the header only looks for that name among the routes. The
// second half opens the page without it and expects the button again.
test('opened from a case it leaves the way back and the title to the bar above it', async () => {
  await draftStorage.saveDraft({ id: 'd1', incidentDescription: 'Jane Wanjiku was there.' });
  const container = await renderScreens({ CaseDetail: null, StatementReview: StatementReviewScreen });
  await act(() => container.navigate('StatementReview', { draftId: 'd1' }));
  await screen.findByText(WORDS);
  screen.getByRole('button', { name: 'Help' });
  expect(screen.queryByRole('button', { name: 'Go back' })).toBeNull();
  expect(screen.queryByText('Statement Review')).toBeNull();
  await screen.unmount();
  await open();
  await screen.findByRole('button', { name: 'Go back' });
});

// Once the edit has been dropped with the second `Cancel`, `Close` has to leave without another
// question.
test('closing asks only whoever would lose an edit', async () => {
  const container = await open();
  await press('Edit Statement');
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), 'Only this.');
  await press('Close');
  await screen.findByText('Close review');
  await press('Cancel');
  await press('Cancel');
  await press('Close');
  await waitFor(() => expect(container.getCurrentRoute()?.name).not.toBe('StatementReview'));
});

test('"Save Statement" saves what stands in the open editor', async () => {
  await open();
  await press('Edit Statement');
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), 'Only this.');
  await press('Save Statement');
  await press('Save');
  await waitFor(async () => expect(await stored()).toBe('Only this.'));
});

// Compares the whole draft and not just the statement, so a changed value in any other field fails
// the test as well.
test('"Save Statement" without a change stores nothing', async () => {
  await open();
  const before = await draftStorage.getDraft('d1');
  await press('Save Statement');
  await press('Save');
  await screen.findByText('Statement saved');
  expect(await draftStorage.getDraft('d1')).toEqual(before);
});

test('a text that was saved from the open editor does not come back over newer words', async () => {
  await open();
  await press('Edit Statement');
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), 'First.');
  const kept = async () => (await draftStorage.getDraft('d1'))?.unsavedStatement;
  // The words are kept without any press, some time after typing, hence the longer timeout.
  await waitFor(async () => expect(await kept()).toBe('First.'), { timeout: 3000 });
  await press('Save Statement');
  await press('Save');
  await waitFor(async () => expect(await stored()).toBe('First.'));
  await screen.unmount();
  await waitFor(async () => expect(await kept()).toBeUndefined());
});

test('nor when the app is closed, or the phone full, right after it was saved', async () => {
  await open();
  await press('Edit Statement');
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), 'First.');
  // Gets the waiting words stored now, so that there is an `unsavedStatement` for the save to
  // remove.
  await act(async () => runQuickExitClear());
  await waitFor(async () => expect(await draftStorage.getDraft('d1')).toHaveProperty('unsavedStatement'));
  // Bound before the spy is set, so that the replacement can still call the real method.
  const update = draftStorage.updateExistingDraft.bind(draftStorage);
  // Lets the real update finish and breaks the database right after it. A second write that drops
  // `unsavedStatement` would fail, so the test passes only if the save removes it in the same
  // update.
  const saving = jest.spyOn(draftStorage, 'updateExistingDraft').mockImplementation(async (...change) => {
    const result = await update(...change);
    phone.fail('database.run', new Error('full'));
    return result;
  });
  await press('Save Changes');
  await screen.findByText('Statement saved');
  saving.mockRestore();
  restart();
  expect(await draftStorage.getDraft('d1')).not.toHaveProperty('unsavedStatement');
});

// The stored draft says nothing, so `Save Statement` can be pressed only because the screen also
// takes in the edits that the database refused. Saving them must fail openly while the phone is
// full, and after the repair the newer text has to win over the waiting notes.
test('notes that a full phone had not taken before are not called saved, and do not come back over a saved statement', async () => {
  await draftStorage.saveDraft({ id: 'd1' });
  phone.fail('database.run', new Error('full'));
  await keepEdits('d1', { textEvidence: 'Notes.' }).catch(() => {});
  await renderReport('StatementReview', { draftId: 'd1' });
  await press('Save Statement');
  await press('Save');
  await screen.findByText('Save failed');
  await press('Edit Statement');
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), 'Notes. And more.');
  phone.heal();
  await press('Save Changes');
  await screen.findByText('Statement saved');
  await screen.unmount();
  await waitFor(() => expect(hasUnsavedEdits('d1')).toBe(false));
  expect(await stored()).toBe('Notes. And more.');
});

// The first save records the compiled place as a part that is not the person's. The later saves
// start from a text that is already a saved statement, from which no parts can be computed, so the
// recorded ones must survive each of them, also after the page was opened anew.
test('a saved statement is sent without what the app put there, and with all that was added since', async () => {
  const location = { description: 'Kencom' };
  await open({ incidentDescription: 'It was Mary.', location });
  const change = async (edit: (text: string) => string) => {
    await press('Edit Statement');
    const field = await screen.findByLabelText('Statement content');
    await fireEvent.changeText(field, edit(field.props.value));
    await press('Save Changes');
    // The edit button is back only when the editor has closed, so the next change starts from the
    // saved text.
    await screen.findByText('Edit Statement');
  };
  await change((text) => `${text}\n\nShe ran.`);
  await change((text) => text.replace('Mary', "Mary's brother"));
  const parts = [{ text: 'When and where: Location: Kencom', location }];
  const draft = await draftStorage.getDraft('d1');
  expect(draft?.compiledParts).toEqual(parts);
  expect(draft && ownWordsOf(draft)).toBe("Incident description: It was Mary's brother.\n\nShe ran.");
  await screen.unmount();
  await renderReport('StatementReview', { draftId: 'd1' });
  await change((text) => `${text} So did I.`);
  expect((await draftStorage.getDraft('d1'))?.compiledParts).toEqual(parts);
});

// The editor's text was compiled with Kencom, but by the time it is saved the draft says Odeon.
// The old place must still not be taken for the person's own words.
test('words that waited unsaved while the report changed bring no old place with them', async () => {
  await open({ incidentDescription: 'It was Mary.', location: { description: 'Kencom' } });
  await press('Edit Statement');
  const field = await screen.findByLabelText('Statement content');
  await fireEvent.changeText(field, `${field.props.value}\n\nShe ran.`);
  await screen.unmount();
  await waitFor(async () => expect(await draftStorage.getDraft('d1')).toHaveProperty('unsavedStatement'));
  await draftStorage.saveDraft({ id: 'd1', location: { description: 'Odeon' } });
  await renderReport('StatementReview', { draftId: 'd1' });
  await press('Save Changes');
  await screen.findByText('Edit Statement');
  const draft = await draftStorage.getDraft('d1');
  expect(draft && ownWordsOf(draft)).toBe('She ran.');
});

// An open edit blocks the export until it is saved. The draft also has a description and a
// pathway, and the exact `div` shows that neither is added to the edited text, whose outer spaces
// are gone.
test('an edited statement is what the file says, word by word', async () => {
  await open({ incidentDescription: 'Jane was there.', selectedPathway: 'save-private' });
  await press('Edit Statement');
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), ' Only this. ');
  await press('PDF', 'radio');
  await press('Create PDF file');
  await screen.findByText('Save changes before export');
  await press('OK');
  await press('Save Changes');
  await waitFor(async () => expect(await stored()).toBe('Only this.'));
  await press('Create PDF file');
  await screen.findByText('PDF saved in the folder you chose. It is not sent anywhere.');
  expect(saved()).toContain('<div class="statement">Only this.</div>');
});

test('whoever leaves while the file is made leaves no file', async () => {
  const container = await open();
  phone.delay('sharing.toPdf', 200);
  await press('PDF', 'radio');
  await press('Create PDF file');
  await act(() => container.goBack());
  // The copy still takes place after the person has left. Without waiting for it, the check below
  // would pass before there was any file to remove.
  await waitFor(() => expect(phone.calls('files.copy')).toHaveLength(1));
  await act(async () => new Promise((resolve) => setTimeout(resolve, 50)));
  expect([...phone.files.keys()]).toEqual([]);
});

// Leaves through the navigator itself and not through a button of the page, so the question has to
// come from there too.
test('words that are not saved are asked about before they go', async () => {
  const container = await open();
  await press('Edit Statement');
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), 'New words');
  await act(() => container.goBack());
  await screen.findByText('Leave without saving?');
  await press('Stay');
  expect(screen.getByDisplayValue('New words')).toBeTruthy();
  expect(await stored()).toBeUndefined();
});

test('whoever types on while it is being saved loses nothing', async () => {
  await open();
  await press('Edit Statement');
  const field = await screen.findByLabelText('Statement content');
  await fireEvent.changeText(field, 'One.');
  // Slows the write down so that the next typing falls between the press and the end of the save.
  // What was there at the press is stored, and the editor stays open with the longer text.
  phone.delay('database.run', 100);
  await press('Save Changes');
  await fireEvent.changeText(field, 'One. Two');
  await screen.findByText('Statement saved');
  expect(await stored()).toBe('One.');
  expect(screen.getByDisplayValue('One. Two')).toBeTruthy();
});

// The stored draft does not have the words, so after the page is opened again they can only come
// from what the running app still holds. That is why there is no `restart` in this test.
test('what a full phone did not take is still there after the app was hidden', async () => {
  await open();
  await press('Edit Statement');
  phone.fail('database.run', new Error('full'));
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), 'Half a sent');
  await act(async () => runQuickExitClear());
  await screen.unmount();
  expect(await draftStorage.getDraft('d1')).not.toHaveProperty('unsavedStatement');
  await renderReport('StatementReview', { draftId: 'd1' });
  expect(await screen.findByDisplayValue('Half a sent')).toBeTruthy();
});

// The page stays mounted beneath `Cases`, so it has to notice the new text without being opened
// again. The pattern checks just the beginning, as compiled sections may follow.
test('words that were saved meanwhile, on the same page above a case, stand here too', async () => {
  const container = await open();
  await screen.findByText(WORDS);
  await act(() => container.navigate('Cases'));
  await draftStorage.updateExistingDraft('d1', () => ({ textEvidence: 'Newer.' }));
  await act(() => container.goBack());
  await screen.findByText(/^Newer\./);
});

test('half a sentence that was finished and saved there does not come back over it', async () => {
  const container = await open();
  await press('Edit Statement');
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), 'Half');
  await act(() => container.navigate('Cases'));
  await act(async () => runQuickExitClear());
  // Saves the finished sentence and drops the waiting half in one update, as a save from the other
  // page would.
  await draftStorage.updateExistingDraft('d1', () => ({ textEvidence: 'Half and more.', unsavedStatement: undefined }));
  // The page is covered by `Cases` at this point, and hidden elements are not found by default.
  await screen.findByText(/^Half and more\./, { includeHiddenElements: true });
  await act(() => container.goBack());
  await screen.findByText(/^Half and more\./);
  expect(await draftStorage.getDraft('d1')).not.toHaveProperty('unsavedStatement');
});

// Patterns alone do not make a statement, although they would be listed in one.
test('a report that says nothing has no statement', async () => {
  await open({ patterns: ['other'] });
  await screen.findByText('There is no statement to show yet.');
});

test('a report that can’t be read now is not one that says nothing, and opens by itself', async () => {
  const reading = jest.spyOn(draftStorage, 'getDraft').mockRejectedValue(new Error('busy'));
  await open();
  await screen.findByText('This report did not open');
  expect(screen.queryByText('There is no statement to show yet.')).toBeNull();
  // From here reading works again, and nothing is pressed: the page has to try again on its own.
  reading.mockRestore();
  await screen.findByText(WORDS);
});

test('what somebody was writing is there when they come back, until they save it or let it go', async () => {
  await open();
  await press('Edit Statement');
  await fireEvent.changeText(await screen.findByLabelText('Statement content'), 'Half a sent');
  await waitFor(async () => expect((await draftStorage.getDraft('d1'))?.unsavedStatement).toBe('Half a sent'), {
    timeout: 3000,
  });
  await screen.unmount();
  // The draft outlives the restart, so the words can return from its `unsavedStatement`. They are
  // still not the statement, and `Leave` has to remove them from the draft.
  restart();
  const container = await renderReport('StatementReview', { draftId: 'd1' });
  expect(await screen.findByDisplayValue('Half a sent')).toBeTruthy();
  expect(await stored()).toBeUndefined();
  await act(() => container.goBack());
  await press('Leave');
  await waitFor(async () => expect(await draftStorage.getDraft('d1')).not.toHaveProperty('unsavedStatement'));
});
