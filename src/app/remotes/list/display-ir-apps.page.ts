/*
 * Lists the appliances of the current home and leads to their details or to the setup of a new
 * one. The template tells three states of the list apart: not there yet, empty and filled. Tapping
 * a row passes on only the id, from which the details page finds the appliance itself. The button
 * for adding is left out for the demo user.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { addCircle } from 'ionicons/icons';
import { homeRecords } from '../../core/homes/home-records';
import { HomesState } from '../../core/homes/homes-state';
import { splitMarkedText } from '../../core/language/text-pieces';
import { IrAppliance } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { LocalService } from '../../core/storage/local.service';
import { FloatingButton } from '../../ui/floating-button';
import { EmptyState } from '../../ui/empty-state';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { Row } from '../../ui/row';
import { remoteAdder } from './remote-adder';

/** Manages the remotes of the current home. */
@Component({
  selector: 'page-display-ir-apps',
  imports: [
    FloatingButton,
    EmptyState,
    IonContent,
    IonIcon,
    IonList,
    IonListHeader,
    PageHeader,
    DataStatusRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'DisplayIrAppsPage.remotes' | translate" />
    <ion-content>
      @let appliances = remotes.value()?.appliances;
      @if (appliances?.length === 0) {
        <ui-empty-state [heading]="'DisplayIrAppsPage.noRemotes' | translate">
          {{ 'DisplayIrAppsPage.new' | translate }}
          <ol>
            <li>
              @for (piece of splitMarkedText('DisplayIrAppsPage.tap' | translate); track $index) {
                @if (piece.tag) {
                  <ion-icon aria-hidden="true" [icon]="addCircle" />
                } @else {
                  <span>{{ piece.text }}</span>
                }
              }
            </li>
            <li>{{ 'DisplayIrAppsPage.enterRoom' | translate }}</li>
            <li>{{ 'DisplayIrAppsPage.selectDevice' | translate }}</li>
            <li>{{ 'DisplayIrAppsPage.tapNext' | translate }}</li>
          </ol>
        </ui-empty-state>
      } @else {
        <ion-list>
          @if (appliances) {
            <ion-list-header>
              @if (homes.current()?.display_name; as name) {
                {{ 'DisplayIrAppsPage.allIn' | translate: { name } }}
              } @else {
                {{ 'DisplayIrAppsPage.all' | translate }}
              }
            </ion-list-header>
          }
          @for (appliance of appliances; track appliance._id) {
            <ui-row
              opens="page"
              [label]="appliance.name"
              [description]="appliance.room_id?.name"
              (click)="goToDetails(appliance)"
            />
          }
          <ui-data-status-row [data]="remotes" />
        </ion-list>
      }
      @if (!isDemoUser) {
        <ui-floating-button
          slot="fixed"
          [label]="'RemotePage.add' | translate"
          (click)="addRemote()"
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
  /**
   * A template reaches only members of its class, so the imported function and the icon are
   * repeated as fields.
   */
  protected readonly splitMarkedText = splitMarkedText;
  protected readonly addCircle = addCircle;
  protected readonly homes = inject(HomesState);
  /**
   * The value is undefined until a list has arrived. The template compares the length with 0, so a
   * missing list is not taken for an empty one: it shows the status row without a header, and the
   * instructions appear only once the home is known to have no remotes.
   */
  protected readonly remotes = homeRecords(['remotes']).remotes;
  private readonly navCtrl = inject(NavService);
  /**
   * Asked once, when the page is created, so the button does not follow a later change of user.
   */
  protected readonly isDemoUser = inject(LocalService).isDemoUser();
  /**
   * The name tells remoteAdder which page must still be in front when the devices have loaded, and
   * makes it push CreateIrAppPage without remotes_tab. The call belongs in an initializer because
   * remoteAdder injects services.
   */
  protected readonly addRemote = remoteAdder('DisplayIrAppsPage');

  protected goToDetails = ({ _id: id }: IrAppliance) =>
    void this.navCtrl.push('IrAppDetailsPage', { id });
}
