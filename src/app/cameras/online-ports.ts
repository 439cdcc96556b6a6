import { Component, input, model } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Field } from '../ui/field';
import { CameraConnection } from './camera-connection';

/**
 * Settings for access from the internet: the projected content and the router's forwarded ports.
 */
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
  /** Whether the camera can be reached from the internet. */
  readonly isUsed = input(false);
  readonly connection = model.required<CameraConnection>();

  protected update = (change: Partial<CameraConnection>) =>
    this.connection.update((connection) => ({ ...connection, ...change }));
}
