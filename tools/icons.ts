import { mkdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { chromium } from '@playwright/test';
import { findChromium } from './find-chromium.ts';

/**
 * Draws the app icons and splash screens of both brands from public/icon.svg. Run `npm run icons`
 * after a change there and commit the result.
 */
const logo = readFileSync('public/icon.svg', 'utf8');
const [, tile = '', windows = ''] = /<svg[^>]*>(<rect[^>]*>)(.*)<\/svg>/.exec(logo) ?? [];
if (!windows) throw new Error('public/icon.svg must consist of a rectangle and a drawing on it');
const fullLogo = tile + windows;
/** iOS rounds the corners itself. */
const squareLogo = tile.replace(/ rx="\d+"/, '') + windows;

/** The tile's side is 64; `margin` is the space around it in the same unit. */
type Picture = [file: string, size: number, margin: number, drawing: string];

const densities = { mdpi: 1, hdpi: 1.5, xhdpi: 2, xxhdpi: 3, xxxhdpi: 4 };
const android = Object.entries(densities).flatMap(([density, scale]): Picture[] => [
  [`mipmap-${density}/ic_launcher.png`, 48 * scale, 0, fullLogo],
  // Adaptive icons: Android crops the foreground; the background colour is in `values/`.
  [`mipmap-${density}/ic_launcher_foreground.png`, 108 * scale, 16, windows],
  [`drawable-${density}/splash.png`.replace('-mdpi', ''), 288 * scale, 32, fullLogo],
]);
const ios: Picture[] = [
  ['AppIcon.appiconset/AppIcon-512@2x.png', 1024, 0, squareLogo],
  ['Splash.imageset/splash-2732x2732.png', 2732, 190, fullLogo],
];

/** The maker's own brand has the same logo with both colours swapped. */
const swapColours = (svg: string) =>
  svg.replace(/#467746|#101010/g, (colour) => (colour === '#101010' ? '#467746' : '#101010'));
const keepColours = (svg: string) => svg;

const pictureSets = [
  { folder: 'android/app/src/main/res', pictures: android, colour: keepColours },
  { folder: 'android/app/src/WUBO/res', pictures: android, colour: swapColours },
  { folder: 'ios/App/App/Assets.xcassets', pictures: ios, colour: keepColours },
  { folder: 'ios/App/App/WUBO.xcassets', pictures: ios, colour: swapColours },
];

const executablePath = findChromium();
const browser = await chromium.launch(executablePath ? { executablePath } : {});
const page = await browser.newPage();
for (const { folder, pictures, colour } of pictureSets) {
  const isTransparent = pictures === android;
  const body = `<body style="margin: 0; background: ${isTransparent ? 'none' : '#101010'}">`;
  for (const [file, size, margin, drawing] of pictures) {
    const side = 64 + 2 * margin;
    const view = `viewBox="${-margin} ${-margin} ${side} ${side}" style="display: block"`;
    await page.setViewportSize({ width: size, height: size });
    await page.setContent(`${body}<svg ${view}>${colour(drawing)}</svg>`);
    const path = `${folder}/${file}`;
    mkdirSync(dirname(path), { recursive: true });
    await page.screenshot({ path, omitBackground: isTransparent });
  }
}
await browser.close();
