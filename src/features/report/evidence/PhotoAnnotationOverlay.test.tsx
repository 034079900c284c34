/*
 * Drives the annotation editor as a person would, through its buttons, tools and taps, and checks
 * what reaches `onSave` and how often `onClose` is called. The cases cover placing and removing
 * marks, a save that doesn't succeed, an answer that comes after closing, and the view without
 * editing. All of them build the editor with `editor` and share one `onClose` mock.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import type { EvidenceAnnotation } from '~/features/drafts/record/draftRecord';
import { PhotoAnnotationOverlay, type PhotoAnnotationOverlayProps } from './PhotoAnnotationOverlay';

const mark: EvidenceAnnotation = { id: 'old', type: 'note', label: 'Note', x: 10, y: 90 };
const onClose = jest.fn();
// The mock is shared, so calls left over from one test would spoil the counts in the next.
beforeEach(() => onClose.mockReset());

function editor(change: Partial<PhotoAnnotationOverlayProps> = {}) {
  return <PhotoAnnotationOverlay visible imageUri="file:///bus.jpg" onClose={onClose} {...change} />;
}
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Sends the release event straight to the marking area, with the touch position measured from that
 * area's own corner.
 */
const tap = (locationX: number, locationY: number) =>
  fireEvent(screen.getByTestId('annotation-area'), 'responderRelease', { nativeEvent: { locationX, locationY } });

test('marks lie where they were tapped or asked for, and each has its own id', async () => {
  const onSave = jest.fn<unknown, [EvidenceAnnotation[]]>();
  await render(editor({ onSave, annotations: [mark] }));
  const photo = await screen.findByRole('image', { name: 'Photo preview with 1 annotations' });
  // Nobody can mark a photo whose shape isn't known yet: the mark would land on another place.
  expect(screen.queryByTestId('annotation-area')).toBeNull();
  // The load event tells the editor the photo's shape; the marking area can be tapped from here
  // on.
  await fireEvent(photo, 'load', { nativeEvent: { source: { width: 900, height: 1600 } } });
  // No tool has been chosen yet, so this mark gets the default one, blur. The corner also proves
  // that a coordinate of 0 is kept.
  await tap(0, 0);
  await fireEvent.press(screen.getByRole('radio', { name: 'Note annotation tool' }));
  for (const place of ['top', 'center', 'bottom']) await press(`Add at ${place}`);
  // On the picture, and in the list below it.
  const [onPicture] = screen.getAllByRole('button', { name: 'Remove Note, bottom left' });
  if (onPicture) await fireEvent.press(onPicture);
  // One old mark, one tap and three presets make five; removing the old one leaves four.
  await press('Save (4)');
  await waitFor(() => expect(onClose).toHaveBeenCalledTimes(1));

  const saved = onSave.mock.calls[0]?.[0] ?? [];
  expect(saved.map(({ type, x, y }) => [type, x, y])).toEqual([
    ['blur', 0, 0],
    ['note', 50, 20],
    ['note', 50, 50],
    ['note', 50, 80],
  ]);
  expect(new Set(saved.map(({ id }) => id)).size).toBe(4);
});

// A plain `false` and a rejected promise must end the same way: message shown, mark kept, button
// ready for another try.
test.each([
  ['answers false', () => false],
  ['fails', () => Promise.reject(new Error('disk full'))],
])('stays open with its marks when saving %s', async (_, onSave) => {
  await render(editor({ onSave }));
  await press('Add at top');
  await press('Save (1)');
  await screen.findByText('Annotations could not be saved. Try again before closing.');
  expect(onClose).not.toHaveBeenCalled();
  expect(screen.getByRole('button', { name: 'Save (1)' })).toBeEnabled();
});

test('each opening begins with the marks of its photo and the tool used last; a late answer closes nothing', async () => {
  // Replaced by the promise's own `resolve` when saving starts, so that the test decides when the
  // answer comes.
  let answer = (_: boolean) => {};
  const onSave = () =>
    new Promise<boolean>((resolve) => {
      answer = resolve;
    });
  const { rerender } = await render(editor({ onSave }));
  await fireEvent.press(screen.getByRole('radio', { name: 'Highlight annotation tool' }));
  await press('Add at top');
  await press('Save (1)');
  expect(screen.getByRole('button', { name: 'Add at top' })).toBeDisabled();
  await press('Cancel');
  expect(onClose).toHaveBeenCalledTimes(1);

  // Hiding unmounts the first editor while its save is still waiting; the next render opens
  // another photo.
  await rerender(editor({ visible: false }));
  await rerender(editor({ imageUri: 'file:///stage.jpg', annotations: [mark] }));
  // This answers the first editor's save. The one call to `onClose` is still that of Cancel, and
  // the new editor is neither closed nor busy.
  await act(() => answer(true));
  expect(screen.getByRole('button', { name: 'Save (1)' })).toBeEnabled();
  expect(screen.getByRole('radio', { name: 'Highlight annotation tool' })).toBeChecked();
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('to look at only, it offers nothing to change', async () => {
  await render(editor({ readonly: true, annotations: [mark] }));
  await waitFor(() => expect(screen.getByText('View Annotations')).toBeOnTheScreen());
  expect(screen.getByRole('image', { name: 'Note, bottom left' })).toBeOnTheScreen();
  expect(screen.queryByRole('button', { name: /Save|Remove|Add/ })).toBeNull();
});
