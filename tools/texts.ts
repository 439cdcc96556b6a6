import { globSync, readFileSync } from 'node:fs';

/** Names each text that the code asks for and the English dictionary lacks, and each that nobody asks for. */
type Dictionary = Record<string, Record<string, string>>;
const english = Object.entries(
  JSON.parse(readFileSync('src/i18n/en.json', 'utf8')) as Dictionary,
).flatMap(([section, texts]) => Object.keys(texts).map((name) => `${section}.${name}`));
const code = globSync('src/app/**/*.ts', { exclude: ['**/*.spec.ts'] }).map((file) => ({
  file,
  text: readFileSync(file, 'utf8'),
}));

/** Whatever is written like a key is one, in a table too. */
const key = /(['"`])((?:common|[A-Z]\w*)\.\w+)\1/g;
/** Only keys are said, but for words that come from outside. */
const said = /\bsay\.(?:text|toast|longToast|topToast|alert)\(\s*(['"])(.*?)\1/g;
/** A key whose ending stands elsewhere, as a word or as the name of a field. */
const built = /`((?:common|[A-Z]\w*)\.\w*)\$\{[^`]*?\}(\w*)`/g;
const words = new Set(code.flatMap(({ text }) => text.match(/(?<=['"])\w+(?=['"])|\w+(?=\??:)/g)));

const used = new Set<string>();
const faults = new Set<string>();
for (const { file, text } of code) {
  for (const [, , asked = ''] of [...text.matchAll(key), ...text.matchAll(said)]) {
    used.add(asked);
    if (!english.includes(asked)) faults.add(`${file}: ${asked} is missing`);
  }
  for (const [whole, start = '', end = ''] of text.matchAll(built)) {
    const meant = english.filter(
      (known) =>
        known.startsWith(start) &&
        known.endsWith(end) &&
        words.has(known.slice(start.length, known.length - end.length)),
    );
    meant.forEach((known) => used.add(known));
    if (!meant.length) faults.add(`${file}: there is no text like ${whole}`);
  }
}
for (const known of english)
  if (!used.has(known)) faults.add(`src/i18n/en.json: ${known} is unused`);
for (const fault of faults) console.error(fault);
process.exitCode = faults.size ? 1 : 0;
