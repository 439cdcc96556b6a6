import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { confirmThen } from '../core/dialogs/confirm-then';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { Room } from '../core/model/home';
import { leaving } from '../core/pages/leaving';
import { visitOf } from '../core/pages/visit';
import { whileAlive } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { CacheStoreService } from '../core/storage/cache-store.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { HomesModals } from './homes.modals';

declare module '../core/pages/page-records' {
  interface PageRecords {
    RoomDetailsPage: { room: Room; home: string };
  }
}

@Component({
  selector: 'page-room-details',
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
    <ui-page-header [title]="visit()?.room?.name ?? ''">
      <ion-button class="text" (click)="goToEditRoom()">{{ 'common.edit' | translate }}</ion-button>
    </ui-page-header>
    <ion-content>
      @if (visit()?.room; as room) {
        <ion-list>
          <ion-list-header>{{ 'RoomDetailsPage.details' | translate }}</ion-list-header>
          <ui-row [label]="'RoomDetailsPage.name' | translate" [value]="room.name" />
          <ui-row [label]="'RoomDetailsPage.type' | translate" [value]="room.room_type" />
        </ion-list>
        <ui-action-button
          kind="danger"
          [label]="'RoomDetailsPage.delete' | translate"
          [busy]="confirmThen.busy()"
          (click)="deleteRoom()"
        />
      }
    </ion-content>
  `,
})
export class RoomDetailsPage {
  protected readonly visit = visitOf('RoomDetailsPage');
  private readonly ds = inject(DataService);
  private readonly ps = inject(CacheStoreService);
  private readonly events = inject(EventsService);
  private readonly modals = inject(HomesModals);
  private readonly say = inject(Say);
  private readonly leave = leaving('RoomDetailsPage');
  protected readonly confirmThen = confirmThen();

  constructor() {
    // Perhaps after the editor has closed.
    whileAlive('room-changed', () => this.visit.update((visit) => visit));
  }

  protected goToEditRoom = () => this.modals.editRoom(this.visit()!.room);

  protected deleteRoom() {
    const { room, home } = this.visit()!;
    void this.confirmThen(
      { head: 'RoomDetailsPage.sure', text: 'RoomDetailsPage.sureText', ok: 'common.delete' },
      (ok, err) => this.ds.postDeleteRoom({ room: room._id }, ok, err),
      () => {
        this.ps
          .removeADoc('room', home, room._id)
          .catch((error: unknown) => console.error('The room stays in the cache', error));
        this.events.publish('room-changed');
        this.say.toast('RoomDetailsPage.deleted');
        return this.leave();
      },
    );
  }
}
