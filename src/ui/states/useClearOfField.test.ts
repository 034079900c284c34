/*
 * Checks where notices go when the focused field reports a fixed top and height in the window.
 */
import { renderHook } from '@testing-library/react-native';
import type { HostInstance } from 'react-native';
import { focusedField } from '../screens/keyboard';
import { useClearOfField } from './useClearOfField';

jest.mock('../screens/keyboard', () => ({ focusedField: jest.fn() }));

/**
 * One array for all renders: the hook's effect depends on it, so a new one each time would measure
 * again without end.
 */
const TOASTS = ['a notice'];
const USUAL = { top: 56, room: 160 };

// Third row: 130 - 8 - 56 leaves 66 above the field. Fourth: only 6 are left, so the notice goes
// below, at 120 + 8.
test.each([
  ['nobody writes', null, USUAL],
  ['the field lies further down', [300, 50], USUAL],
  ['there is room above the field', [130, 50], { top: 56, room: 66 }],
  ['the field stands at the top', [70, 50], { top: 128, room: 160 }],
  ['a long text fills the page', [70, 300], USUAL],
] as const)('notices while %s', async (_, field, place) => {
  const measureInWindow: HostInstance['measureInWindow'] = (tell) => field && tell(0, field[0], 300, field[1]);
  jest.mocked(focusedField).mockReturnValue(field && ({ measureInWindow } as HostInstance));
  const { result } = await renderHook(() => useClearOfField(TOASTS, { ...USUAL, lowest: 320 }));
  expect(result.current).toEqual(place);
});
