import { Component, computed, inject, linkedSignal, untracked } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { createOnce } from '../../core/homes/create-once';
import { homeRecords } from '../../core/homes/home-records';
import { leaveWhenRecordGone, shownRecord } from '../../core/homes/shown-record';
import { setTopBoxType } from '../../core/infrared/appliance-types';
import { onNotFound } from '../../core/model/http-error';
import { IrAppliance } from '../../core/model/infrared';
import { exclusiveRequest } from '../../core/pages/exclusive-request';
import { NavService } from '../../core/pages/nav.service';
import { onPageEnter } from '../../core/pages/on-page-enter';
import { pageParams } from '../../core/pages/page-params';
import { successOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { FormPage } from '../../ui/form-page';
import { Row } from '../../ui/row';
import { Brand } from './brand';
import { RemovableChip } from './removable-chip';
import { CodesetChoice, guideOnly, noCodesets, notChosen } from './codeset-choice';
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
      newAppliance?: NewAppliance;
      /** The setup stays in the tab of the remotes. */
      remotes_tab?: boolean;
    };
  }
}

/** Gives an appliance its remote: the brand, and the codeset that it obeys. */
@Component({
  selector: 'page-configure-remote',
  imports: [RemovableChip, FormPage, IonList, IonListHeader, Row, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'ConfigureRemotePage.title' | translate"
      [submitLabel]="'common.save' | translate"
      [canSubmit]="!!brand() && hasCodeset() && codeset()[0] !== noCodesets"
      [busy]="isSaving()"
      (submitted)="save()"
    >
      <ion-list>
        <ion-list-header>{{ 'ConfigureRemotePage.configure' | translate }}</ion-list-header>
        @if (brand(); as brand) {
          <ui-row [label]="'ConfigureRemotePage.brand' | translate">
            <remotes-removable-chip slot="end" [name]="brand.name" (remove)="deleteBrand()" />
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
            <remotes-removable-chip slot="end" [name]="codesetLabel()" (remove)="deleteCode()" />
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
  private readonly params = pageParams('ConfigureRemotePage');
  private readonly distinctParams = computed(() => this.params());
  private readonly records = homeRecords(['devices', 'remotes'], 60_000);
  private readonly appliance = shownRecord(
    'ConfigureRemotePage',
    'remotes',
    () => this.distinctParams()?.id,
  );
  protected readonly noCodesets = noCodesets;
  protected readonly brand = linkedSignal<Brand | undefined>(() => {
    const { brand: name, stb_provider_id: id } = this.applianceWhenOpened() ?? {};
    return name ? { name, ...(id && { id }) } : undefined;
  });
  /** The page that tries codesets writes its result into this list. */
  protected readonly codeset = linkedSignal<CodesetChoice>(
    () => {
      const appliance = this.applianceWhenOpened();
      return [appliance ? (appliance.remote_codeset ?? null) : notChosen];
    },
    { equal: () => false },
  );
  protected readonly hasCodeset = computed(() => this.codeset()[0] !== notChosen);
  protected readonly codesetLabel = computed(() => {
    const [id, , position] = this.codeset();
    return position ? String(position) : id?.slice(0, 5) || noCodesets;
  });
  private readonly saving = exclusiveRequest();
  private readonly creation = createOnce<IrAppliance>(
    () => this.records.remotes.value()?.appliances,
    (cloud, ok, err) =>
      cloud.getIrAppliances(this.records.home(), ({ appliances }) => ok(appliances), err),
  );
  protected readonly isSaving = computed(() => this.saving.busy() || this.creation.busy());
  /** The appliance's id once it is in the cloud: what follows may fail and is tried again. */
  private readonly savedId = linkedSignal(() => this.distinctParams()?.id);
  private readonly ds = inject(DataService);
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);

  constructor() {
    // The page before asks for another blaster.
    leaveWhenRecordGone(
      'ConfigureRemotePage',
      () => 'devices',
      () => this.distinctParams()?.newAppliance?.ud,
    );
    onPageEnter(() => this.codeset.update((choice) => choice));
  }

  protected async goToBrandsPage() {
    this.brand.set(await this.modals.chooseBrand(this.target().type));
    if (this.brand()) this.goToSetUpRemote();
  }

  protected goToSetUpRemote() {
    const page = this.params()?.remotes_tab ? 'SetUpRemotePage_X' : 'SetUpRemotePage';
    const { type, device, ud } = this.target();
    const [brand, codeset] = [this.brand()!, this.codeset()];
    void this.navCtrl.push(page, { brand, type, device, ud, codeset });
  }

  protected deleteBrand() {
    this.brand.set(undefined);
    this.deleteCode();
  }

  protected deleteCode = () => this.codeset.set([notChosen]);

  protected save() {
    const [codeset] = this.codeset();
    const brand = this.brand()!;
    const provider_id = this.target().type === setTopBoxType ? (brand.id ?? null) : null;
    const remote = { brand: brand.name, remote_codeset: codeset === guideOnly ? null : codeset };
    const id = this.savedId();
    const finish = async () => {
      if (provider_id) this.fetchChannels(provider_id);
      if (await this.downloadRemote(codeset)) await this.leave();
    };
    const onGone = onNotFound(() => this.records.refresh(['devices', 'remotes']));
    if (id) {
      const onSaved = () => {
        this.records.change('remotes', id, { ...remote, stb_provider_id: provider_id });
        return finish();
      };
      const body = { id, ...remote, provider_id };
      return this.saving.send((ok, err) => this.ds.postEditIrApp(body, ok, err), onSaved, onGone);
    }
    const body = { ...this.newApplianceFields(), ...remote, provider_id };
    const { name, type, room: room_id, paired_ud } = body;
    this.creation.send(
      { name, type, room_id, paired_ud, ...remote },
      (ok, err) => this.ds.postCreateIrApp(body, (answer) => ok(answer?._id ?? ''), err),
      (createdId) => {
        if (createdId) this.savedId.set(createdId);
        return finish();
      },
      onGone,
    );
  }

  /** What an appliance of the home obeyed when the page was opened. */
  private applianceWhenOpened() {
    this.distinctParams();
    return untracked(() => this.appliance());
  }

  /** The appliance's type, and the blaster that tries its keys, by its own id and that of its record. */
  private target() {
    const { newAppliance: added } = this.params()!;
    if (added) return added;
    const { type, paired_ud } = this.appliance()!;
    return { type, device: paired_ud?.wd_id ?? '', ud: paired_ud?._id ?? '' };
  }

  private newApplianceFields() {
    const {
      name,
      type,
      home_id: home,
      room_id: room,
      ud: paired_ud,
    } = this.params()!.newAppliance!;
    return { name, type, home, room, paired_ud };
  }

  /** Then the remote works without internet too. The user has read of a failure. */
  private downloadRemote = (codeset: string | null) =>
    successOf((ok, err) => this.ds.getFullCodeSets(codeset, ok, err));

  /** The programme guide asks for them again where they are missing. */
  private fetchChannels(provider: string) {
    const logFailure = (failure: unknown) => console.info('No channel numbers', failure);
    this.ds.getProviderMap(provider, () => undefined, logFailure, false);
  }

  private leave() {
    const { newAppliance: added, remotes_tab } = this.params()!;
    if (!added) return this.navCtrl.leave('ConfigureRemotePage');
    const opener = remotes_tab ? 'RemotePage' : 'DisplayIrAppsPage';
    return this.navCtrl.leaveTo(opener, 'ConfigureRemotePage');
  }
}
