import { inject, Service, signal } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { ProgrammeType } from '../../core/model/guide';
import { LocalService } from '../../core/storage/local.service';
import { programmeTypes } from '../programme/guide-section';

/** What the guide lists: programmes in these languages, of one type or of all. The phone keeps it for every box. */
@Service({ autoProvided: false })
export class GuideFilters {
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  /** None for all. */
  readonly languages = signal(this.local.getEpgLangs()?.split(',').filter(Boolean) ?? []);
  readonly types = signal(this.loadTypes());

  setLanguages(languages: readonly string[]) {
    this.local.setEpgLangs([...languages]);
    this.languages.set([...languages]);
  }

  setTypes(types: readonly ProgrammeType[]) {
    const named = types.map(({ key, value }) => ({ key, value: this.say.translate(value) }));
    this.local.setEpgTypes(JSON.stringify(named));
    this.types.set(types);
  }

  /** Whether something that the guide offers is left out. */
  isActive = (availableLanguages: readonly string[]) => {
    const languages = this.languages();
    const hidesLanguages =
      languages.length && availableLanguages.some((one) => !languages.includes(one));
    return this.types().length < programmeTypes.length || !!hidesLanguages;
  };

  private loadTypes(): readonly ProgrammeType[] {
    const stored = this.local.getEpgTypes() ?? [];
    const known = programmeTypes.filter(({ key }) => stored.some((one) => one.key === key));
    return known.length === 1 ? known : programmeTypes;
  }
}
