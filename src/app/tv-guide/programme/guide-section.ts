import { inject, Pipe, PipeTransform } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { translateLanguageName } from '../../core/language/language-name';
import { ProgrammeType } from '../../core/model/guide';

/** The cloud's types of programmes, with the dictionary keys of their titles. */
export const programmeTypes: readonly ProgrammeType[] = [
  { key: 'Movie', value: 'ProgrammeType.movies' },
  { key: 'TV-Series', value: 'ProgrammeType.shows' },
  { key: 'Kids', value: 'ProgrammeType.kids' },
  { key: 'Music', value: 'ProgrammeType.music' },
  { key: 'News', value: 'ProgrammeType.news' },
  { key: 'Sports', value: 'ProgrammeType.sports' },
  { key: 'Health', value: 'ProgrammeType.health' },
  { key: 'Travel', value: 'ProgrammeType.travel' },
  { key: 'Spiritual', value: 'ProgrammeType.spiritual' },
  { key: 'Astrology', value: 'ProgrammeType.astrology' },
];

/** A section of the guide: a type of programme, in all chosen languages or in one of them. */
export interface GuideSection {
  /** The type, or type and language joined by "_". */
  key: string;
  type: ProgrammeType;
  /** Comma-separated; empty for all languages. */
  languages: string;
  /** Set if the section is for one of several languages, which its title then names. */
  language?: string;
}

/** If only one type is chosen, each of several languages gets a section of its own too. */
export function createGuideSections(
  types: readonly ProgrammeType[],
  languages: readonly string[],
  splitsByLanguage: boolean,
): GuideSection[] {
  const sections = types.map((type) => ({ key: type.key, type, languages: languages.join() }));
  const [type] = types;
  if (!splitsByLanguage || !type || types.length > 1 || languages.length < 2) return sections;
  const sectionOfLanguage = (language: string) => ({
    key: `${type.key}_${language}`,
    type,
    languages: language,
    language,
  });
  return [...sections, ...languages.map(sectionOfLanguage)];
}

/** The title of a section. */
@Pipe({ name: 'sectionTitle', pure: false })
export class SectionTitlePipe implements PipeTransform {
  private readonly say = inject(Say);

  transform({ type, language }: GuideSection): string {
    const title = this.say.translate(type.value);
    if (!language) return title;
    return this.say.translate('ProgrammeType.inLanguage', {
      language: translateLanguageName(language),
      type: title,
    });
  }
}
