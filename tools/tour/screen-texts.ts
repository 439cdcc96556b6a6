import { readFileSync } from 'node:fs';

type Dictionary = Record<string, Record<string, string>>;
const readDictionary = (code: string) =>
  JSON.parse(readFileSync(`src/i18n/${code}.json`, 'utf8')) as Dictionary;

/** Texts that are the same in every language. */
const ownNames = ['Debrom Smart Living, Hyderabad, India', 'Android', 'Sony Liv, Zee5'];
const languageNames = new Intl.DisplayNames('en', { type: 'language' });

const escapeRegExp = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

/** The application's texts in one language, found by their English original. */
export class ScreenTexts {
  private readonly english = readDictionary('en');
  private readonly dictionary: Dictionary;
  private readonly name: string;
  readonly isEnglish: boolean;
  /** English texts that have a translation. */
  readonly translated: Set<string>;

  constructor(code: string) {
    this.isEnglish = code === 'en';
    this.dictionary = readDictionary(code);
    this.name = languageNames.of(code)!;
    this.translated = new Set(
      Object.entries(this.english).flatMap(([section, texts]) =>
        Object.entries(texts).flatMap(([key, text]) =>
          this.dictionary[section]?.[key] === text ? [] : text,
        ),
      ),
    );
  }

  /** A pattern for a text and its translations; "…" matches any beginning or end. */
  match(text: string): RegExp {
    const before = text.startsWith('…') ? '.*' : '\\s*';
    const after = text.endsWith('…');
    const wanted = text.replace(/^…|…$/g, '');
    const names = [wanted];
    for (const [section, texts] of Object.entries(this.english))
      for (const [key, english] of Object.entries(texts)) {
        const translated = this.dictionary[section]?.[key];
        if (!translated || translated === english) continue;
        const values = this.readPlaceholders(english, wanted);
        if (values)
          names.push(
            translated.replace(/\{\{\s*(\w+)\s*\}\}/g, (_, name: string) => values[name] ?? ''),
          );
      }
    // Includes the Arabic comma.
    const alternatives = [...new Set(names)]
      .map((name) => escapeRegExp(name.trim()).replaceAll(',', '[,،]'))
      .join('|');
    return new RegExp(`^${before}(${alternatives})${after ? '' : '\\s*([,،].*)?$'}`, 's');
  }

  /** The placeholders' values if `whole` is this text; otherwise undefined. */
  private readPlaceholders(english: string, whole: string): Record<string, string> | undefined {
    if (!english.includes('{{')) return english === whole ? {} : undefined;
    const pattern = escapeRegExp(english).replace(/\\\{\\\{\s*(\w+)\s*\\\}\\\}/g, '(?<$1>.+)');
    // A text that consists of placeholders would match everything.
    if (!/[a-z]/i.test(english.replace(/\{\{.*?\}\}/g, ''))) return undefined;
    return new RegExp(`^${pattern}$`).exec(whole)?.groups;
  }

  /** Latin words that occur in this language's dictionary. */
  listLatinWords(): string[] {
    const texts = Object.values(this.dictionary).flatMap((section) => Object.values(section));
    return [
      ...texts.map((text) => text.replace(/\{\{.*?\}\}|<.*?>/g, '')),
      ...ownNames,
      this.name,
    ].flatMap((text) => text.match(/[a-z]{3,}/gi) ?? []);
  }
}
