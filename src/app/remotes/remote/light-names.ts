import { inject, linkedSignal, Service, signal } from '@angular/core';
import { AlertService } from '../../core/dialogs/alert.service';
import { Say } from '../../core/dialogs/say.service';
import { HomeRecords } from '../../core/homes/home-records';
import { keyText } from '../../core/infrared/key-text';
import { DataService } from '../../core/rest/data.service';
import { RemoteState } from './remote-state';

/** The names that the user gave the lights of a home-automation remote. */
@Service({ autoProvided: false })
export class LightNames {
  private readonly remote = inject(RemoteState);
  private readonly ds = inject(DataService);
  private readonly alert = inject(AlertService);
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);

  /** A tap on a light names it and does not switch it. */
  readonly isEditing = signal(false);
  /** A name that was not saved stays on the screen and goes out with the next one. */
  private readonly unsaved = linkedSignal<string | undefined, Record<string, string>>({
    source: this.remote.id,
    computation: () => ({}),
  });
  private readonly aliases = () => ({
    ...this.remote.appliance()?.meta?.aliases,
    ...this.unsaved(),
  });

  editButtons = () => this.isEditing.update((editing) => !editing);

  nameOf(key: string): { label: string; values?: object } {
    const name = this.aliases()[key];
    return name ? { label: name } : keyText(key);
  }

  assignName(key: string) {
    void this.alert.showPrompt<{ lightName: string }>(
      this.say.translate('RealRemotePage.lights'),
      this.say.translate('RealRemotePage.assigName'),
      [{ name: 'lightName', placeholder: this.say.translate('RealRemotePage.enterName') }],
      this.say.translate('common.cancel'),
      () => undefined,
      this.say.translate('common.submit'),
      ({ lightName }) => this.save(key, lightName.trim()),
    );
  }

  private save(key: string, name: string) {
    if (!name) return this.say.toast('RealRemotePage.messageError');
    const { _id: id } = this.remote.appliance()!;
    this.unsaved.update((names) => ({ ...names, [key]: name }));
    const names = this.unsaved();
    // The cloud takes all names at once: another phone may have given others.
    this.records.remotes.load(() => {
      const currentMeta = this.records.find('remotes', id)?.meta;
      const meta = { ...currentMeta, aliases: { ...currentMeta?.aliases, ...names } };
      const saved = () => {
        this.records.change('remotes', id, { meta });
        if (this.unsaved() === names) this.unsaved.set({});
        this.say.toast('common.success');
      };
      this.ds.postEditIrApp({ id, meta }, saved, () => this.say.toast('common.retry'));
    });
  }
}
