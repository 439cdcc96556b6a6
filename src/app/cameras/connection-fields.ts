import { Component, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Field } from '../ui/field';
import { CameraConnection } from './camera-connection';

/** The camera's address on the LAN, and its credentials. */
@Component({
  selector: 'cameras-connection-fields',
  imports: [Field, IonItem, IonList, TranslatePipe],
  template: `
    @let current = connection();
    <ion-list>
      <ion-item>
        <div class="address" role="group" [attr.aria-label]="'CameraConnection.ip' | translate">
          <span>{{ 'CameraConnection.ip' | translate }}</span>
          <bdo dir="ltr">
            @for (part of current.ip; track $index) {
              <input
                inputmode="numeric"
                autocomplete="off"
                maxlength="3"
                [attr.aria-label]="'CameraConnection.ipPart' | translate: { part: $index + 1 }"
                [value]="part"
                (input)="setIpPart($index, $event.target)"
              />
            }
          </bdo>
        </div>
      </ion-item>
      <ui-field
        inputMode="numeric"
        [label]="'CameraConnection.port' | translate"
        [value]="current.port"
        (valueChange)="update({ port: $event })"
      />
      <ui-field
        [label]="'CameraConnection.user' | translate"
        [value]="current.user"
        (valueChange)="update({ user: $event })"
      />
      <ui-field
        type="password"
        autocomplete="new-password"
        [label]="'CameraConnection.password' | translate"
        [value]="current.password"
        (valueChange)="update({ password: $event })"
      />
      <ui-field
        inputMode="numeric"
        [label]="'CameraConnection.httpPort' | translate"
        [value]="current.httpPort"
        (valueChange)="update({ httpPort: $event })"
      />
    </ion-list>
  `,
  styles: `
    .address {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-1) var(--space-3);
    }
    bdo {
      display: flex;
      gap: 6px;
      margin-inline-start: auto;
    }
    input {
      width: 46px;
      height: var(--touch);
      padding: 0;
      border: 0;
      border-radius: 12px;
      background: var(--surface-key);
      font: inherit;
      color: inherit;
      text-align: center;
    }
  `,
})
export class ConnectionFields {
  readonly connection = model.required<CameraConnection>();

  protected update = (change: Partial<CameraConnection>) =>
    this.connection.update((connection) => ({ ...connection, ...change }));

  protected setIpPart(index: number, target: EventTarget | null) {
    const field = target as HTMLInputElement;
    if (Number(field.value) > 255) field.value = '255';
    this.update({ ip: this.connection().ip.with(index, field.value) });
  }
}
