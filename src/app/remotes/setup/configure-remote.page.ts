import { setTopBoxType } from '../../core/infrared/appliance-types';
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { IrAppliance } from '../../core/model/infrared';
import { oneRequest } from '../../core/pages/attempts';
import { NavService } from '../../core/pages/nav.service';
import { onEntry } from '../../core/pages/on-entry';
import { visitOf } from '../../core/pages/visit';
import { DataService } from '../../core/rest/data.service';
import { succeeds } from '../../core/requests';
import { FormPage } from '../../ui/form-page';
import { Row } from '../../ui/row';
import { Brand } from './brand';
import { Chosen } from './chosen';
import { CodesetChoice, guideOnly, none, unchosen } from './codeset-choice';
import { RemotesModals } from '../remotes.modals';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    ConfigureRemotePage: {
      /** Whether the appliance is still to be added. */
      mode: 'create' | 'edit';
      name: string;
      type: string;
      home_id: string;
      /** The blaster's own id and that of its record. */
      device: string;
      ud: string;
      /** Of a new appliance. */
      room_id?: string;
      remotes_tab?: boolean;
      /** Of one that has a remote already: its own id, and what it obeys so far. */
      _id?: string;
      brand?: string;
      codeset?: string | null;
      stb_provider_id?: string | null;
      /** Its record, which changes in place when the remote was saved. */
      appliance?: IrAppliance;
    };
  }
}

/** Gives an appliance its remote: the brand, and the codeset that it obeys. */
@Component({
  selector: 'page-configure-remote',
  imports: [Chosen, FormPage, IonList, IonListHeader, Row, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'ConfigureRemotePage.title' | translate"
      [action]="'common.save' | translate"
      [ready]="!!brand() && hasCodeset() && codeset()[0] !== none"
      [busy]="saving.busy()"
      (send)="save()"
    >
      <ion-list>
        <ion-list-header>{{ 'ConfigureRemotePage.configure' | translate }}</ion-list-header>
        @if (brand(); as brand) {
          <ui-row [label]="'ConfigureRemotePage.brand' | translate">
            <remotes-chosen slot="end" [name]="brand.name" (remove)="deleteBrand()" />
          </ui-row>
        } @else {
          <ui-row
            opens="action"
            [label]="'ConfigureRemotePage.brand' | translate"
            [value]="'common.select' | translate"
            (click)="goToBrandsPage()"
          />
        }
        @if (hasCodeset()) {
          <ui-row [label]="'ConfigureRemotePage.remote' | translate">
            <remotes-chosen slot="end" [name]="codesetLabel()" (remove)="deleteCode()" />
          </ui-row>
        } @else {
          <ui-row
            opens="action"
            [label]="'ConfigureRemotePage.remote' | translate"
            [value]="'common.select' | translate"
            [disabled]="!brand()"
            (click)="goToSetUpRemote()"
          />
        }
      </ion-list>
    </ui-form-page>
  `,
})
export class ConfigureRemotePage {
  private readonly visit = visitOf('ConfigureRemotePage');
  private readonly opened = computed(() => this.visit());
  protected readonly none = none;
  protected readonly brand = linkedSignal<Brand | undefined>(() => {
    const { brand: name, stb_provider_id: id } = this.opened() ?? {};
    return name ? { name, ...(id && { id }) } : undefined;
  });
  /** The page that tries codesets writes its result into this list. */
  protected readonly codeset = linkedSignal<CodesetChoice>(
    () => {
      const { mode, codeset = null } = this.opened() ?? {};
      return [mode === 'edit' ? codeset : unchosen];
    },
    { equal: () => false },
  );
  protected readonly hasCodeset = computed(() => this.codeset()[0] !== unchosen);
  protected readonly codesetLabel = computed(() => {
    const [id, , place] = this.codeset();
    return place ? String(place) : id?.slice(0, 5) || none;
  });
  protected readonly saving = oneRequest();
  /** The appliance's own id once it is in the cloud: what follows may fail and is tried again. */
  private readonly id = linkedSignal(() => this.opened()?._id);
  private readonly ds = inject(DataService);
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);

  constructor() {
    onEntry(() => this.codeset.update((choice) => choice));
  }

  protected async goToBrandsPage() {
    this.brand.set(await this.modals.chooseBrand(this.visit()!.type));
    if (this.brand()) this.goToSetUpRemote();
  }

  protected goToSetUpRemote() {
    const { type, device, ud, remotes_tab } = this.visit()!;
    const brand = this.brand()!;
    void this.navCtrl.push(remotes_tab ? 'SetUpRemotePage_X' : 'SetUpRemotePage', {
      brand,
      type,
      device,
      ud,
      codeset: this.codeset(),
    });
  }

  protected deleteBrand() {
    this.brand.set(undefined);
    this.deleteCode();
  }

  protected deleteCode = () => this.codeset.set([unchosen]);

  protected save() {
    const { name, type, home_id, room_id = null, ud, appliance } = this.visit()!;
    const [codeset] = this.codeset();
    const brand = this.brand()!;
    const provider = type === setTopBoxType ? (brand.id ?? null) : null;
    const choice = {
      brand: brand.name,
      remote_codeset: codeset === guideOnly ? null : codeset,
      provider_id: provider,
    };
    const id = this.id();
    this.saving.send<{ _id?: string } | null | undefined>(
      (ok, err) =>
        id
          ? this.ds.postEditIrApp({ id, ...choice }, () => ok(null), err)
          : this.ds.postCreateIrApp(
              { name, type, home: home_id, room: room_id, paired_ud: ud, ...choice },
              ok,
              err,
            ),
      async (created) => {
        if (created?._id) this.id.set(created._id);
        const { provider_id: stb_provider_id, ...remote } = choice;
        if (appliance) Object.assign(appliance, { ...remote, stb_provider_id });
        if (provider) this.fetchChannels(provider);
        if (await this.downloadRemote(codeset)) await this.leave();
      },
    );
  }

  /** Then the remote works without internet too. The user has read of a failure. */
  private downloadRemote = (codeset: string | null) =>
    succeeds((ok, err) => this.ds.getFullCodeSets(codeset, ok, err));

  /** The programme guide asks for them again where they are missing. */
  private fetchChannels(provider: string) {
    const missing = (failure: unknown) => console.info('No channel numbers', failure);
    this.ds.getProviderMap(provider, () => undefined, missing, false);
  }

  private leave() {
    const { mode, remotes_tab } = this.visit()!;
    if (mode === 'edit') return this.navCtrl.leave('ConfigureRemotePage');
    const opener = remotes_tab ? 'RemotePage' : 'DisplayIrAppsPage';
    return this.navCtrl.leaveFor(opener, 'ConfigureRemotePage');
  }
}
