import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { ENVIRONMENT } from '../core/brand/environment';
import { Say } from '../core/dialogs/say.service';
import { CloudConnection } from '../core/rest/cloud-connection';

/** Checks the connection to the cloud when the user asks for it, and shows a toast when it is back. */
export function manualReconnect() {
  const cloud = inject(CloudConnection);
  const say = inject(Say);
  const name = inject(ENVIRONMENT).partner_meta?.partner_id ? 'App' : 'Wubo';
  const busy = signal(false);
  return {
    busy: busy.asReadonly(),
    async start() {
      if (busy()) return;
      busy.set(true);
      const status = await cloud.ping().finally(() => busy.set(false));
      if (status === 'online') say.toast('GoOnline.back', { name });
    },
  };
}

/** Stands in the header of a tab while the cloud cannot be reached. */
@Component({
  selector: 'ui-go-online',
  imports: [IonButton, IonSpinner, TranslatePipe],
  template: `
    <ion-button class="text" [disabled]="reconnect.busy()" (click)="reconnect.start()">
      @if (reconnect.busy()) {
        <ion-spinner name="dots" role="img" [attr.aria-label]="'common.goOnline' | translate" />
      } @else {
        {{ 'common.goOnline' | translate }}
      }
    </ion-button>
  `,
})
export class GoOnlineButton {
  protected readonly reconnect = manualReconnect();
}
