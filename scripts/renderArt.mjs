// renderArt.mjs: draws the app's pictures from assets/art at the sizes that are needed. Run it after changing one:
//
//   node scripts/renderArt.mjs
//
// Colours that differ between pictures are variables in the drawings. Needs a Chromium: CHROMIUM, or one in the path.
import { execFileSync } from 'node:child_process';
import { readFile, writeFile } from 'node:fs/promises';
import { chromium } from 'playwright-core';

const WORDMARK = { width: 1200, height: 263 };
const LIGHT = { ink: '#2D211B', moon: '#B34E30', light: '#FFCF9E' };
const DARK = { ink: '#FFF3E6', moon: '#F2BA91', light: '#7A4A33' };
const NIGHT = {
  'sky-high': '#241B1E',
  'sky-low': '#59423B',
  star: '#FFE9CC',
  glow: '#F6D6AC',
  shine: '.34',
  sun: '#FFF0D6',
  // Cuts the sun to a moon, and lifts it clear of the hills.
  bite: '#000',
  rise: '-86px',
  'hill-far': '#46342F',
  'hill-mid': '#372A27',
  town: '#574139',
  field: '#2A2E26',
  verge: '#21281F',
  leaf: '#1C241D',
  'leaf-far': '#252B23',
  bark: '#17100D',
  road: '#1B1513',
  kerb: '#65534A',
  post: '#120D0B',
  pane: '#FFD9A0',
  roof: '#A04A30',
  'wrap-one': '#B04E38',
  'wrap-two': '#2F6354',
  'wrap-trim': '#D9A95C',
  bus: '#E0D4C6',
  window: '#FFD58C',
  lamps: '1',
};
// The same boxes as in src/ui/wordmarkKeyframes.ts.
const LETTERS = [
  [0, 113, 167, 108],
  [167, 102, 160, 108],
  [327, 114, 99, 107],
  [426, 102, 160, 108],
  [596, 113, 186, 108],
  [784, 103, 72, 107],
  [862, 106, 168, 108],
  [1036, 102, 161, 108],
];

/** `only` is the part to draw, `box` the piece of the drawing to cut out: left, top, width, height. */
const pictures = [
  { to: 'logo.png', from: 'wordmark', colors: LIGHT, ...WORDMARK },
  { to: 'logo-inverted.png', from: 'wordmark', colors: DARK, ...WORDMARK },
  ...Object.entries({ light: LIGHT, dark: DARK }).flatMap(([name, colors]) => [
    { to: `brand-wordmark/${name}-letters.png`, from: 'wordmark', only: 'letters', colors, ...WORDMARK },
    ...LETTERS.map((box, letter) => ({
      to: `brand-wordmark/${name}-highlight-${letter}.png`,
      from: 'wordmark',
      only: 'highlights',
      colors,
      box,
      width: box[2],
      height: box[3],
    })),
  ]),
  { to: 'landing-day.webp', from: 'landing', width: 1100, height: 600 },
  { to: 'landing-night.webp', from: 'landing', colors: NIGHT, width: 1100, height: 600 },
  // Launchers cut the icon themselves; where it stands alone it is what they would leave of it.
  { to: 'icon.png', from: 'icon', box: [18, 18, 72, 72], width: 1024, height: 1024 },
  { to: 'favicon.png', from: 'icon', box: [18, 18, 72, 72], width: 48, height: 48 },
  { to: 'icon-background.png', from: 'icon', only: 'background', width: 1024, height: 1024 },
  { to: 'icon-foreground.png', from: 'icon', only: 'moon', width: 1024, height: 1024 },
  {
    to: 'icon-monochrome.png',
    from: 'icon',
    only: 'moon',
    colors: { moon: '#FFFFFF' },
    width: 1024,
    height: 1024,
  },
  { to: 'splash.png', from: 'icon', only: 'moon', colors: { moon: LIGHT.moon }, width: 864, height: 864 },
  { to: 'splash-dark.png', from: 'icon', only: 'moon', colors: { moon: DARK.moon }, width: 864, height: 864 },
];

const assets = new URL('../assets/', import.meta.url);
const executablePath =
  process.env.CHROMIUM ??
  execFileSync('sh', ['-c', 'command -v chromium || command -v google-chrome']).toString().trim();
const browser = await chromium.launch({ executablePath });
const page = await browser.newPage();
const devtools = await page.context().newCDPSession(page);

for (const { to, from, only, colors = {}, box, width, height } of pictures) {
  const drawing = await readFile(new URL(`art/${from}.svg`, assets), 'utf8');
  await page.setViewportSize({ width, height });
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${drawing}`);
  await page.evaluate(
    (picture) => {
      const svg = document.querySelector('svg');
      svg.setAttribute('width', picture.width);
      svg.setAttribute('height', picture.height);
      if (picture.box) svg.setAttribute('viewBox', picture.box.join(' '));
      for (const [name, color] of Object.entries(picture.colors)) svg.style.setProperty(`--${name}`, color);
      for (const part of picture.only ? svg.children : []) if (part.id !== picture.only) part.remove();
    },
    { only, colors, box, width, height },
  );
  const path = new URL(to, assets).pathname;
  if (to.endsWith('.webp')) {
    const { data } = await devtools.send('Page.captureScreenshot', { format: 'webp', quality: 88 });
    await writeFile(path, data, 'base64');
  } else await page.screenshot({ path, omitBackground: true });
  console.log(`assets/${to}`);
}
await browser.close();
