import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { Room } from '../core/model/home';
import { oneRequest } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { ModalHeader } from '../ui/modal-header';
import { RoomFields } from './room-fields';
import { roomNameCheck, roomTypes } from './room-name';

@Component({
  selector: 'page-edit-room',
  imports: [ActionButton, IonContent, ModalHeader, RoomFields, TranslatePipe],
  template: `
    <ui-modal-header [title]="('common.edit' | translate) + ' ' + name()" />
    <ion-content class="narrow">
      <homes-room-fields
        [heading]="'EditRoomPage.details' | translate"
        [types]="types"
        [(name)]="name"
        [(type)]="type"
        (nameChange)="touched.set(true)"
        (typeChange)="touched.set(true)"
      />
      <ui-action-button
        [label]="'EditRoomPage.update' | translate"
        [disabled]="!touched()"
        [busy]="saving.busy()"
        (click)="editRoom()"
      />
    </ion-content>
  `,
})
export class EditRoomPage {
  /** Shared with the page that opened the modal. */
  readonly room = input.required<Room>();
  protected readonly types = roomTypes;
  protected readonly name = linkedSignal(() => this.room().name);
  protected readonly type = linkedSignal(() => this.room().room_type);
  protected readonly touched = signal(false);
  protected readonly saving = oneRequest();
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly say = inject(Say);
  private readonly isNameFine = roomNameCheck();
  private readonly close = modalCloser();

  protected editRoom() {
    const changed = { name: this.name(), room_type: this.type() };
    if (!this.isNameFine(changed.name)) return;
    this.saving.send(
      (ok, err) => this.ds.postEditRoom({ room: this.room()._id, ...changed }, ok, err),
      () => {
        this.say.toast('EditRoomPage.success');
        Object.assign(this.room(), changed);
        this.events.publish('room-changed');
        return this.close();
      },
    );
  }
}
