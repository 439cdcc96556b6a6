import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { reachTest } from '../../core/devices/reach-test';
import { confirmThen } from '../../core/dialogs/confirm-then';
import { Say } from '../../core/dialogs/say.service';
import { homeRecords } from '../../core/homes/home-records';
import { HomesState } from '../../core/homes/homes-state';
import { shownRecord } from '../../core/homes/shown-record';
import { typeName } from '../../core/infrared/appliance-types';
import { blasterOf } from '../../core/infrared/key-signal';
import { ifGone } from '../../core/model/http-error';
import { IrAppliance } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { visitOf } from '../../core/pages/visit';
import { DataService } from '../../core/rest/data.service';
import { ActionButton } from '../../ui/action-button';
import { PageHeader } from '../../ui/page-header';
import { Row } from '../../ui/row';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    /** The id of an appliance of the home in use. */
    IrAppDetailsPage: { id: string };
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
    <ui-page-header [title]="appliance()?.name ?? ''">
      @if (appliance(); as appliance) {
        <ion-button class="text" (click)="goToEdit(appliance._id)">
          {{ 'common.edit' | translate }}
        </ion-button>
      }
    </ui-page-header>
    <ion-content>
      @if (appliance(); as appliance) {
        <ion-list>
          <ion-list-header>{{ 'IrAppDetailsPage.details' | translate }}</ion-list-header>
          <ui-row [label]="'IrAppDetailsPage.name' | translate" [value]="appliance.name" />
          <ui-row
            [label]="'IrAppDetailsPage.paired' | translate"
            [value]="appliance.paired_ud?.device_name"
          />
          <ui-row
            [label]="'IrAppDetailsPage.type' | translate"
            [value]="typeName(appliance.type) | translate"
          />
          <ui-row [label]="'IrAppDetailsPage.brand' | translate" [value]="appliance.brand" />
          <ui-row
            [label]="'IrAppDetailsPage.home' | translate"
            [value]="homes.current()?.display_name"
          />
          <ui-row [label]="'IrAppDetailsPage.room' | translate" [value]="appliance.room_id?.name" />
        </ion-list>
        <ui-action-button
          [label]="'IrAppDetailsPage.change' | translate"
          [busy]="contact.busy()"
          (click)="testConnection(appliance)"
        />
        <p class="quiet">{{ 'IrAppDetailsPage.changeText' | translate }}</p>
        <ui-action-button
          kind="danger"
          [label]="'IrAppDetailsPage.delete' | translate"
          (click)="deleteIr(appliance._id)"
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
  private readonly visit = visitOf('IrAppDetailsPage');
  private readonly records = homeRecords(['remotes'], 60_000);
  protected readonly appliance = shownRecord('IrAppDetailsPage', 'remotes', () => this.visit()?.id);
  protected readonly homes = inject(HomesState);
  protected readonly typeName = typeName;
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly confirmThen = confirmThen();
  protected readonly contact = reachTest();

  protected goToEdit = (id: string) => void this.navCtrl.push('EditIrAppPage', { id });

  /** Only a blaster that answers can try out what the appliance obeys. */
  protected testConnection(appliance: IrAppliance) {
    const { wd_id = '', device_name: device } = blasterOf(appliance) ?? {};
    if (!device)
      return this.say.alert('IrAppDetailsPage.unpaired', 'IrAppDetailsPage.unpairedText');
    const info = this.records.remotes.value()?.devices?.[wd_id];
    this.contact.start(wd_id, info, (answers) => {
      if (answers) void this.navCtrl.push('ConfigureRemotePage', { id: appliance._id });
      else
        this.say.alert('IrAppDetailsPage.unreachable', 'IrAppDetailsPage.unreachableText', {
          device,
        });
    });
  }

  protected deleteIr(id: string) {
    void this.confirmThen(
      {
        head: 'IrAppDetailsPage.sure',
        text: 'IrAppDetailsPage.sureText',
        cancel: 'common.no',
        ok: 'common.delete',
      },
      (ok, err) => this.ds.postDeleteIrApp({ id }, ok, err),
      () => {
        this.say.toast('IrAppDetailsPage.deleted');
        // That makes the page leave.
        this.records.change('remotes', id);
      },
      ifGone(() => this.records.renew(['remotes'])),
    );
  }
}
