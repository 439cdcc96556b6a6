/*
 * Keeps the chosen languages and programme types in signals that are filled from local storage at
 * creation. Each setter writes to the storage and to its signal, so both stay in step.
 */
import { inject, Service, signal } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { ProgrammeType } from '../../core/model/guide';
import { LocalService } from '../../core/storage/local.service';
import { programmeTypes } from '../programme/guide-section';

/** The guide's filters by language and type, stored on the phone for all set-top boxes. */
@Service({ autoProvided: false })
export class GuideFilters {
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  /** Empty for all languages. */
  readonly languages = signal(this.local.getEpgLangs()?.split(',').filter(Boolean) ?? []);
  readonly types = signal(this.loadTypes());

  setLanguages(languages: readonly string[]) {
    this.local.setEpgLangs([...languages]);
    this.languages.set([...languages]);
  }

  setTypes(types: readonly ProgrammeType[]) {
    // Only the stored copy gets translated names. They do not matter for loading, which compares
    // keys alone.
    const named = types.map(({ key, value }) => ({ key, value: this.say.translate(value) }));
    this.local.setEpgTypes(JSON.stringify(named));
    this.types.set(types);
  }

  /** Whether the filters hide anything. */
  isActive = (availableLanguages: readonly string[]) => {
    const languages = this.languages();
    // With 'en' and 'de' available, choosing 'en' hides 'de'; choosing 'en', 'de' and 'fr' hides
    // nothing.
    const hidesLanguages =
      languages.length && availableLanguages.some((language) => !languages.includes(language));
    return this.types().length < programmeTypes.length || !!hidesLanguages;
  };

  private loadTypes(): readonly ProgrammeType[] {
    const stored = this.local.getEpgTypes() ?? [];
    const types = programmeTypes.filter(({ key }) => stored.some((type) => type.key === key));
    // Exactly one recognised type counts as a filter; none or several fall back to all types.
    return types.length === 1 ? types : programmeTypes;
  }
}
