/*
 * Shows one appliance as rows of text and leads on to editing it, configuring its remote or
 * deleting it. Title and rows derive from the appliance whose id is in the page's parameters.
 * Configuring first tests the connection to the paired blaster and goes on only if it is
 * reachable. Deleting takes the schedules first, then the appliance in the cloud, then the local
 * record, each step only after the one before has succeeded.
 */
import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ScheduleRemoval } from '../../core/automation/schedule-removal';
import { reachabilityTest } from '../../core/devices/reachability-test';
import { confirmAndSend } from '../../core/dialogs/confirm-dialog';
import { Say } from '../../core/dialogs/say.service';
import { homeRecords } from '../../core/homes/home-records';
import { HomesState } from '../../core/homes/homes-state';
import { shownRecord } from '../../core/homes/shown-record';
import { applianceTypeName } from '../../core/infrared/appliance-types';
import { blasterOf } from '../../core/infrared/key-signal';
import { onNotFound } from '../../core/model/http-error';
import { IrAppliance } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { pageParams } from '../../core/pages/page-params';
import { DataService } from '../../core/rest/data.service';
import { ActionButton } from '../../ui/action-button';
import { DetailsPage } from '../../ui/details-page';

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** The id of an appliance of the current home. */
    IrAppDetailsPage: { id: string };
  }
}

/** Shows an appliance's details, with actions to change its remote and to delete it. */
@Component({
  selector: 'page-ir-app-details',
  imports: [ActionButton, DetailsPage, TranslatePipe],
  template: `
    <ui-details-page
      heading="IrAppDetailsPage.details"
      [title]="appliance()?.name ?? ''"
      [edit]="goToEdit"
      [rows]="rows()"
    >
      @if (appliance(); as appliance) {
        <ui-action-button
          [label]="'IrAppDetailsPage.change' | translate"
          [busy]="connectionTest.busy()"
          (click)="testConnection(appliance)"
        />
        <p class="quiet">{{ 'IrAppDetailsPage.changeText' | translate }}</p>
        <ui-action-button
          kind="danger"
          [label]="'IrAppDetailsPage.delete' | translate"
          (click)="deleteIr(appliance._id)"
        />
      }
    </ui-details-page>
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
  private readonly params = pageParams('IrAppDetailsPage');
  private readonly records = homeRecords(['remotes'], 60_000);
  /**
   * The id is passed as a function, so it is read from the parameters when needed and not just
   * once at creation.
   */
  protected readonly appliance = shownRecord(
    'IrAppDetailsPage',
    'remotes',
    () => this.params()?.id,
  );
  private readonly homes = inject(HomesState);
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly schedules = inject(ScheduleRemoval);
  private readonly confirmAndSend = confirmAndSend();
  protected readonly connectionTest = reachabilityTest();

  /**
   * While there is no appliance, the empty object leaves its values undefined but keeps the labels
   * in place. The type is translated only if there is one; the home's name does not depend on the
   * appliance.
   */
  protected readonly rows = computed(() => {
    const { name, paired_ud, type, brand, room_id } = this.appliance() ?? {};
    return [
      { label: 'IrAppDetailsPage.name', value: name },
      { label: 'IrAppDetailsPage.paired', value: paired_ud?.device_name },
      {
        label: 'IrAppDetailsPage.type',
        value: type && this.say.translate(applianceTypeName(type)),
      },
      { label: 'IrAppDetailsPage.brand', value: brand },
      { label: 'IrAppDetailsPage.home', value: this.homes.current()?.display_name },
      { label: 'IrAppDetailsPage.room', value: room_id?.name },
    ];
  });

  /**
   * An arrow function, because the template hands it over as a value through [edit]; a method
   * passed that way would lose its this.
   */
  protected goToEdit = () => {
    const id = this.appliance()?._id;
    if (id) void this.navCtrl.push('EditIrAppPage', { id });
  };

  /** Codesets can only be tried out if the blaster is reachable. */
  protected testConnection(appliance: IrAppliance) {
    // The name decides, not the blaster itself: without a pairing it is undefined, and a paired
    // blaster without a name is treated the same way. The message about an unreachable device
    // needs that name.
    const { wd_id = '', device_name: device } = blasterOf(appliance) ?? {};
    if (!device)
      return this.say.alert('IrAppDetailsPage.unpaired', 'IrAppDetailsPage.unpairedText');
    // Looked up by the blaster's wd_id in the list loaded with the remotes. It may be undefined,
    // and the test is started with that.
    const info = this.records.remotes.value()?.devices?.[wd_id];
    this.connectionTest.start(wd_id, info, (isReachable) => {
      if (isReachable) void this.navCtrl.push('ConfigureRemotePage', { id: appliance._id });
      else
        this.say.alert('IrAppDetailsPage.unreachable', 'IrAppDetailsPage.unreachableText', {
          device,
        });
    });
  }

  protected deleteIr(id: string) {
    void this.confirmAndSend(
      {
        head: 'IrAppDetailsPage.sure',
        text: 'IrAppDetailsPage.sureText',
        cancel: 'common.no',
        ok: 'common.delete',
      },
      async (ok, err) => {
        // The order matters: were the appliance deleted first and the removal of its schedules
        // then failed, they would stay behind for a remote that is gone. If the removal fails, err
        // ends the request and the appliance is kept.
        if (await this.schedules.removeOfRemote(id)) this.ds.postDeleteIrApp({ id }, ok, err);
        else err();
      },
      () => {
        this.say.toast('IrAppDetailsPage.deleted');
        // This closes the page.
        this.records.change('remotes', id);
      },
      onNotFound(() => this.records.refresh(['remotes'])),
    );
  }
}
