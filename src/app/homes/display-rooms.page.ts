import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { newestOnly } from '../core/attempts';
import { DataService } from '../core/data.service';
import { LocalService } from '../core/local.service';
import { HomeRoomGroup, Room } from '../core/model/home';
import { NavService } from '../core/nav.service';
import { AddButton } from '../ui/add-button';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';

@Component({
  selector: 'page-display-rooms',
  imports: [AddButton, IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  template: `
    <ui-page-header [title]="'DisplayRoomsPage.title' | translate" backTo="/app/settings" />
    <ion-content>
      @for (home of shown(); track home.home_id) {
        <ion-list>
          <ion-list-header>
            {{ 'DisplayRoomsPage.roomsIn' | translate }}{{ home.name }}
          </ion-list-header>
          @for (room of home.rooms; track room._id) {
            <ui-row opens="page" [label]="room.name" (click)="goToRoomDetails(room, home)" />
          }
        </ion-list>
      }
      <ui-add-button
        slot="fixed"
        [label]="'CreateRoomPage.title' | translate"
        (click)="goToCreateRoom()"
      />
    </ion-content>
  `,
})
export class DisplayRoomsPage {
  /** The home in use, or none. */
  protected readonly shown = signal<HomeRoomGroup[]>([]);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);
  private readonly newest = newestOnly();

  /** Reads on every entry: the pages opened from here create, rename and delete rooms. */
  ionViewWillEnter() {
    const current = this.local.getCurrentHome();
    this.ds.getUserRooms(
      this.newest((homes: HomeRoomGroup[]) =>
        this.shown.set(homes.filter(({ home_id }) => home_id === current).slice(0, 1)),
      ),
      (failure) => console.info('Rooms not read', failure),
    );
  }

  protected goToRoomDetails = (room: Room, { home_id: home }: HomeRoomGroup) =>
    this.navCtrl.push('RoomDetailsPage', { room, home });

  protected goToCreateRoom = () =>
    this.navCtrl.push('CreateRoomPage', { userRoomsData: this.shown() });
}
