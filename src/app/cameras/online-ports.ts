import { Component, input, model } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Field } from '../ui/field';
import { Connection } from './connection';

/** The list of what leads to a camera from outside; last are the ports that the home's router forwards to it. */
@Component({
  selector: 'cameras-online-ports',
  imports: [Field, IonList, TranslatePipe],
  template: `
    <ion-list>
      <ng-content />
      @if (used()) {
        <ui-field
          inputMode="numeric"
          [label]="'CameraConnection.onlinePort' | translate"
          [value]="connection().onlinePort"
          (valueChange)="set({ onlinePort: $event })"
        />
        <ui-field
          inputMode="numeric"
          [label]="'CameraConnection.onlineHttpPort' | translate"
          [value]="connection().onlineHttpPort"
          (valueChange)="set({ onlineHttpPort: $event })"
        />
      }
    </ion-list>
  `,
})
export class OnlinePorts {
  /** Whether the camera is reached from outside at all. */
  readonly used = input(false);
  readonly connection = model.required<Connection>();

  protected set = (change: Partial<Connection>) =>
    this.connection.update((known) => ({ ...known, ...change }));
}
