/*
 * Shows the keys of a home's custom remote as one card per appliance and sends a key's infrared
 * signal when it is pressed. Entering the page or a due refresh loads the remote into
 * `customRemote`; `cards` derives from its value, and the template draws each card's rows. Until
 * there is a card, the status row stands in for the list. A press goes back through the `source`
 * object that `createCard` hands to each key, which gets the full codeset first and then calls the
 * sender. Editing passes the loaded remote on to `RemotesListPage`.
 */
import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeRecords } from '../../core/homes/home-records';
import { leaveWhenHomeChanges } from '../../core/homes/leave-when-home-changes';
import { IrSender } from '../../core/infrared/ir-sender';
import { keysOf, toRemoteControl } from '../../core/infrared/key-signal';
import { IrApplianceWithCodeset, KeyGroup } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { onPageEnter } from '../../core/pages/on-page-enter';
import { cloudData } from '../../core/pages/cloud-data';
import { pageParams } from '../../core/pages/page-params';
import { onRefreshDue } from '../../core/pages/refresh';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { createKey, RemoteKey } from '../../ui/remote/remote-key';
import { arrangeInRows, RemoteLayout, RemoteRow } from '../../ui/remote/remote-layout';
import { CustomRemoteDetails, CustomRemoteLoader } from './custom-remote-loader';

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** The id of the home's custom remote. */
    CustomRemotePage: { id: string };
  }
}

/** Shows keys of several appliances on one page. */
@Component({
  selector: 'page-custom-remote',
  imports: [IonButton, IonContent, IonList, PageHeader, DataStatusRow, RemoteLayout, TranslatePipe],
  template: `
    <ui-page-header [title]="'CustomRemotePage.title' | translate">
      <ion-button class="text" [disabled]="!customRemote.value()" (click)="goToEdit()">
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
        <ion-list><ui-data-status-row [data]="customRemote" [itemCount]="0" /></ion-list>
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
  private readonly params = pageParams('CustomRemotePage');
  private readonly customRemotes = inject(CustomRemoteLoader);
  private readonly irSender = inject(IrSender);
  /**
   * Read once, when the page is created, so the loader keeps asking for this home even if another
   * one is chosen later. That is why the constructor registers `leaveWhenHomeChanges`.
   */
  private readonly home = inject(HomeRecords).home();
  private readonly navCtrl = inject(NavService);

  protected readonly customRemote = cloudData<CustomRemoteDetails>((ok, err) =>
    this.customRemotes.load(this.home, this.params()!.id, ok, err),
  );
  /** Leaves out appliances that were deleted. */
  protected readonly cards = computed(() =>
    (this.customRemote.value()?.buttons ?? []).flatMap(({ irapp, keys }) =>
      irapp ? [this.createCard(irapp, keys)] : [],
    ),
  );

  constructor() {
    leaveWhenHomeChanges('CustomRemotePage', this.params);
    // The keys may have been changed on another page or phone.
    const load = () => void (this.params() && this.customRemote.load());
    // Both triggers share `load`, which does nothing while there are no params. The loader of
    // `customRemote` relies on that check when it reads `this.params()!.id`.
    onPageEnter(load);
    onRefreshDue(load);
  }

  /**
   * The `!` holds because the button is disabled until `customRemote` has a value.
   * `RemotesListPage` takes this value as the original when it merges, so it must be the remote as
   * loaded.
   */
  protected goToEdit = () =>
    void this.navCtrl.push('RemotesListPage', { customRemote: this.customRemote.value()! });

  private createCard(appliance: IrApplianceWithCodeset, keys: KeyGroup['keys']) {
    const { remote_codeset: codeset } = appliance;
    // Without a codeset this stays empty: the card still lists its keys, but `has` answers false
    // for them and `press` sends nothing.
    const remoteControl = codeset && toRemoteControl(appliance, codeset._id, codeset);
    const codes = keysOf(remoteControl?.codeset);
    const source = {
      // For an air conditioner every key counts as present without a look at `codes`, since the
      // custom remote may hold only a few of its codes. Other appliances need a code under exactly
      // this name.
      has: (key: string) => !!remoteControl && (!!remoteControl.codeset.is_ac || !!codes[key]),
      // The full codeset is fetched at the press, not when the card is built, so drawing the page
      // doesn't wait for it. The copy leaves `remoteControl` itself unchanged.
      press: async (key: string) =>
        remoteControl &&
        this.irSender.press(
          {
            ...remoteControl,
            codeset: await this.customRemotes.loadFullCodeset(remoteControl.codeset),
          },
          key,
        ),
    };
    const rows: RemoteRow[] = arrangeInRows(
      3,
      keys.map(({ name }) => withVisibleName(name, createKey(source, name))),
    );
    return { name: appliance.name, room: appliance.room_id?.name, rows };
  }
}

/** Icons need a label (volume and channel look alike); short names such as digits do not. */
function withVisibleName(name: string, key: RemoteKey): RemoteKey {
  // A key with an icon or glyph keeps it and gains the label. Otherwise the length decides: "MENU"
  // has four characters and gets the general remote glyph with a label, while "OK" is returned as
  // it is.
  if (key.icon ?? key.glyph) return { ...key, showLabel: true };
  return name.length > 3 ? { ...key, glyph: 'var(--glyph-remote)', showLabel: true } : key;
}
