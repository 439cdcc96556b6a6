import { globSync, readFileSync } from 'node:fs';

/** Names each text that the code asks for and the English dictionary lacks, and each that nobody asks for. */
type Dictionary = Record<string, Record<string, string>>;
const english = JSON.parse(readFileSync('src/i18n/en.json', 'utf8')) as Dictionary;
const key = /['"`](common|[A-Z]\w+)\.(\w+)['"`]/g;
const isSection = (name: string) => name in english || /(Page|Component|Service|Modal)$/.test(name);

const unused = new Set(
  Object.entries(english).flatMap(([section, texts]) =>
    Object.keys(texts).map((name) => `${section}.${name}`),
  ),
);
// The constants name texts of the common section without it.
const constants = readFileSync('src/app/core/brand/app-constants.ts', 'utf8');
for (const [, name = ''] of constants.matchAll(/'(\w+)'/g)) unused.delete(`common.${name}`);

const faults = new Set<string>();
for (const file of globSync('src/app/**/*.ts', { exclude: ['**/*.spec.ts'] })) {
  for (const [, section = '', name = ''] of readFileSync(file, 'utf8').matchAll(key)) {
    unused.delete(`${section}.${name}`);
    if (isSection(section) && english[section]?.[name] === undefined)
      faults.add(`${file}: ${section}.${name} is missing`);
  }
}
for (const text of unused) faults.add(`src/i18n/en.json: ${text} is unused`);
for (const fault of faults) console.error(fault);
process.exitCode = faults.size ? 1 : 0;
