import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { reachTest } from '../../core/devices/reach-test';
import { confirmThen } from '../../core/dialogs/confirm-then';
import { Say } from '../../core/dialogs/say.service';
import { remoteId } from '../../core/help/own-id';
import { blasterOf } from '../../core/infrared/key-signal';
import { DeviceInfo, RoomsDeviceList } from '../../core/model/device';
import { IrAppliance } from '../../core/model/infrared';
import { oneRequest } from '../../core/pages/attempts';
import { NavService } from '../../core/pages/nav.service';
import { visitOf } from '../../core/pages/visit';
import { DataService } from '../../core/rest/data.service';
import { ActionButton } from '../../ui/action-button';
import { PageHeader } from '../../ui/page-header';
import { Row } from '../../ui/row';
import type { RemotesHome } from './display-ir-apps.page';
import { infosOf } from './home-devices';
import { KeptRemotes } from './kept-remotes';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    /** The page to edit the appliance changes this record. */
    IrAppDetailsPage: { appliance: IrAppliance; home: RemotesHome };
  }
}

/** What an appliance's remote is, and the ways to change and delete it. */
@Component({
  selector: 'page-ir-app-details',
  imports: [
    ActionButton,
    IonButton,
    IonContent,
    IonList,
    IonListHeader,
    PageHeader,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="visit()?.appliance?.name ?? ''">
      <ion-button class="text" (click)="goToEdit()">{{ 'common.edit' | translate }}</ion-button>
    </ui-page-header>
    <ion-content>
      @if (visit(); as visit) {
        @let appliance = visit.appliance;
        <ion-list>
          <ion-list-header>{{ 'IrAppDetailsPage.details' | translate }}</ion-list-header>
          <ui-row [label]="'IrAppDetailsPage.name' | translate" [value]="appliance.name" />
          <ui-row
            [label]="'IrAppDetailsPage.paired' | translate"
            [value]="appliance.paired_ud?.device_name"
          />
          <ui-row [label]="'IrAppDetailsPage.type' | translate" [value]="appliance.type" />
          <ui-row [label]="'IrAppDetailsPage.brand' | translate" [value]="appliance.brand" />
          <ui-row [label]="'IrAppDetailsPage.home' | translate" [value]="visit.home.display_name" />
          <ui-row [label]="'IrAppDetailsPage.room' | translate" [value]="appliance.room_id?.name" />
        </ion-list>
        <ui-action-button
          [label]="'IrAppDetailsPage.change' | translate"
          [busy]="looking.busy() || contact.busy()"
          (click)="testConnection()"
        />
        <p class="quiet">{{ 'IrAppDetailsPage.changeText' | translate }}</p>
        <ui-action-button
          kind="danger"
          [label]="'IrAppDetailsPage.delete' | translate"
          (click)="deleteIr()"
        />
      }
    </ion-content>
  `,
  styles: `
    p {
      margin: 0 0 var(--space-6);
      font: var(--type-small);
      text-align: center;
    }
  `,
})
export class IrAppDetailsPage {
  protected readonly visit = visitOf('IrAppDetailsPage');
  private readonly ds = inject(DataService);
  private readonly kept = inject(KeptRemotes);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly confirmThen = confirmThen();
  protected readonly looking = oneRequest();
  protected readonly contact = reachTest();
  private devicesInfo?: Record<string, DeviceInfo>;

  protected goToEdit() {
    const { appliance, home } = this.visit()!;
    void this.navCtrl.push('EditIrAppPage', { appliance, home_id: home._id ?? '' });
  }

  /** Only a blaster that answers can try out what the appliance obeys. */
  protected testConnection() {
    const { appliance, home } = this.visit()!;
    if (!blasterOf(appliance)?.device_name)
      return this.say.alert('IrAppDetailsPage.unpaired', 'IrAppDetailsPage.unpairedText');
    if (this.devicesInfo) return this.test(appliance);
    const known = (list: RoomsDeviceList) => {
      this.devicesInfo = infosOf(list);
      if (this.navCtrl.isAt('IrAppDetailsPage')) this.test(appliance);
    };
    this.looking.send<RoomsDeviceList>(
      (ok, err) =>
        this.ds.getSboards(home._id ?? '', ok, err, false, 'room,swappliance,wubodevice'),
      known,
    );
  }

  private test(appliance: IrAppliance) {
    const { wd_id, device_name: device } = blasterOf(appliance)!;
    this.contact.start(wd_id, this.devicesInfo?.[wd_id], (answers) => {
      if (answers) this.goToConfigureRemote(appliance);
      else
        this.say.alert('IrAppDetailsPage.unreachable', 'IrAppDetailsPage.unreachableText', {
          device,
        });
    });
  }

  private goToConfigureRemote(appliance: IrAppliance) {
    const { name, type, brand, remote_codeset: codeset, stb_provider_id } = appliance;
    const { wd_id: device, _id: ud } = blasterOf(appliance)!;
    void this.navCtrl.push('ConfigureRemotePage', {
      mode: 'edit',
      _id: remoteId(appliance),
      name,
      type,
      home_id: this.visit()!.home._id ?? '',
      device,
      ud,
      ...(brand && { brand }),
      ...(codeset !== undefined && { codeset }),
      ...(stb_provider_id && { stb_provider_id }),
      // It takes what was chosen.
      appliance,
    });
  }

  protected deleteIr() {
    const { appliance, home } = this.visit()!;
    const id = remoteId(appliance);
    void this.confirmThen(
      {
        head: 'IrAppDetailsPage.sure',
        text: 'IrAppDetailsPage.sureText',
        cancel: 'common.no',
        ok: 'common.delete',
      },
      (ok, err) => this.ds.postDeleteIrApp({ id }, ok, err),
      async () => {
        this.say.toast('IrAppDetailsPage.deleted');
        await this.kept.drop(home._id ?? '', id);
        if (this.navCtrl.isAt('IrAppDetailsPage'))
          await this.navCtrl.navigateRoot('ProfilePage', { select: 'remotes' });
      },
    );
  }
}
