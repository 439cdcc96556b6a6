import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { addCircle } from 'ionicons/icons';
import { withId } from '../../core/help/own-id';
import { IrAppliance, IrAppliances } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { onEntry } from '../../core/pages/on-entry';
import { reading } from '../../core/pages/reading';
import { visitOf } from '../../core/pages/visit';
import { DataService } from '../../core/rest/data.service';
import { isWhole } from '../../core/rest/shape';
import { LocalService } from '../../core/storage/local.service';
import { AddButton } from '../../ui/add-button';
import { EmptyState } from '../../ui/empty-state';
import { PageHeader } from '../../ui/page-header';
import { ReadingRow } from '../../ui/reading-row';
import { Row } from '../../ui/row';
import { remoteAdder } from './add-remote';
import { KeptRemotes } from './kept-remotes';

/** The home to which remotes belong, as far as its opener knows it. */
export interface RemotesHome {
  _id: string | undefined;
  display_name?: string;
}

declare module '../../core/pages/page-records' {
  interface PageRecords {
    DisplayIrAppsPage: { home: RemotesHome; homeName?: string | undefined };
  }
}

/** The remotes of a home, to look after them, and the way to add one. */
@Component({
  selector: 'page-display-ir-apps',
  imports: [
    AddButton,
    EmptyState,
    IonContent,
    IonIcon,
    IonList,
    IonListHeader,
    PageHeader,
    ReadingRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'DisplayIrAppsPage.remotes' | translate" />
    <ion-content>
      @let shown = list.value();
      @if (shown?.length === 0) {
        <ui-empty-state [head]="'DisplayIrAppsPage.noRemotes' | translate">
          {{ 'DisplayIrAppsPage.new' | translate }}
          <ol>
            <li>
              {{ 'DisplayIrAppsPage.tap' | translate }}
              <ion-icon aria-hidden="true" [icon]="addCircle" />
              {{ 'DisplayIrAppsPage.tapText' | translate }}
            </li>
            <li>{{ 'DisplayIrAppsPage.enterRoom' | translate }}</li>
            <li>{{ 'DisplayIrAppsPage.selectDevice' | translate }}</li>
            <li>{{ 'DisplayIrAppsPage.tapNext' | translate }}</li>
          </ol>
        </ui-empty-state>
      } @else {
        <ion-list>
          @if (shown) {
            <ion-list-header>
              {{ 'DisplayIrAppsPage.all' | translate }}
              @if (visit()?.homeName; as name) {
                {{ 'DisplayIrAppsPage.in' | translate: { name } }}
              }
            </ion-list-header>
          }
          @for (appliance of shown; track appliance._id) {
            <ui-row
              opens="page"
              [label]="appliance.name"
              [description]="appliance.room_id?.name"
              (click)="goToDetails(appliance)"
            />
          }
          <ui-reading-row [of]="list" />
        </ion-list>
      }
      @if (!demoFlag) {
        <ui-add-button
          slot="fixed"
          [label]="'RemotePage.add' | translate"
          (click)="addRemote(home())"
        />
      }
    </ion-content>
  `,
  styles: `
    ol {
      margin: var(--space-3) 0 0;
      padding-inline-start: 20px;
      text-align: start;
    }
    li {
      padding: 4px 0;
    }
    ion-icon {
      vertical-align: -2px;
    }
  `,
})
export class DisplayIrAppsPage {
  protected readonly visit = visitOf('DisplayIrAppsPage');
  protected readonly addCircle = addCircle;
  private readonly ds = inject(DataService);
  private readonly kept = inject(KeptRemotes);
  private readonly navCtrl = inject(NavService);
  protected readonly demoFlag = inject(LocalService).isDemoUser();
  protected readonly addRemote = remoteAdder('DisplayIrAppsPage');

  protected readonly list = reading<IrAppliance[]>((ok, err) => {
    const home = this.home();
    const take = (answer: IrAppliances, origin?: 'server') => {
      const known = withId(answer.appliances, '_id');
      if (origin && isWhole(answer)) this.kept.keep(home, known);
      // The cache has never seen this home.
      if (!origin && !known.length) err();
      else ok(known);
    };
    this.ds.getIrAppliances(home, take, err);
  });

  constructor() {
    // On every entry: the pages opened from here add, change and delete remotes.
    onEntry(() => this.visit() && this.list.load());
    void this.recall();
  }

  protected home = () => this.visit()?.home._id ?? '';

  protected goToDetails = (appliance: IrAppliance) =>
    void this.navCtrl.push('IrAppDetailsPage', { appliance, home: this.visit()!.home });

  private async recall() {
    const home = this.home();
    const known = await this.kept.recall(home);
    if (known && !this.list.value() && home === this.home()) this.list.value.set(known);
  }
}
