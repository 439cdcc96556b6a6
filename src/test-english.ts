import english from './i18n/en.json';

/** Translates a dictionary key to English, for tests of visible texts. */
export const translateToEnglish = (key: string): string => {
  const [section = '', name = ''] = key.split('.');
  return (english as Record<string, Record<string, string>>)[section]?.[name] ?? key;
};
