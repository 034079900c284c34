/*
 * Checks that the colours of every tone stay readable in each listed style and mode. Each case
 * fetches a colour set, asks getTonePalette for every tone and collects the pairs whose contrast
 * is below 4.5, so a failure names all of them at once.
 */
import { type SemanticState, semanticStates } from './tokens';
import { getTonePalette, type SemanticTone } from './tonePalette';
import { getVisualStyleColors } from './visualStyles';

const states = Object.keys(semanticStates) as SemanticState[];
const looks = [
  ['warm', 'light'],
  ['warm', 'dark'],
  ['warm', 'highContrast'],
  ['classic', 'light'],
  ['classic', 'dark'],
  ['classic', 'highContrast'],
] as const;

test.each(looks)('in %s %s every tone can be read', (style, mode) => {
  const colors = getVisualStyleColors(style, mode);
  const unreadable = (['primary', 'neutral', ...states] as SemanticTone[]).flatMap((tone) => {
    const { color, foreground, muted } = getTonePalette(colors, tone);
    const pairs = { 'color on muted': [color, muted], 'color on background': [color, colors.background] };
    // The foreground of 'neutral' is the ordinary text colour, so this pair is left out for it.
    const filled = tone === 'neutral' ? {} : { 'foreground on color': [foreground, color] };
    const description = { 'description on muted': [colors.textSecondary, muted] };
    return Object.entries({ ...pairs, ...filled, ...description })
      .filter(([, [text = '', fill = '']]) => contrast(text, fill) < 4.5)
      .map(([pair]) => `${tone}: ${pair}`);
  });
  expect(unreadable).toEqual([]);
});

function contrast(a: string, b: string) {
  // Sorting puts the lighter colour on top, so the order of the arguments does not matter: black
  // and white give 1.05 / 0.05 = 21.
  const [dark = 0, light = 0] = [luminance(a), luminance(b)].sort((x, y) => x - y);
  return (light + 0.05) / (dark + 0.05);
}

function luminance(hex: string) {
  // Expects the form #RRGGBB, with the channels starting at 1, 3 and 5.
  const [red = 0, green = 0, blue = 0] = [1, 3, 5]
    .map((start) => Number.parseInt(hex.slice(start, start + 2), 16) / 255)
    .map((part) => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4));
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
