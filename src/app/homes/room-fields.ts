import { Component, computed, input, model } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Field } from '../ui/field';
import { Select } from '../ui/select';

/** What a room is called and what it is. */
@Component({
  selector: 'homes-room-fields',
  imports: [Field, IonList, IonListHeader, Select, TranslatePipe],
  template: `
    <ion-list>
      <ion-list-header>{{ heading() }}</ion-list-header>
      <ui-field
        capitals="words"
        enter="done"
        [label]="'CreateRoomPage.roomName' | translate"
        [(value)]="name"
      />
      <ui-select
        [label]="'CreateRoomPage.roomType' | translate"
        [choices]="choices()"
        [value]="type()"
        (chosen)="type.set($event)"
      />
    </ion-list>
  `,
})
export class RoomFields {
  readonly heading = input('');
  readonly types = input<string[]>([]);
  readonly name = model('');
  readonly type = model('');

  protected readonly choices = computed(() =>
    this.types().map((value) => ({ label: value, value })),
  );
}
