import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeRecords } from '../../core/homes/home-records';
import { leaveWithHome } from '../../core/homes/leave-with-home';
import { KeySender } from '../../core/infrared/key-sender';
import { keysOf, remoteOf } from '../../core/infrared/key-signal';
import { IrApplianceInDetail, KeyGroup } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { onEntry } from '../../core/pages/on-entry';
import { cloudData } from '../../core/pages/cloud-data';
import { pageParams } from '../../core/pages/page-params';
import { onRefreshDue } from '../../core/pages/refresh';
import { powerOffKey, powerOnKey } from '../../ui/remote/key-looks';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/reading-row';
import { createKey, RemoteKey } from '../../ui/remote/remote-key';
import { arrangeInRows, RemoteLayout, RemoteRow } from '../../ui/remote/remote-layout';
import { ComposedRemote, HomeCustomRemote } from './home-custom-remote';

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** The id of the home's custom remote. */
    CustomRemotePage: { id: string };
  }
}

/** Keys of several appliances on one screen. */
@Component({
  selector: 'page-custom-remote',
  imports: [IonButton, IonContent, IonList, PageHeader, DataStatusRow, RemoteLayout, TranslatePipe],
  template: `
    <ui-page-header [title]="'CustomRemotePage.title' | translate">
      <ion-button class="text" [disabled]="!remote.value()" (click)="goToEdit()">
        {{ 'common.edit' | translate }}
      </ion-button>
    </ui-page-header>
    <ion-content class="narrow">
      @for (card of cards(); track $index) {
        <section>
          <h2>
            {{ card.name }} <small>{{ card.room }}</small>
          </h2>
          <ui-remote-layout [rows]="card.rows" />
        </section>
      } @empty {
        <ion-list><ui-reading-row [data]="remote" [count]="0" /></ion-list>
      }
    </ion-content>
  `,
  styles: `
    section {
      margin-bottom: var(--gap-tiles);
      padding: 14px;
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    h2 {
      display: flex;
      justify-content: space-between;
      gap: var(--space-3);
      margin: 0 0 14px;
      font: var(--type-label);
      overflow-wrap: anywhere;
    }
    small {
      font: var(--type-small);
      color: var(--text-quiet);
      text-align: end;
    }
  `,
})
export class CustomRemotePage {
  private readonly visit = pageParams('CustomRemotePage');
  private readonly custom = inject(HomeCustomRemote);
  private readonly keys = inject(KeySender);
  private readonly home = inject(HomeRecords).home();
  private readonly navCtrl = inject(NavService);

  protected readonly remote = cloudData<ComposedRemote>((ok, err) =>
    this.custom.read(this.home, this.visit()!.id, ok, err),
  );
  /** One for each appliance that there still is. */
  protected readonly cards = computed(() =>
    (this.remote.value()?.buttons ?? []).flatMap(({ irapp, keys }) =>
      irapp ? [this.cardOf(irapp, keys)] : [],
    ),
  );

  constructor() {
    leaveWithHome('CustomRemotePage', this.visit);
    // The keys are picked on another page, or by another phone.
    const load = () => void (this.visit() && this.remote.load());
    onEntry(load);
    onRefreshDue(load);
  }

  protected goToEdit = () =>
    void this.navCtrl.push('RemotesListPage', { composed: this.remote.value()! });

  private cardOf(appliance: IrApplianceInDetail, keys: KeyGroup['keys']) {
    const { remote_codeset: codeset } = appliance;
    const control = codeset && remoteOf(appliance, codeset._id, codeset);
    const codes = keysOf(control?.codeset);
    const source = {
      has: (key: string) => !!control && (!!control.codeset.is_ac || !!codes[key]),
      press: async (key: string) =>
        control &&
        this.keys.press({ ...control, codeset: await this.custom.whole(control.codeset) }, key),
    };
    const rows: RemoteRow[] = arrangeInRows(
      3,
      keys.map(({ name }) => namedKey(name, createKey(source, name, powerKeys[name]))),
    );
    return { name: appliance.name, room: appliance.room_id?.name, rows };
  }
}

const powerKeys: Record<string, Partial<RemoteKey> | undefined> = {
  'POWER ON': powerOnKey,
  'POWER OFF': powerOffKey,
};

/** Signs alone would be the same for volume and channels; only digits and the like are their own names. */
function namedKey(name: string, key: RemoteKey): RemoteKey {
  if (key.icon ?? key.glyph) return { ...key, showLabel: true };
  return name.length > 3 ? { ...key, glyph: 'var(--glyph-remote)', showLabel: true } : key;
}
