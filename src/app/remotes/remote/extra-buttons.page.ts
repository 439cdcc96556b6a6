import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { searchOutline } from 'ionicons/icons';
import { KeySender } from '../../core/infrared/key-sender';
import { CommMode } from '../../core/infrared/key-signal';
import { DeviceInfo } from '../../core/model/device';
import { Codeset } from '../../core/model/infrared';
import { visitOf } from '../../core/pages/visit';
import { Field } from '../../ui/field';
import { PageHeader } from '../../ui/page-header';
import { RemoteLayout, RemoteRow } from '../../ui/remote/remote-layout';
import { namesLike } from './key-names';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    ExtraButtonsPage: {
      /** The names of the keys, in their order. */
      extra_buttons: string[];
      /** Its first element is the codeset; nothing before it was read. */
      data: Codeset[] | null | undefined;
      /** The blaster's own id and that of its record. */
      device_id: string;
      sb_id: string;
      ir_app_id: string;
      comm_mode: CommMode;
      /** The blasters by their own ids; the home network needs them. */
      devicesInfo?: Record<string, Partial<DeviceInfo>> | undefined;
    };
  }
}

/** Every key of a remote but the digits, by the names in its codeset. */
@Component({
  selector: 'page-extra-buttons',
  imports: [Field, IonContent, PageHeader, RemoteLayout, TranslatePipe],
  template: `
    <ui-page-header [title]="'ExtraButtonsPage.title' | translate" />
    <ion-content class="narrow">
      <ui-field
        autocomplete="on"
        enter="done"
        [icon]="searchOutline"
        [label]="'ExtraButtonsPage.search' | translate"
        [(value)]="sought"
      />
      <ui-remote-layout [rows]="rows()" />
    </ion-content>
  `,
})
export class ExtraButtonsPage {
  private readonly visit = visitOf('ExtraButtonsPage');
  private readonly sender = inject(KeySender);
  protected readonly searchOutline = searchOutline;
  protected readonly sought = signal('');
  protected readonly rows = computed((): RemoteRow[] =>
    namesLike(this.visit()?.extra_buttons ?? [], this.sought())
      .filter((name) => !/^\d$/.test(name))
      .map((name) => [{ label: name, press: () => this.triggerIr(name) }]),
  );

  private triggerIr(key: string) {
    const { data, device_id: device, sb_id, ir_app_id, comm_mode, devicesInfo } = this.visit()!;
    const codeset = data?.[0];
    if (!codeset) return;
    const remote = {
      ir_app: ir_app_id,
      device,
      userdevice: sb_id,
      codesetId: codeset._id,
      codeset,
      info: devicesInfo?.[device],
    };
    void this.sender.press(remote, key, comm_mode);
  }
}
