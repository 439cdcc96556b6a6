import { ProgrammeType } from '../../core/model/guide';

/** One row of the guide: a type of programme, in all chosen languages or in one of them. */
export interface GuideRow {
  /** The type, or type and language joined by "_". */
  key: string;
  title: string;
  type: string;
  /** Joined by commas; none for all. */
  languages: string;
}

/** A single type also has a row for each of several languages. */
export function guideRows(
  types: readonly ProgrammeType[],
  languages: readonly string[],
  isByLanguage: boolean,
): GuideRow[] {
  const rows = types.map(({ key, value }) => ({
    key,
    title: value,
    type: key,
    languages: languages.join(),
  }));
  const [only] = types;
  if (!isByLanguage || !only || types.length > 1 || languages.length < 2) return rows;
  const { key: type, value } = only;
  const ofLanguage = (language: string) => ({
    key: `${type}_${language}`,
    title: `${language} ${value}`,
    type,
    languages: language,
  });
  return [...rows, ...languages.map(ofLanguage)];
}
