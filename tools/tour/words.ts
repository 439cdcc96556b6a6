import { existsSync, readFileSync } from 'node:fs';

type Dictionary = Record<string, Record<string, string>>;
const read = (code: string) =>
  JSON.parse(readFileSync(`src/i18n/${code}.json`, 'utf8')) as Dictionary;

/** As long as other languages would have it, between marks; placeholders and tags stay. */
const lengthened = (text: string) => {
  const letters = text.replace(/\{\{.*?\}\}|<.*?>/g, '').length;
  return `«${text}${'~'.repeat(Math.ceil(letters / 3))}»`;
};
const each = (dictionary: Dictionary, change: (text: string) => string): Dictionary =>
  Object.fromEntries(
    Object.entries(dictionary).map(([section, texts]) => [
      section,
      Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, change(text)])),
    ]),
  );

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

/** What stands on the screens in one language, found by the English words for it. */
export class Words {
  private readonly english = read('en');
  /** Stands in for one that is not written yet: the English one, marked and a third longer. */
  readonly standIn: Dictionary | undefined;
  private readonly own: Dictionary;
  readonly isEnglish: boolean;

  constructor(code: string) {
    this.isEnglish = code === 'en';
    this.standIn = existsSync(`src/i18n/${code}.json`) ? undefined : each(this.english, lengthened);
    this.own = this.standIn ?? read(code);
  }

  /** Matches a text and what it may be called in this language; "…" stands for anything more. */
  called(text: string): RegExp {
    const [before, after] = [text.startsWith('…') ? '.*' : '\\s*', text.endsWith('…')];
    const wanted = text.replace(/^…|…$/g, '');
    const names = [wanted];
    for (const [section, texts] of Object.entries(this.english))
      for (const [key, english] of Object.entries(texts)) {
        const translated = this.own[section]?.[key];
        if (!translated || translated === english) continue;
        const values = this.valuesIn(english, wanted);
        if (values)
          names.push(
            translated.replace(/\{\{\s*(\w+)\s*\}\}/g, (_, name: string) => values[name] ?? ''),
          );
      }
    const known = [...new Set(names)].map((name) => escaped(name.trim())).join('|');
    return new RegExp(`^${before}(${known})${after ? '' : '\\s*(,.*)?$'}`, 's');
  }

  /** What stands in a text's placeholders, if the whole is this text. */
  private valuesIn(english: string, whole: string): Record<string, string> | undefined {
    if (!english.includes('{{')) return english === whole ? {} : undefined;
    const pattern = escaped(english).replace(/\\\{\\\{\s*(\w+)\s*\\\}\\\}/g, '(?<$1>.+)');
    // A text of placeholders alone is everything.
    if (!/[a-z]/i.test(english.replace(/\{\{.*?\}\}/g, ''))) return undefined;
    return new RegExp(`^${pattern}$`).exec(whole)?.groups;
  }

  /** Latin words that this language uses itself. */
  latin(): string[] {
    if (this.standIn) return [];
    const texts = Object.values(this.own).flatMap((section) => Object.values(section));
    return [
      ...new Set(
        texts.flatMap((text) => text.replace(/\{\{.*?\}\}|<.*?>/g, '').match(/[a-z]{3,}/gi) ?? []),
      ),
    ];
  }
}
