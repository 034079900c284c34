/*
 * Drives sheets, a select and a toast as a person would, finding things by role, name or text and
 * checking what is shown and which callbacks ran. The sheet tests cover who decides whether it is
 * open, the select tests share one list of options, and the last test follows a toast from the
 * layer back to the page.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { Touchable } from '../actions/Touchable';
import { ToastProvider, useToast } from '../states/Toast';
import { AppText } from '../text/AppText';
import { ControlledSelect } from '../unused/Select';
import { DialogContent } from './Dialog';
import { Sheet, SheetContent, SheetTrigger } from './Sheet';

/** The back button asks the layer that holds the text. */
async function back(inside: string) {
  let layer = screen.getByText(inside);
  // Climbs to the nearest ancestor that handles `onRequestClose`, which is the layer's `Modal`.
  while (layer.parent && !layer.props.onRequestClose) layer = layer.parent;
  await fireEvent(layer, 'requestClose');
}
/**
 * Returns the promise, so callers have to await it. `getByRole` throws unless exactly one element
 * matches.
 */
const press = (role: string, name: string) => fireEvent.press(screen.getByRole(role, { name }));

test('a sheet that closes itself stays closed until its property changes', async () => {
  const change = jest.fn();
  const sheet = (open: boolean) => (
    <Sheet open={open} onOpenChange={change}>
      <SheetContent>
        <AppText>Inside</AppText>
      </SheetContent>
    </Sheet>
  );
  const { rerender } = await render(sheet(true));
  await back('Inside');
  expect(change.mock.calls).toEqual([[false]]);
  // The property is still true, so the provider sees no change and the sheet stays closed.
  await rerender(sheet(true));
  expect(screen.queryByText('Inside')).toBeNull();
  // Passing false first makes the next true a change, which opens the sheet again.
  await rerender(sheet(false));
  await rerender(sheet(true));
  expect(screen.getByText('Inside')).toBeOnTheScreen();
});

test('a trigger opens its sheet, and beside the panel there is a way to close it', async () => {
  await render(
    <Sheet>
      <SheetTrigger>
        <AppText>Open</AppText>
      </SheetTrigger>
      <SheetContent>
        <AppText>Inside</AppText>
      </SheetContent>
    </Sheet>,
  );
  await press('button', 'Open');
  expect(screen.getByText('Inside')).toBeOnTheScreen();
  // This button is the scrim, which gets its role and name from the layer's `closeLabel`.
  await press('button', 'Close sheet');
  expect(screen.queryByText('Inside')).toBeNull();
});

test('a part outside its panel says where it belongs', async () => {
  // React also logs errors thrown while rendering; this keeps the expected ones out of the output.
  const quiet = jest.spyOn(console, 'error').mockImplementation(() => {});
  await expect(render(<SheetTrigger />)).rejects.toThrow('SheetTrigger must be used within a Sheet component');
  await expect(render(<DialogContent />)).rejects.toThrow('DialogContent must be used within a Dialog component');
  quiet.mockRestore();
});

const options = [
  { value: 'ksm', label: 'Kisumu' },
  { value: 'nbo', label: 'Nairobi', description: 'The capital' },
  { value: 'mba', label: 'Mombasa', disabled: true },
];
/**
 * Checks the text that the closed field reports as its value, not the options in the list.
 */
const trigger = (text: string) =>
  expect(screen.getByRole('button', { name: 'County' })).toHaveAccessibilityValue({ text });

test('choosing one option closes the list and shows it', async () => {
  const change = jest.fn();
  await render(<ControlledSelect label="County" options={options} onValueChange={change} />);
  trigger('Select an option...');
  await press('button', 'County');
  // A disabled option neither reports a change nor closes the list, which the next press still
  // needs open.
  await press('radio', 'Mombasa');
  expect(change).not.toHaveBeenCalled();
  await press('radio', 'Nairobi. The capital');
  expect(change.mock.calls).toEqual([['nbo']]);
  expect(screen.queryByRole('radio')).toBeNull();
  trigger('Nairobi');
});

test('choosing several keeps the list open and the order of choosing', async () => {
  const change = jest.fn();
  await render(<ControlledSelect label="County" multiple searchable options={options} onValueChange={change} />);
  await press('button', 'County');
  await press('checkbox', 'Nairobi. The capital');
  await press('checkbox', 'Kisumu');
  // Nairobi was chosen first and so comes first, although Kisumu stands before it in `options`.
  expect(change).toHaveBeenLastCalledWith(['nbo', 'ksm']);
  trigger('2 items selected');
  // Capitals show that the search ignores case.
  await fireEvent.changeText(screen.getByPlaceholderText('Search options...'), 'NAI');
  expect(screen.getAllByRole('checkbox')).toHaveLength(1);
  // Pressing a chosen option again takes it out. With one left, the field shows its label instead
  // of a count.
  await press('checkbox', 'Nairobi. The capital');
  expect(change).toHaveBeenLastCalledWith(['ksm']);
  trigger('Kisumu');
});

/**
 * Sits inside the sheet, so that the notice is raised while the panel is open.
 */
function Telling() {
  const { show } = useToast();
  return (
    <Touchable accessibilityRole="button" accessibilityLabel="Tell" onPress={() => show({ title: 'Not saved' })}>
      <AppText>Inside</AppText>
    </Touchable>
  );
}

test('a short notice stands above the open panel, which would cover it, and nowhere else', async () => {
  const page = (open: boolean) => (
    <ToastProvider>
      <Sheet open={open}>
        <SheetContent>
          <Telling />
        </SheetContent>
      </Sheet>
    </ToastProvider>
  );
  const { rerender } = await render(page(true));
  await press('button', 'Tell');
  // Climbs like `back`, but reports whether a layer was found. `getByText` also fails if the
  // notice is gone or drawn twice.
  const isInPanel = () => {
    let layer = screen.getByText('Not saved');
    while (layer.parent && !layer.props.onRequestClose) layer = layer.parent;
    return layer.props.onRequestClose !== undefined;
  };
  expect(isInPanel()).toBe(true);
  await rerender(page(false));
  expect(isInPanel()).toBe(false);
});
