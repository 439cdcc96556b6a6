import english from './i18n/en.json';

/** What the English dictionary says, for tests of what people read. */
export const translateToEnglish = (key: string): string => {
  const [section = '', name = ''] = key.split('.');
  return (english as Record<string, Record<string, string>>)[section]?.[name] ?? key;
};
