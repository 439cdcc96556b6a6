import { Component, input, model } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Field } from '../ui/field';
import { CameraConnection } from './camera-connection';

/** The list of what leads to a camera from outside; last are the ports that the home's router forwards to it. */
@Component({
  selector: 'cameras-online-ports',
  imports: [Field, IonList, TranslatePipe],
  template: `
    <ion-list>
      <ng-content />
      @if (isUsed()) {
        <ui-field
          inputMode="numeric"
          [label]="'CameraConnection.onlinePort' | translate"
          [value]="connection().onlinePort"
          (valueChange)="update({ onlinePort: $event })"
        />
        <ui-field
          inputMode="numeric"
          [label]="'CameraConnection.onlineHttpPort' | translate"
          [value]="connection().onlineHttpPort"
          (valueChange)="update({ onlineHttpPort: $event })"
        />
      }
    </ion-list>
  `,
})
export class OnlinePorts {
  /** Whether the camera is reached from outside at all. */
  readonly isUsed = input(false);
  readonly connection = model.required<CameraConnection>();

  protected update = (change: Partial<CameraConnection>) =>
    this.connection.update((connection) => ({ ...connection, ...change }));
}
