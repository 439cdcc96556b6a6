/*
 * Adds a room to the home that was current when the page was created. The button needs both a name
 * and a type; registerRoom then checks the name, hands both values to the creation helper, and on
 * success closes the page towards the list of rooms.
 */
import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { createRoomOnce } from '../core/homes/create-room-once';
import { pageCloser } from '../core/pages/page-closer';
import { LocalService } from '../core/storage/local.service';
import { FormPage } from '../ui/form-page';
import { HomeRooms } from './home-rooms';
import { RoomFields } from './room-fields';
import { roomNameValidator } from './room-name-validator';
import { newRoomTypes } from './room-types';

@Component({
  selector: 'ib-page-createRoom',
  imports: [FormPage, RoomFields, TranslatePipe],
  template: `
    <ui-form-page
      backTo="/app/settings/DisplayRoomsPage"
      [title]="'CreateRoomPage.title' | translate"
      [submitLabel]="'CreateRoomPage.title' | translate"
      [canSubmit]="!!name() && !!type()"
      [busy]="creation.busy()"
      (submitted)="registerRoom()"
    >
      <homes-room-fields
        [heading]="'CreateRoomPage.new' | translate"
        [types]="types"
        [(name)]="name"
        [(type)]="type"
      />
    </ui-form-page>
  `,
})
export class CreateRoomPage {
  protected readonly types = newRoomTypes;
  protected readonly name = signal('');
  /**
   * Empty at first, so no type is preselected and the form cannot be submitted until the user
   * picks one.
   */
  protected readonly type = signal('');
  /** Fixed, as another home may become the current one while the page is open. */
  private readonly homeId = inject(LocalService).getCurrentHome() ?? '';
  /**
   * Has to stay below homeId, as fields are initialized in order and this one reads it.
   */
  protected readonly creation = createRoomOnce(this.homeId);
  private readonly rooms = inject(HomeRooms);
  private readonly say = inject(Say);
  private readonly leave = pageCloser('CreateRoomPage', 'DisplayRoomsPage');
  private readonly isValidName = roomNameValidator();

  protected registerRoom() {
    const name = this.name();
    // Without a current home homeId is an empty string and nothing is sent. That test comes first,
    // so the name is not even checked then.
    if (!this.homeId || !this.isValidName(name)) return;
    this.creation.send({ name, room_type: this.type() }, () => {
      // The toast depends on the home being loaded in HomeRooms; the page closes either way.
      if (this.rooms.home()) this.say.toast('CreateRoomPage.added');
      return this.leave();
    });
  }
}
