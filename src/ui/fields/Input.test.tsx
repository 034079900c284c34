/*
 * Checks that a placeholder too wide for one line is also shown as text above the field.
 */
import { render, screen } from '@testing-library/react-native';
import { Input } from './Input';

/**
 * By the widths in `hintFits` this takes about 594 points at usual text size, against 46.5 for
 * "Search".
 */
const LONG = 'Search by the name of a provider, by its services, by its county or by a language';

test('a hint too long for the field stands above it, also while somebody writes', async () => {
  const { rerender } = await render(<Input placeholder={LONG} value="" />);
  // The hint is hidden from screen readers, so the query has to include hidden elements.
  const isShown = () => screen.queryByText(LONG, { includeHiddenElements: true }) !== null;
  expect(isShown()).toBe(true);
  await rerender(<Input placeholder={LONG} value="Kilifi" />);
  expect(isShown()).toBe(true);
  await rerender(<Input placeholder="Search" value="" />);
  expect(screen.queryByText('Search', { includeHiddenElements: true })).toBeNull();
});
