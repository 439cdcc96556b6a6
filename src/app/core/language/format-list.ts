import { language } from './localized-time';

/** Joins names in the current language: "Lamp, Fan". */
export const formatList = (names: readonly string[]): string =>
  new Intl.ListFormat(language(), { type: 'unit', style: 'short' }).format(names);
