/*
 * Lists the rooms held by HomeRooms and leads to the details of a room or to the page for a new
 * one. The page keeps no copy of the rooms: it reads the injected HomeRooms and asks it to reload
 * on entry, when a refresh is due, and when another home is entered while the page is shown. The
 * same list feeds the rows and the status row below them.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { onRefreshDue } from '../core/pages/refresh';
import { onAppEventWhileShown } from '../core/pages/on-app-event';
import { FloatingButton } from '../ui/floating-button';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { HomeRooms } from './home-rooms';

@Component({
  selector: 'page-display-rooms',
  imports: [
    DataStatusRow,
    FloatingButton,
    IonContent,
    IonList,
    IonListHeader,
    PageHeader,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'DisplayRoomsPage.title' | translate" backTo="/app/settings" />
    <ion-content>
      <ion-list>
        @if (rooms.home(); as home) {
          <ion-list-header>{{ 'DisplayRoomsPage.roomsIn' | translate: home }}</ion-list-header>
        }
        @for (room of rooms.list.value(); track room._id) {
          <ui-row opens="page" [label]="room.name" (click)="goToRoomDetails(room._id)" />
        }
        <ui-data-status-row [data]="rooms.list" />
      </ion-list>
      <ui-floating-button
        slot="fixed"
        [label]="'CreateRoomPage.title' | translate"
        (click)="goToCreateRoom()"
      />
    </ion-content>
  `,
})
export class DisplayRoomsPage {
  /**
   * The pages for creating and editing a room inject this class too, so rooms are looked up and
   * changed through it and not through this page.
   */
  protected readonly rooms = inject(HomeRooms);
  private readonly navCtrl = inject(NavService);

  constructor() {
    // On every entry, as the pages opened from here change the rooms.
    const reload = () => this.rooms.reload();
    onPageEnter(reload);
    onRefreshDue(reload);
    // Another home has other rooms, so the list must be loaded again although the user has not
    // left the page.
    onAppEventWhileShown('__entered_home', reload);
  }

  /**
   * Hands over the id and not the room object, which belongs to a list that is reloaded on the way
   * back.
   */
  protected goToRoomDetails = (id: string) => this.navCtrl.push('RoomDetailsPage', { id });
  protected goToCreateRoom = () => this.navCtrl.push('CreateRoomPage');
}
