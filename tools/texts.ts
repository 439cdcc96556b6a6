import { globSync, readFileSync } from 'node:fs';

/** Names each dictionary key that the code asks for and the English dictionary lacks. */
type Dictionary = Record<string, Record<string, string>>;
const english = JSON.parse(readFileSync('src/i18n/en.json', 'utf8')) as Dictionary;
const key = /['"`](common|[A-Z]\w+)\.(\w+)['"`]/g;
const isSection = (name: string) => name in english || /(Page|Component|Service|Modal)$/.test(name);

const missing = new Set<string>();
for (const file of globSync('src/app/**/*.ts', { exclude: ['**/*.spec.ts'] })) {
  for (const [, section = '', name = ''] of readFileSync(file, 'utf8').matchAll(key)) {
    if (isSection(section) && english[section]?.[name] === undefined)
      missing.add(`${file}: ${section}.${name}`);
  }
}
for (const line of missing) console.error(line);
process.exitCode = missing.size ? 1 : 0;
