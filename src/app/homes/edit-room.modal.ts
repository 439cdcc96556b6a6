import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { onNotFound } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { ActionButton } from '../ui/action-button';
import { ModalHeader } from '../ui/modal-header';
import { HomeRooms } from './home-rooms';
import { RoomFields } from './room-fields';
import { roomNameValidator } from './room-name-validator';
import { roomTypes, roomTypeText } from './room-types';

@Component({
  selector: 'page-edit-room',
  imports: [ActionButton, IonContent, ModalHeader, RoomFields, TranslatePipe],
  template: `
    <ui-modal-header [title]="'EditRoomPage.title' | translate: { name: name() }" />
    <ion-content class="narrow">
      <homes-room-fields
        [heading]="'EditRoomPage.details' | translate"
        [types]="types()"
        [name]="name()"
        [type]="type()"
        (nameChange)="newName.set($event)"
        (typeChange)="newType.set($event)"
      />
      <ui-action-button
        [label]="'EditRoomPage.update' | translate"
        [disabled]="newName() === undefined && newType() === undefined"
        [busy]="saving.busy()"
        (click)="editRoom()"
      />
    </ion-content>
  `,
})
export class EditRoomPage {
  readonly id = input.required<string>();
  private readonly rooms = inject(HomeRooms);
  private readonly room = computed(() => this.rooms.list.find(this.id()));
  /** What the user has not touched stays as others may have changed it. */
  protected readonly newName = signal<string | undefined>(undefined);
  protected readonly newType = signal<string | undefined>(undefined);
  protected readonly name = computed(() => this.newName() ?? this.room()?.name ?? '');
  protected readonly type = computed(() => this.newType() ?? this.room()?.room_type ?? '');
  /** What the room is now can stay, also when it is none of them. */
  protected readonly types = computed(() => {
    const currentType = this.room()?.room_type;
    return currentType && !(currentType in roomTypes)
      ? { [currentType]: roomTypeText(currentType), ...roomTypes }
      : roomTypes;
  });
  protected readonly saving = exclusiveRequest();
  private readonly say = inject(Say);
  private readonly isValidName = roomNameValidator();
  private readonly close = modalCloser();

  protected editRoom() {
    if (!this.isValidName(this.name())) return;
    const id = this.id();
    this.saving.send(
      (ok, err) =>
        this.rooms.save(id, { name: this.newName(), room_type: this.newType() }, ok, err),
      () => {
        this.say.toast('EditRoomPage.success');
        return this.close();
      },
      onNotFound(() => {
        this.rooms.applyChange(id);
        void this.close();
      }),
    );
  }
}
