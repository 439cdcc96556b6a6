import { globSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';
import {
  englishFile,
  listMissingTranslations,
  listTranslations,
  readDictionary,
} from './dictionaries.ts';

/**
 * Finds texts that the code uses but the English dictionary lacks, unused texts, and faulty
 * translations. Missing translations are only listed: the application shows English instead.
 */
const englishTexts = readDictionary(englishFile);
const englishKeys = [...englishTexts.keys()];
const code = globSync('src/app/**/*.ts', { exclude: ['**/*.spec.ts'] }).map((file) => ({
  file,
  text: readFileSync(file, 'utf8'),
}));

/** Any string that looks like a dictionary key. */
const key = /(['"`])((?:common|[A-Z]\w*)\.\w+)\1/g;
/** The literal argument of `Say`'s methods, which must be a key. */
const shownKey = /\bsay\.(?:translate|toast|longToast|topToast|alert)\(\s*(['"])(.*?)\1/g;
/** A key completed by a value; the possible values are `words`. */
const builtKey = /`((?:common|[A-Z]\w*)\.\w*)\$\{[^`]*?\}(\w*)`/g;
/** Strings, property names and numbers in the code. */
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
if (!code.some(({ text }) => text.match(shownKey)))
  faults.add('No calls of Say were found: update the pattern in tools/check-dictionaries.ts');
for (const known of englishKeys)
  if (!used.has(known)) faults.add(`${englishFile}: ${known} is unused`);

/** Placeholders and markup, which a translation must keep. */
const listMarkup = (text: string) =>
  text
    .match(/\{\{\s*\w+\s*\}\}|<\/?\w+>/g)
    ?.sort()
    .join(' ') ?? '';
/** In languages with another script, English texts can be recognised. */
const hasOtherScript = (file: string) =>
  new Intl.Locale(basename(file, '.json')).maximize().script !== 'Latn';
/** Names and abbreviations written in Latin letters in every language. */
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

for (const file of listTranslations()) {
  for (const [known, text] of readDictionary(file)) {
    const englishText = englishTexts.get(known);
    if (englishText === undefined) faults.add(`${file}: ${known} does not exist in English`);
    else if (listMarkup(text) !== listMarkup(englishText))
      faults.add(
        `${file}: ${known} has [${listMarkup(text)}] instead of [${listMarkup(englishText)}]`,
      );
    else if (hasOtherScript(file) && isEnglish(text))
      faults.add(`${file}: ${known} is still in English: ${text}`);
  }
}
for (const line of listMissingTranslations()) console.log(`not translated yet: ${line}`);
for (const fault of faults) console.error(fault.replace(/\s+/g, ' '));
process.exitCode = faults.size ? 1 : 0;
