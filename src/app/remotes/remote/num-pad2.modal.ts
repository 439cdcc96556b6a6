/*
 * Shows a digit pad in a modal for the remote control it is given. The codeset decides which keys
 * are present, and each tap goes straight to the infrared sender without passing through
 * RemoteState, so power and fan speed are not tracked here.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { close } from 'ionicons/icons';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { IrSender } from '../../core/infrared/ir-sender';
import { keysOf, RemoteControl } from '../../core/infrared/key-signal';
import { ModalHeader } from '../../ui/modal-header';
import { createKey } from '../../ui/remote/remote-key';
import { RemoteLayout, RemoteRow } from '../../ui/remote/remote-layout';

/** A pad of digits, each sent when tapped. */
@Component({
  selector: 'page-num-pad2',
  imports: [IonContent, ModalHeader, RemoteLayout, TranslatePipe],
  template: `
    <ui-modal-header [title]="'NumPad2Page.title' | translate" />
    <ion-content class="narrow"><ui-remote-layout [rows]="rows()" /></ion-content>
  `,
})
export class NumPad2Page {
  readonly remote = input.required<RemoteControl>();
  private readonly irSender = inject(IrSender);
  private readonly close = modalCloser();

  protected readonly rows = computed((): RemoteRow[] => {
    const keys = keysOf(this.remote().codeset);
    // The small part of a remote that createKey is given here: whether a key has a code, and how
    // to send it.
    const source = {
      has: (key: string) => !!keys[key],
      press: (key: string) => this.irSender.press(this.remote(), key),
    };
    // Splits the text into characters that serve as both position and key name: '123' gives the
    // keys 1, 2 and 3 from left to right.
    const digits = (text: string) => Array.from(text, (digit) => createKey(source, digit));
    return [
      digits('123'),
      digits('456'),
      digits('789'),
      [
        createKey(source, 'DASH', { label: '--/-' }),
        createKey(source, '0'),
        { label: 'common.close', icon: close, press: () => this.close(0) },
      ],
    ];
  });
}
