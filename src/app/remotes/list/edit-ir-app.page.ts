import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { remoteId } from '../../core/help/own-id';
import { blasterOf } from '../../core/infrared/key-signal';
import { RoomsDeviceList } from '../../core/model/device';
import { HomeRoomGroup } from '../../core/model/home';
import { IrAppliance } from '../../core/model/infrared';
import { oneRequest, oneRun } from '../../core/pages/attempts';
import { NavService } from '../../core/pages/nav.service';
import { onEntry } from '../../core/pages/on-entry';
import { reading } from '../../core/pages/reading';
import { visitOf } from '../../core/pages/visit';
import { DataService } from '../../core/rest/data.service';
import { answerOf } from '../../core/requests';
import { Field } from '../../ui/field';
import { FormPage } from '../../ui/form-page';
import { Row } from '../../ui/row';
import { Select } from '../../ui/select';
import { blastersFor } from '../setup/blasters';
import { groupsOf } from './home-devices';
import { RemotesModals } from '../remotes.modals';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    /** The record takes what was saved. */
    EditIrAppPage: { appliance: IrAppliance; home_id: string };
  }
}

/** Renames an appliance, moves it to another room and pairs it with another blaster. */
@Component({
  selector: 'page-edit-ir-app',
  imports: [Field, FormPage, IonList, IonListHeader, Row, Select, TranslatePipe],
  template: `
    <ui-form-page
      [title]="('common.edit' | translate) + ' ' + name()"
      [action]="'EditIrAppPage.update' | translate"
      [ready]="touched()"
      [busy]="saving.busy()"
      (send)="updateIrApp()"
    >
      <ion-list>
        <ion-list-header>{{ 'EditIrAppPage.edit' | translate }}</ion-list-header>
        <ui-field
          capitals="words"
          enter="done"
          [label]="'EditIrAppPage.name' | translate"
          [value]="name()"
          (valueChange)="name.set($event); touched.set(true)"
        />
        <ui-select
          [label]="'EditIrAppPage.room' | translate"
          [choices]="roomChoices()"
          [value]="room()?._id"
          (chosen)="onRoomChange($event)"
        />
        <ui-row
          opens="action"
          [label]="'EditIrAppPage.paired' | translate"
          [value]="blaster()?.device_name ?? ('common.select' | translate)"
          (click)="openDeviceList()"
        />
      </ion-list>
    </ui-form-page>
  `,
})
export class EditIrAppPage {
  private readonly visit = visitOf('EditIrAppPage');
  private readonly ds = inject(DataService);
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);

  private readonly appliance = computed(() => this.visit()?.appliance);
  protected readonly name = linkedSignal(() => this.appliance()?.name ?? '');
  protected readonly room = linkedSignal(() => this.appliance()?.room_id ?? undefined);
  protected readonly blaster = linkedSignal(() => blasterOf(this.appliance() ?? {}));
  protected readonly touched = signal(false);
  protected readonly saving = oneRequest();

  private readonly homes = reading<HomeRoomGroup[]>((ok, err) => this.ds.getUserRooms(ok, err));
  private devices?: RoomsDeviceList | undefined;
  /** Until the home's rooms are there, the appliance's own. */
  private readonly rooms = computed(() => {
    const home = this.homes.value()?.find(({ home_id }) => home_id === this.visit()?.home_id);
    return home?.rooms ?? [this.appliance()?.room_id ?? []].flat();
  });
  protected readonly roomChoices = computed(() =>
    this.rooms().map(({ _id, name }) => ({ label: name, value: _id })),
  );

  constructor() {
    onEntry(() => {
      if (!this.visit()) return;
      this.touched.set(false);
      this.homes.load();
      void this.readDevices(false);
    });
  }

  /** The blaster stays, also when it stands in another room. */
  protected onRoomChange(id: string) {
    const room = this.rooms().find(({ _id }) => _id === id);
    if (!room || id === this.room()?._id) return;
    this.room.set({ _id: id, name: room.name });
    this.touched.set(true);
  }

  protected readonly openDeviceList = oneRun(async () => {
    const devices = this.devices ?? (await this.readDevices(true));
    if (!devices || !this.navCtrl.isAt('EditIrAppPage')) return;
    const groups = blastersFor(this.room()?._id, groupsOf(devices));
    const device = await this.modals.chooseDevice(groups, this.blaster()?._id);
    if (!device) return;
    const { _id, wd_id, device_name } = device;
    this.blaster.set({ _id, wd_id, device_name });
    this.touched.set(true);
  });

  private readDevices(loader: boolean) {
    const append = 'room,swappliance,wubodevice';
    const { home_id } = this.visit()!;
    return answerOf<RoomsDeviceList>((ok, err) =>
      this.ds.getSboards(home_id, (list) => ok((this.devices = list)), err, loader, append),
    );
  }

  protected updateIrApp() {
    const appliance = this.appliance();
    if (!appliance) return;
    const [name, room, blaster] = [this.name(), this.room(), this.blaster()];
    const body = {
      id: remoteId(appliance),
      name,
      ...(room && { room_id: room._id }),
      ...(blaster && { paired_ud: blaster._id }),
    };
    this.saving.send(
      (ok, err) => this.ds.postEditIrApp(body, ok, err),
      () => {
        Object.assign(appliance, {
          name,
          ...(room && { room_id: room }),
          ...(blaster && { paired_ud: blaster }),
        });
        return this.navCtrl.leave('EditIrAppPage');
      },
    );
  }
}
