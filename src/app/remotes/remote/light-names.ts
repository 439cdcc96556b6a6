import { inject, linkedSignal, Service, signal } from '@angular/core';
import { AlertService } from '../../core/dialogs/alert.service';
import { Say } from '../../core/dialogs/say.service';
import { Err } from '../../core/model/http-error';
import { IrAppliance } from '../../core/model/infrared';
import { HomeRecords } from '../../core/homes/home-records';
import { keyText } from '../../core/infrared/key-text';
import { RemoteState } from './remote-state';

/** The user's names for the lights of a home-automation remote. */
@Service({ autoProvided: false })
export class LightNames {
  private readonly remote = inject(RemoteState);
  private readonly alert = inject(AlertService);
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);

  /** While true, tapping a light renames it. */
  readonly isEditing = signal(false);
  /** Names that could not be saved are sent again with the next one. */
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
    // All names are sent at once: another phone may have changed some.
    const request = this.records.save('remotes', id, {
      build: ({ meta }) => ({ ...meta, aliases: { ...meta?.aliases, ...names } }),
      send: (cloud, meta, ok, err) => cloud.postEditIrApp({ id, meta }, ok, err),
    });
    const saved = (meta: IrAppliance['meta']) => {
      this.records.change('remotes', id, { meta: meta ?? null });
      if (this.unsaved() === names) this.unsaved.set({});
      this.say.toast('common.success');
    };
    // A name that was given meanwhile is saved together with this one, and tells how that ended.
    const failed: Err = (failure) => {
      if (failure && this.unsaved() === names) this.say.toast('common.retry');
    };
    request(saved, failed);
  }
}
