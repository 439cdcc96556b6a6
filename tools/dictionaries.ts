import { globSync, readFileSync } from 'node:fs';

/** A dictionary's texts by their full keys, such as "LoginPage.title". */
export function readDictionary(file: string): Map<string, string> {
  const sections = JSON.parse(readFileSync(file, 'utf8')) as Record<string, Record<string, string>>;
  return new Map(
    Object.entries(sections).flatMap(([section, texts]) =>
      Object.entries(texts).map(([name, text]) => [`${section}.${name}`, text] as const),
    ),
  );
}

export const englishFile = 'src/i18n/en.json';
export const listTranslations = () => globSync('src/i18n/*.json', { exclude: [englishFile] });

/**
 * One line for each dictionary with missing translations. The application shows English instead, but
 * packages for phones must be complete.
 */
export function listMissingTranslations(): string[] {
  const keys = [...readDictionary(englishFile).keys()];
  return listTranslations().flatMap((file) => {
    const translations = readDictionary(file);
    const missing = keys.filter((key) => !translations.has(key));
    return missing.length ? [`${file} lacks ${missing.join(', ')}`] : [];
  });
}
