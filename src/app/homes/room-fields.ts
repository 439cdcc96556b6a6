/*
 * Form fields for a room's name and type, whose values the parent owns through two-way bindings.
 * The parent also supplies the map of types from which the choices are computed.
 */
import { Component, computed, input, model } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Field } from '../ui/field';
import { Select } from '../ui/select';

/** The name and type of a room. */
@Component({
  selector: 'homes-room-fields',
  imports: [Field, IonList, IonListHeader, Select, TranslatePipe],
  template: `
    <ion-list>
      <ion-list-header>{{ heading() }}</ion-list-header>
      <ui-field
        autocapitalize="words"
        enterKeyHint="done"
        [label]="'CreateRoomPage.roomName' | translate"
        [(value)]="name"
      />
      <ui-select
        translateLabels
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
  /** Dictionary keys by room type. */
  readonly types = input.required<Readonly<Record<string, string>>>();
  /**
   * Both start empty and pass the user's input to the parent unchecked.
   */
  readonly name = model('');
  readonly type = model('');

  /**
   * The map's key becomes the value and its text the label: the entry Bedroom gives { label:
   * 'CreateRoomPage.bedroom', value: 'Bedroom' }.
   */
  protected readonly choices = computed(() =>
    Object.entries(this.types()).map(([value, label]) => ({ label, value })),
  );
}
