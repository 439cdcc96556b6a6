import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { remoteId, withId } from '../../core/help/own-id';
import {
  CustomRemote,
  IrAppliance,
  IrApplianceInDetail,
  KeyGroup,
  RemoteShortcut,
} from '../../core/model/infrared';
import { oneRequest } from '../../core/pages/attempts';
import { NavService } from '../../core/pages/nav.service';
import { onEntry } from '../../core/pages/on-entry';
import { reading } from '../../core/pages/reading';
import { visitOf } from '../../core/pages/visit';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { PageHeader } from '../../ui/page-header';
import { ReadingRow } from '../../ui/reading-row';
import { Row } from '../../ui/row';
import { groupBoxes, shortcutKeyBoxes } from './key-boxes';
import { RemotesModals } from '../remotes.modals';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    RemotesListPage:
      | {
          /** Composes the home's custom remote, or changes the one that there is. */
          shortcuts?: false;
          list: IrAppliance[];
          home_id: string;
          isEdit?: CustomRemote<IrApplianceInDetail>;
        }
      | {
          /** Chooses the remote shortcuts of the dashboard, in its own list. */
          shortcuts: true;
          remote_shortcuts: RemoteShortcut[];
        };
  }
}

/** Picks keys of the home's remotes: for the custom remote, or for the dashboard. */
@Component({
  selector: 'page-remotes-list',
  imports: [IonButton, IonContent, IonList, PageHeader, ReadingRow, Row, TranslatePipe],
  template: `
    <ui-page-header [title]="'RemotesListPage.title' | translate">
      @if (!visit()?.shortcuts) {
        <ion-button class="text" [disabled]="saving.busy()" (click)="save()">
          {{ 'common.save' | translate }}
        </ion-button>
      }
    </ui-page-header>
    <ion-content>
      <ion-list>
        @for (appliance of shown(); track $index) {
          <ui-row
            opens="page"
            [label]="appliance.name"
            [value]="appliance.room_id?.name"
            (click)="goToKeysList(appliance)"
          />
        }
        @if (visit()?.shortcuts) {
          <ui-reading-row [of]="all" [count]="shown().length" />
        }
      </ion-list>
    </ion-content>
  `,
})
export class RemotesListPage {
  protected readonly visit = visitOf('RemotesListPage');
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly boxesOf = shortcutKeyBoxes();
  protected readonly saving = oneRequest();

  private readonly opened = computed(() => this.visit());
  protected readonly all = reading<IrAppliance[]>((ok, err) =>
    this.ds.getIrAppliances(
      this.local.getCurrentHome() ?? '',
      ({ appliances }) => ok(withId(appliances, '_id')),
      err,
    ),
  );
  protected readonly shown = computed(() => {
    const visit = this.visit();
    return (visit?.shortcuts ? this.all.value() : visit?.list) ?? [];
  });
  /** What is being composed; the record that the page was opened with stays as it is. */
  private readonly all_buttons = linkedSignal<KeyGroup[]>(() => {
    const visit = this.opened();
    const groups = (!visit?.shortcuts && visit?.isEdit?.buttons) || [];
    return groups.map(({ irapp, ...group }) => ({
      ...group,
      ...(irapp && { irapp: remoteId(irapp) }),
    }));
  });

  constructor() {
    onEntry(() => this.visit()?.shortcuts && this.all.load());
  }

  protected goToKeysList(appliance: IrAppliance) {
    const visit = this.visit()!;
    const boxes = visit.shortcuts
      ? this.boxesOf(appliance, visit.remote_shortcuts)
      : groupBoxes(this.groupOf(remoteId(appliance)));
    void this.modals.selectKeys(appliance, boxes);
  }

  private groupOf(irapp: string): KeyGroup {
    const groups = this.all_buttons();
    const known = groups.findLast((group) => group.irapp === irapp);
    if (known) return known;
    const added: KeyGroup = { irapp, keys: [] };
    this.all_buttons.set([...groups, added]);
    return added;
  }

  protected save() {
    const visit = this.visit();
    if (!visit || visit.shortcuts) return;
    const { isEdit, home_id } = visit;
    const buttons = this.all_buttons();
    const done = (text: string) => () => {
      this.say.toast(text);
      return this.navCtrl.leave('RemotesListPage');
    };
    if (!isEdit)
      return this.saving.send(
        (ok, err) => this.ds.postCreateCustomRemote({ home_id, name: '', buttons }, ok, err),
        done('RemotesListPage.created'),
      );
    const { _id, name = '' } = isEdit;
    const kept = buttons.filter(({ keys }) => keys.length);
    this.saving.send(
      (ok, err) => this.ds.postEditCustomRemote({ _id, home_id, name, buttons: kept }, ok, err),
      done('RemotesListPage.edited'),
    );
  }
}
