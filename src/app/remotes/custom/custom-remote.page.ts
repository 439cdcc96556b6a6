import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { remoteId } from '../../core/help/own-id';
import { KeySender } from '../../core/infrared/key-sender';
import { blasterOf, keysOf, RemoteControl } from '../../core/infrared/key-signal';
import {
  CustomRemote,
  IrAppliance,
  IrApplianceInDetail,
  KeyGroup,
} from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { onEntry } from '../../core/pages/on-entry';
import { reading } from '../../core/pages/reading';
import { visitOf } from '../../core/pages/visit';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { turnOff, turnOn } from '../../ui/remote/key-looks';
import { PageHeader } from '../../ui/page-header';
import { ReadingRow } from '../../ui/reading-row';
import { keyOf, RemoteKey } from '../../ui/remote/remote-key';
import { inRowsOf, RemoteLayout, RemoteRow } from '../../ui/remote/remote-layout';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    /** `list`: the home's appliances, to pick other keys from. */
    CustomRemotePage: { remote_id: string; list: IrAppliance[] };
  }
}

/** Keys of several appliances on one screen. They go through the cloud. */
@Component({
  selector: 'page-custom-remote',
  imports: [IonButton, IonContent, IonList, PageHeader, ReadingRow, RemoteLayout, TranslatePipe],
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
        <ion-list><ui-reading-row [of]="remote" [count]="0" /></ion-list>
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
  private readonly visit = visitOf('CustomRemotePage');
  private readonly ds = inject(DataService);
  private readonly keys = inject(KeySender);
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);

  protected readonly remote = reading<CustomRemote<IrApplianceInDetail>>((ok, err) => {
    const home = this.local.getCurrentHome() ?? '';
    this.ds.getCustomRemoteinDetail(home, this.visit()!.remote_id, ok, err);
  });
  /** One for each appliance that there still is. */
  protected readonly cards = computed(() =>
    (this.remote.value()?.buttons ?? []).flatMap(({ irapp, keys }) =>
      irapp ? [this.cardOf(irapp, keys)] : [],
    ),
  );

  constructor() {
    // On every entry: the keys are picked on another page.
    onEntry(() => this.visit() && this.remote.load());
  }

  protected goToEdit = () =>
    void this.navCtrl.push('RemotesListPage', {
      list: this.visit()!.list,
      isEdit: this.remote.value()!,
      home_id: this.local.getCurrentHome() ?? '',
    });

  private cardOf(appliance: IrApplianceInDetail, keys: KeyGroup['keys']) {
    const control = controlOf(appliance);
    const codes = keysOf(control?.codeset);
    const source = {
      has: (key: string) => !!control && (!!control.codeset.is_ac || !!codes[key]),
      press: (key: string) => control && this.keys.press(control, key, 'online'),
    };
    const rows: RemoteRow[] = inRowsOf(
      3,
      keys.map(({ name }) => namedKey(keyOf(source, name, powerKeys[name]))),
    );
    return { name: appliance.name, room: appliance.room_id?.name, rows };
  }
}

const powerKeys: Record<string, Partial<RemoteKey> | undefined> = {
  'POWER ON': turnOn,
  'POWER OFF': turnOff,
};

/** Signs alone would be the same for volume and channels; only digits and the like are their own names. */
function namedKey(key: RemoteKey): RemoteKey {
  if (key.icon ?? key.glyph) return { ...key, named: true };
  return key.label.length > 3 ? { ...key, glyph: 'var(--glyph-remote)', named: true } : key;
}

/** Nothing without a blaster or a codeset. */
function controlOf(appliance: IrApplianceInDetail): RemoteControl | undefined {
  const blaster = blasterOf(appliance);
  const codeset = appliance.remote_codeset;
  if (!blaster || !codeset) return undefined;
  const { wd_id: device, _id: userdevice } = blaster;
  return { ir_app: remoteId(appliance), device, userdevice, codesetId: codeset._id, codeset };
}
