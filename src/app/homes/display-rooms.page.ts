import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeRoomGroup, Room } from '../core/model/home';
import { NavService } from '../core/pages/nav.service';
import { onEntry } from '../core/pages/on-entry';
import { reading } from '../core/pages/reading';
import { onReturn } from '../core/pages/when-online';
import { whileAlive } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { AddButton } from '../ui/add-button';
import { PageHeader } from '../ui/page-header';
import { ReadingRow } from '../ui/reading-row';
import { Row } from '../ui/row';

@Component({
  selector: 'page-display-rooms',
  imports: [
    AddButton,
    IonContent,
    IonList,
    IonListHeader,
    PageHeader,
    ReadingRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'DisplayRoomsPage.title' | translate" backTo="/app/settings" />
    <ion-content>
      <ion-list>
        @if (home(); as home) {
          <ion-list-header>
            {{ 'DisplayRoomsPage.roomsIn' | translate }}{{ home.name }}
          </ion-list-header>
          @for (room of home.rooms; track room._id) {
            <ui-row opens="page" [label]="room.name" (click)="goToRoomDetails(room, home)" />
          }
        }
        <ui-reading-row [of]="homes" [count]="home()?.rooms?.length ?? 0" />
      </ion-list>
      <ui-add-button
        slot="fixed"
        [label]="'CreateRoomPage.title' | translate"
        (click)="goToCreateRoom()"
      />
    </ion-content>
  `,
})
export class DisplayRoomsPage {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);
  protected readonly homes = reading<HomeRoomGroup[]>((ok, err) =>
    this.ds.getUserRooms(ok, err, false),
  );
  /** The home in use, or none. */
  protected readonly home = computed(() =>
    this.homes.value()?.find(({ home_id }) => home_id === this.local.getCurrentHome()),
  );

  constructor() {
    // On every entry: the pages opened from here create, rename and delete rooms.
    onEntry(() => this.homes.load());
    whileAlive('__entered_home', () => this.homes.load());
    onReturn(() => this.homes.load());
  }

  protected goToRoomDetails = (room: Room, { home_id: home }: HomeRoomGroup) =>
    this.navCtrl.push('RoomDetailsPage', { room, home });

  protected goToCreateRoom() {
    const home = this.home();
    void this.navCtrl.push('CreateRoomPage', { userRoomsData: home ? [home] : [] });
  }
}
