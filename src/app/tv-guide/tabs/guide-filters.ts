import { inject, Service, signal } from '@angular/core';
import { ProgrammeType } from '../../core/model/guide';
import { LocalService } from '../../core/storage/local.service';

export const programmeTypes: readonly ProgrammeType[] = [
  { key: 'Movie', value: 'Movies' },
  { key: 'TV-Series', value: 'TV Shows' },
  { key: 'Kids', value: 'Kids' },
  { key: 'Music', value: 'Music' },
  { key: 'News', value: 'News' },
  { key: 'Sports', value: 'Sports' },
  { key: 'Health', value: 'Health' },
  { key: 'Travel', value: 'Travel' },
  { key: 'Spiritual', value: 'Spiritual' },
  { key: 'Astrology', value: 'Astrology' },
];

/** What the guide lists: programmes in these languages, of one type or of all. The phone keeps it for every box. */
@Service({ autoProvided: false })
export class GuideFilters {
  private readonly local = inject(LocalService);
  /** None for all. */
  readonly languages = signal(this.local.getEpgLangs()?.split(',').filter(Boolean) ?? []);
  readonly types = signal(this.storedTypes());

  setLanguages(languages: readonly string[]) {
    this.local.setEpgLangs([...languages]);
    this.languages.set([...languages]);
  }

  setTypes(types: readonly ProgrammeType[]) {
    this.local.setEpgTypes(JSON.stringify(types));
    this.types.set(types);
  }

  private storedTypes(): readonly ProgrammeType[] {
    const stored = this.local.getEpgTypes() ?? [];
    const known = programmeTypes.filter(({ key }) => stored.some((one) => one.key === key));
    return known.length === 1 ? known : programmeTypes;
  }
}
