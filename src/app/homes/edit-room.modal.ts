/*
 * Edits the name and type of one room in a modal. The room is looked up by id in the list of
 * HomeRooms and copied into a draft, which both fields change through edit. editRoom checks the
 * name and lets HomeRooms save only the changes of the draft; the modal closes on success and also
 * when the room turns out not to exist any more.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { onNotFound } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { formDraft } from '../core/pages/form-draft';
import { ActionButton } from '../ui/action-button';
import { ModalHeader } from '../ui/modal-header';
import { HomeRooms, RoomChanges } from './home-rooms';
import { RoomFields } from './room-fields';
import { roomNameValidator } from './room-name-validator';
import { roomTypes, roomTypeText } from './room-types';

@Component({
  selector: 'page-edit-room',
  imports: [ActionButton, IonContent, ModalHeader, RoomFields, TranslatePipe],
  template: `
    <ui-modal-header [title]="'EditRoomPage.title' | translate: draft()" />
    <ion-content class="narrow">
      <homes-room-fields
        [heading]="'EditRoomPage.details' | translate"
        [types]="types()"
        [name]="draft().name"
        [type]="draft().room_type"
        (nameChange)="edit({ name: $event })"
        (typeChange)="edit({ room_type: $event })"
      />
      <ui-action-button
        [label]="'EditRoomPage.update' | translate"
        [disabled]="!isTouched()"
        [busy]="saving.busy()"
        (click)="editRoom()"
      />
    </ion-content>
  `,
})
export class EditRoomPage {
  /**
   * A required input throws when read before it is set, so the fields below read it inside
   * functions and not directly.
   */
  readonly id = input.required<string>();
  private readonly rooms = inject(HomeRooms);
  private readonly room = computed(() => this.rooms.list.find(this.id()));
  /**
   * Both values become empty strings when the list has no such room, so the fields never receive
   * undefined.
   */
  protected readonly draft = formDraft(() => {
    const { name = '', room_type = '' } = this.room() ?? {};
    return { name, room_type };
  });
  /** Stays true when the user undoes the changes. */
  protected readonly isTouched = signal(false);
  /** The current type stays available even if it is not in the list. */
  protected readonly types = computed(() => {
    // A type missing from roomTypes is put before the known ones with its own text, so the
    // selection can still show it. A known type, or a room without one, gives roomTypes unchanged.
    const currentType = this.room()?.room_type;
    return currentType && !(currentType in roomTypes)
      ? { [currentType]: roomTypeText(currentType), ...roomTypes }
      : roomTypes;
  });
  protected readonly saving = exclusiveRequest();
  private readonly say = inject(Say);
  private readonly isValidName = roomNameValidator();
  private readonly close = modalCloser();

  /**
   * Serves both fields; each passes only its own key, so the other value in the draft is left
   * alone.
   */
  protected edit(changes: RoomChanges) {
    this.draft.change(changes);
    this.isTouched.set(true);
  }

  protected editRoom() {
    if (!this.isValidName(this.draft().name)) return;
    // Taken once, so that saving and the not-found case below deal with the same room.
    const id = this.id();
    this.saving.send(
      this.rooms.save(id, this.draft.changes()),
      () => {
        this.say.toast('EditRoomPage.success');
        return this.close();
      },
      onNotFound(() => {
        // Called with the id alone, as there are no changes to keep for a room that is gone. The
        // closing is not waited for.
        this.rooms.applyChange(id);
        void this.close();
      }),
    );
  }
}
