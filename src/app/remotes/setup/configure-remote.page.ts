import { Component, computed, inject, linkedSignal, untracked } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { creation } from '../../core/homes/creation';
import { homeRecords } from '../../core/homes/home-records';
import { leaveWithRecord, shownRecord } from '../../core/homes/shown-record';
import { setTopBoxType } from '../../core/infrared/appliance-types';
import { ifGone } from '../../core/model/http-error';
import { IrAppliance } from '../../core/model/infrared';
import { oneRequest } from '../../core/pages/attempts';
import { NavService } from '../../core/pages/nav.service';
import { onEntry } from '../../core/pages/on-entry';
import { pageParams } from '../../core/pages/page-params';
import { succeeds } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { FormPage } from '../../ui/form-page';
import { Row } from '../../ui/row';
import { Brand } from './brand';
import { Chosen } from './chosen';
import { CodesetChoice, guideOnly, none, unchosen } from './codeset-choice';
import { RemotesModals } from '../remotes.modals';

/** An appliance that is still to be added to its home. */
export interface NewAppliance {
  name: string;
  type: string;
  home_id: string;
  room_id: string;
  /** The blaster's own id and that of its record. */
  device: string;
  ud: string;
}

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    ConfigureRemotePage: {
      /** The id of an appliance that gets another remote, or else one that is new. */
      id?: string;
      added?: NewAppliance;
      /** The setup stays in the tab of the remotes. */
      remotes_tab?: boolean;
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
      [submitLabel]="'common.save' | translate"
      [canSubmit]="!!brand() && hasCodeset() && codeset()[0] !== none"
      [busy]="isSaving()"
      (submitted)="save()"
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
  private readonly visit = pageParams('ConfigureRemotePage');
  private readonly opened = computed(() => this.visit());
  private readonly records = homeRecords(['devices', 'remotes'], 60_000);
  private readonly appliance = shownRecord(
    'ConfigureRemotePage',
    'remotes',
    () => this.opened()?.id,
  );
  protected readonly none = none;
  protected readonly brand = linkedSignal<Brand | undefined>(() => {
    const { brand: name, stb_provider_id: id } = this.before() ?? {};
    return name ? { name, ...(id && { id }) } : undefined;
  });
  /** The page that tries codesets writes its result into this list. */
  protected readonly codeset = linkedSignal<CodesetChoice>(
    () => {
      const before = this.before();
      return [before ? (before.remote_codeset ?? null) : unchosen];
    },
    { equal: () => false },
  );
  protected readonly hasCodeset = computed(() => this.codeset()[0] !== unchosen);
  protected readonly codesetLabel = computed(() => {
    const [id, , place] = this.codeset();
    return place ? String(place) : id?.slice(0, 5) || none;
  });
  private readonly saving = oneRequest();
  private readonly making = creation<IrAppliance>(
    () => this.records.remotes.value()?.appliances,
    (cloud, ok, err) =>
      cloud.getIrAppliances(this.records.home(), ({ appliances }) => ok(appliances), err),
  );
  protected readonly isSaving = computed(() => this.saving.busy() || this.making.busy());
  /** The appliance's id once it is in the cloud: what follows may fail and is tried again. */
  private readonly id = linkedSignal(() => this.opened()?.id);
  private readonly ds = inject(DataService);
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);

  constructor() {
    // The page before asks for another blaster.
    leaveWithRecord(
      'ConfigureRemotePage',
      () => 'devices',
      () => this.opened()?.added?.ud,
    );
    onEntry(() => this.codeset.update((choice) => choice));
  }

  protected async goToBrandsPage() {
    this.brand.set(await this.modals.chooseBrand(this.target().type));
    if (this.brand()) this.goToSetUpRemote();
  }

  protected goToSetUpRemote() {
    const page = this.visit()?.remotes_tab ? 'SetUpRemotePage_X' : 'SetUpRemotePage';
    const { type, device, ud } = this.target();
    const [brand, codeset] = [this.brand()!, this.codeset()];
    void this.navCtrl.push(page, { brand, type, device, ud, codeset });
  }

  protected deleteBrand() {
    this.brand.set(undefined);
    this.deleteCode();
  }

  protected deleteCode = () => this.codeset.set([unchosen]);

  protected save() {
    const [codeset] = this.codeset();
    const brand = this.brand()!;
    const provider_id = this.target().type === setTopBoxType ? (brand.id ?? null) : null;
    const remote = { brand: brand.name, remote_codeset: codeset === guideOnly ? null : codeset };
    const id = this.id();
    const done = async () => {
      if (provider_id) this.fetchChannels(provider_id);
      if (await this.downloadRemote(codeset)) await this.leave();
    };
    const gone = ifGone(() => this.records.renew(['devices', 'remotes']));
    if (id) {
      const change = () => {
        this.records.change('remotes', id, { ...remote, stb_provider_id: provider_id });
        return done();
      };
      const body = { id, ...remote, provider_id };
      return this.saving.send((ok, err) => this.ds.postEditIrApp(body, ok, err), change, gone);
    }
    const body = { ...this.added(), ...remote, provider_id };
    const { name, type, room: room_id, paired_ud } = body;
    this.making.send(
      { name, type, room_id, paired_ud, ...remote },
      (ok, err) => this.ds.postCreateIrApp(body, (answer) => ok(answer?._id ?? ''), err),
      (made) => {
        if (made) this.id.set(made);
        return done();
      },
      gone,
    );
  }

  /** What an appliance of the home obeyed when the page was opened. */
  private before() {
    this.opened();
    return untracked(() => this.appliance());
  }

  /** The appliance's type, and the blaster that tries its keys, by its own id and that of its record. */
  private target() {
    const { added } = this.visit()!;
    if (added) return added;
    const { type, paired_ud } = this.appliance()!;
    return { type, device: paired_ud?.wd_id ?? '', ud: paired_ud?._id ?? '' };
  }

  private added() {
    const { name, type, home_id: home, room_id: room, ud: paired_ud } = this.visit()!.added!;
    return { name, type, home, room, paired_ud };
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
    const { added, remotes_tab } = this.visit()!;
    if (!added) return this.navCtrl.leave('ConfigureRemotePage');
    const opener = remotes_tab ? 'RemotePage' : 'DisplayIrAppsPage';
    return this.navCtrl.leaveFor(opener, 'ConfigureRemotePage');
  }
}
