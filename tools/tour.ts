/*
 * Walks several simulated phones in parallel through the screens of a freshly built application.
 * The phones share one browser, the translations and the list `remaining`, from which they take
 * names until it is empty. Their findings meet in `report`, which is written to `faults.txt`
 * beside the pictures after the last phone has stopped. Arguments are checked before the build, so
 * a mistyped screen fails quickly.
 */
import { globSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { chromium } from '@playwright/test';
import { brands, parseBrand } from './brands.ts';
import { buildApp } from './build-app.ts';
import { findChromium } from './find-chromium.ts';
import { TourPhone } from './tour/tour-phone.ts';
import { screens } from './tour/screens.ts';
import { ScreenTexts } from './tour/screen-texts.ts';

/** Takes a picture of every screen in one language, size and text size, and lists layout faults. */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    brand: { type: 'string', default: 'Debrom' },
    language: { type: 'string', default: 'en' },
    size: { type: 'string', default: '390x844' },
    text: { type: 'string', default: '100' },
    phones: { type: 'string', default: '3' },
  },
});
const languages = globSync('*.json', { cwd: 'src/i18n' }).map((file) => file.slice(0, -5));
const { language, size, text } = values;
/**
 * '360x740' gives 360 and 740. A missing part becomes 0 and a word NaN; both are falsy and lead to
 * the usage text below.
 */
const [width = 0, height = 0] = size.split('x').map(Number);
const unknown = positionals.find((name) => !(name in screens));
if (!languages.includes(language) || !width || !height || unknown) {
  console.error(
    `npm run tour -- [--brand own] [--language te] [--size 360x740] [--text 130] [SCREEN ...]\n` +
      `Languages: ${languages.join(', ')}\nScreens: ${Object.keys(screens).join(', ')}`,
  );
  process.exit(1);
}

const brand = parseBrand(values.brand);
await buildApp(brand);
const app = brands[brand].folder;
const folder = `dist/tour/${language}-${size}-${text}`;
// Only a full tour empties the folder. A tour of named screens replaces their pictures and keeps
// the others.
if (!positionals.length) rmSync(folder, { recursive: true, force: true });
mkdirSync(folder, { recursive: true });

const executablePath = findChromium();
const browser = await chromium.launch(executablePath ? { executablePath } : {});
const translations = new ScreenTexts(language);
const report = new Map<string, string[]>();
const remaining = positionals.length ? positionals : Object.keys(screens);
/**
 * A copy, because the phones empty `remaining`; the report later follows this order, not the order
 * in which screens were finished.
 */
const names = [...remaining];

async function inspectScreen(phone: TourPhone, name: string): Promise<string[]> {
  const page = await phone.open(name);
  const faults = new Set<string>();
  const inspect = async (file: string, isAtEnd: boolean) => {
    await page.screenshot({ path: `${folder}/${file}.png` });
    const found = await phone.findFaults(page, isAtEnd);
    for (const fault of found) faults.add(fault);
  };
  // A long screen is inspected twice, at its top and at its end. A short one is at its end
  // already, so one inspection covers everything.
  const isLong = await phone.isLong(page);
  await inspect(name, !isLong);
  if (isLong) {
    await phone.scrollToEnd(page);
    await inspect(`${name}-end`, true);
  }
  await page.close();
  return [...faults];
}

/** Each phone takes the next screen from the common list. */
async function inspectRemaining() {
  const phone = await TourPhone.start(
    browser,
    { width, height, textScale: Number(text) / 100, language },
    translations,
    app,
  );
  // `shift` runs without a pause between reading and removing, so two phones can't take the same
  // entry.
  for (let name = remaining.shift(); name; name = remaining.shift()) {
    // A screen that fails becomes a fault in the report, and the phone goes on with the next one.
    const faults = await inspectScreen(phone, name).catch((error: Error) => [
      `not reached: ${error.message}`,
    ]);
    report.set(name, faults);
    if (faults.length) console.log(`${name}\n${faults.map((fault) => `  ${fault}\n`).join('')}`);
  }
  await phone.stop();
}
await Promise.all(Array.from({ length: Number(values.phones) }, inspectRemaining));
await browser.close();

const lines = names.flatMap((name) => (report.get(name) ?? []).map((fault) => `${name}: ${fault}`));
writeFileSync(`${folder}/faults.txt`, lines.join('\n'));
console.log(`${names.length} screens, ${lines.length} faults. Pictures and faults.txt: ${folder}`);
