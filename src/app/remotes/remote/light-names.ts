import { inject, linkedSignal, Service, signal } from '@angular/core';
import { AlertService } from '../../core/dialogs/alert.service';
import { Say } from '../../core/dialogs/say.service';
import { DataService } from '../../core/rest/data.service';
import { RemoteState } from './remote-state';

/** The names that the user gave the lights of a home-automation remote. */
@Service({ autoProvided: false })
export class LightNames {
  private readonly remote = inject(RemoteState);
  private readonly ds = inject(DataService);
  private readonly alert = inject(AlertService);
  private readonly say = inject(Say);

  /** A tap on a light names it and does not switch it. */
  readonly editing = signal(false);
  private readonly aliases = linkedSignal<Record<string, string>>(
    () => this.remote.visit()?.meta?.aliases ?? {},
  );

  editButtons = () => this.editing.update((editing) => !editing);

  nameOf = (key: string) => this.aliases()[key] || key;

  assignName(key: string) {
    void this.alert.showPrompt<{ lightName: string }>(
      this.say.text('RealRemotePage.lights'),
      this.say.text('RealRemotePage.assigName'),
      [{ name: 'lightName', placeholder: this.say.text('RealRemotePage.enterName') }],
      this.say.text('common.cancel'),
      () => undefined,
      this.say.text('common.submit'),
      ({ lightName }) => this.save(key, lightName.trim()),
    );
  }

  /** A name that was not saved stays on the screen and goes out with the next one. */
  private save(key: string, name: string) {
    if (!name) return this.say.toast('RealRemotePage.messageError');
    const visit = this.remote.visit()!;
    const aliases = { ...this.aliases(), [key]: name };
    this.aliases.set(aliases);
    const saved = () => {
      // The opener shows this record too.
      if (visit.meta) visit.meta.aliases = aliases;
      this.say.toast('common.success');
    };
    this.ds.postEditIrApp(
      { id: visit.ir_appliance_id, meta: { ...visit.meta, aliases } },
      saved,
      () => this.say.toast('common.retry'),
    );
  }
}
