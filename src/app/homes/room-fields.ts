import { Component, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { Field } from '../ui/field';

/** What a room is called and what it is. */
@Component({
  selector: 'homes-room-fields',
  imports: [Field, IonItem, IonList, IonListHeader, IonSelect, IonSelectOption, TranslatePipe],
  template: `
    <ion-list>
      <ion-list-header>{{ heading() }}</ion-list-header>
      <ui-field
        capitals="words"
        enter="done"
        [label]="'CreateRoomPage.roomName' | translate"
        [(value)]="name"
      />
      <ion-item>
        <ion-select
          interface="action-sheet"
          [label]="'CreateRoomPage.roomType' | translate"
          [cancelText]="'common.cancel' | translate"
          [value]="type()"
          (ionChange)="type.set($event.detail.value)"
        >
          @for (type of types(); track type) {
            <ion-select-option [value]="type">{{ type }}</ion-select-option>
          }
        </ion-select>
      </ion-item>
    </ion-list>
  `,
})
export class RoomFields {
  readonly heading = input('');
  readonly types = input<string[]>([]);
  readonly name = model('');
  readonly type = model('');
}
