import { globSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';

/**
 * Names each text that the code asks for and the English dictionary lacks, each that nobody asks for,
 * and what the other dictionaries have made of it.
 */
function readDictionary(file: string): Map<string, string> {
  const sections = JSON.parse(readFileSync(file, 'utf8')) as Record<string, Record<string, string>>;
  return new Map(
    Object.entries(sections).flatMap(([section, texts]) =>
      Object.entries(texts).map(([name, text]) => [`${section}.${name}`, text] as const),
    ),
  );
}
const englishTexts = readDictionary('src/i18n/en.json');
const englishKeys = [...englishTexts.keys()];
const code = globSync('src/app/**/*.ts', { exclude: ['**/*.spec.ts'] }).map((file) => ({
  file,
  text: readFileSync(file, 'utf8'),
}));

/** Whatever is written like a key is one, in a table too. */
const key = /(['"`])((?:common|[A-Z]\w*)\.\w+)\1/g;
/** Only keys are said, but for words that come from outside. */
const shownKey = /\bsay\.(?:translate|toast|longToast|topToast|alert)\(\s*(['"])(.*?)\1/g;
/** A key whose ending stands elsewhere, as a word, a number or the name of a field. */
const builtKey = /`((?:common|[A-Z]\w*)\.\w*)\$\{[^`]*?\}(\w*)`/g;
const word = /(?<=['"])\w+(?=['"])|\w+(?=\??:)|\b\d+\b/g;
const words = new Set(code.flatMap(({ text }) => text.match(word)));

const used = new Set<string>();
const faults = new Set<string>();
for (const { file, text } of code) {
  for (const [, , usedKey = ''] of [...text.matchAll(key), ...text.matchAll(shownKey)]) {
    used.add(usedKey);
    if (!englishTexts.has(usedKey)) faults.add(`${file}: ${usedKey} is missing`);
  }
  for (const [whole, start = '', end = ''] of text.matchAll(builtKey)) {
    const matchingKeys = englishKeys.filter(
      (known) =>
        known.startsWith(start) &&
        known.endsWith(end) &&
        words.has(known.slice(start.length, known.length - end.length)),
    );
    matchingKeys.forEach((known) => used.add(known));
    if (!matchingKeys.length) faults.add(`${file}: there is no text like ${whole}`);
  }
}
for (const known of englishKeys)
  if (!used.has(known)) faults.add(`src/i18n/en.json: ${known} is unused`);

/** What a translation keeps: the open places and the marks around words. */
const listMarkup = (text: string) =>
  text
    .match(/\{\{\s*\w+\s*\}\}|<\/?\w+>/g)
    ?.sort()
    .join(' ') ?? '';
/** The file's language has another script: there English texts stand out. */
const hasOtherScript = (file: string) =>
  new Intl.Locale(basename(file, '.json')).maximize().script !== 'Latn';
/** Names and signs that people write in Latin letters in every language. */
const latinWords =
  'AC AV Alexa Amazon Assistant Debrom FAQ FAQs Fi GHz GSM Google HD HTTP ID IP IR LED MAC MCB MQTT NFC OFF OK ON OTP PIN PIR QR RGB RSSI RTSP SD SMS SSID Siri TV URL USB WiFi Wi kWh st nd rd th'.split(
    ' ',
  );
const isEnglish = (text: string) =>
  !/(?!\p{Script=Latin})\p{L}/u.test(text) &&
  !!text
    .replace(/\{\{.*?\}\}|<.*?>/g, ' ')
    .match(/\p{L}{2,}/gu)
    ?.some((one) => !latinWords.includes(one));

for (const file of globSync('src/i18n/*.json', { exclude: ['**/en.json'] })) {
  const translated = readDictionary(file);
  const missingKeys = englishKeys.filter((known) => !translated.has(known));
  if (missingKeys.length) faults.add(`${file} lacks ${missingKeys.join(', ')}`);
  for (const [known, text] of translated) {
    const englishText = englishTexts.get(known);
    if (englishText === undefined) faults.add(`${file}: ${known} is left over`);
    else if (listMarkup(text) !== listMarkup(englishText))
      faults.add(
        `${file}: ${known} has [${listMarkup(text)}] in place of [${listMarkup(englishText)}]`,
      );
    else if (hasOtherScript(file) && isEnglish(text))
      faults.add(`${file}: ${known} still stands in English: ${text}`);
  }
}
for (const fault of faults) console.error(fault.replace(/\s+/g, ' '));
process.exitCode = faults.size ? 1 : 0;
