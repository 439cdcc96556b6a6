import { Component, inject, input, OnInit, output, signal } from '@angular/core';
import type { AlertInput } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { ellipseOutline, radioButtonOn, refreshOutline } from 'ionicons/icons';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { WifiPasswords } from '../core/help/wifi-passwords';
import { oneRun } from '../core/pages/attempts';
import { timedAttempts } from '../core/pages/timed-attempt';
import { ActionButton } from '../ui/action-button';
import { Row } from '../ui/row';
import { AccessPoint } from './access-point';
import { ChosenNetwork } from './device-config';
import { FoundNetwork, foundNetworks } from './found-networks';

/** How often the device looks around by itself. */
const automaticScans = 2;

/** Lets the user choose the home's Wi-Fi among those that the new device finds, and asks for its password. */
@Component({
  selector: 'app-network-choice',
  imports: [ActionButton, IonButton, IonIcon, IonList, IonSpinner, Row, TranslatePipe],
  template: `
    <div class="ways">
      <button type="button" class="link" (click)="enter()">
        {{ 'NetworkChoice.notHere' | translate }}
      </button>
      <ion-button color="light" (click)="scan()">
        <ion-icon
          slot="start"
          aria-hidden="true"
          [class.turning]="scanning()"
          [icon]="icons.refreshOutline"
        />
        {{ 'NetworkChoice.scan' | translate }}
      </ion-button>
    </div>
    @if (scanning()) {
      <p class="quiet" role="status">
        <ion-spinner aria-hidden="true" />
        {{ 'NetworkChoice.scanning' | translate }}
      </p>
    } @else if (unreadable()) {
      <p class="quiet" role="status">{{ 'NetworkChoice.unreadable' | translate }}</p>
      <ui-action-button
        kind="other"
        [label]="'NetworkChoice.enter' | translate"
        (click)="enter()"
      />
    } @else if (networks().length) {
      <ion-list>
        @for (network of networks(); track network.ssid) {
          <ui-row
            opens="action"
            [icon]="network === marked() ? icons.radioButtonOn : icons.ellipseOutline"
            [label]="network.ssid"
            (click)="choose(network)"
          >
            <svg slot="end" viewBox="0 0 24 24" aria-hidden="true" [class]="network.strength">
              <path class="outer" d="M2.6 9.6a13.3 13.3 0 0 1 18.8 0" />
              <path class="middle" d="M5.8 12.9a8.8 8.8 0 0 1 12.4 0" />
              <path d="M8.9 16.1a4.4 4.4 0 0 1 6.2 0" />
              <path d="M12 19.4v.01" />
            </svg>
          </ui-row>
        }
      </ion-list>
    }
  `,
  styleUrl: './network-choice.scss',
})
export class NetworkChoice implements OnInit {
  /** The device that looks for networks. */
  readonly device = input.required<string>();
  readonly chosen = output<ChosenNetwork>();
  protected readonly icons = { ellipseOutline, radioButtonOn, refreshOutline };
  protected readonly networks = signal<FoundNetwork[]>([]);
  protected readonly scanning = signal(false);
  protected readonly unreadable = signal(false);
  /** The one whose password the user is asked for. */
  protected readonly marked = signal<FoundNetwork | undefined>(undefined);
  private readonly accessPoint = inject(AccessPoint);
  private readonly alert = inject(AlertService);
  private readonly passwords = inject(WifiPasswords);
  private readonly say = inject(Say);
  private readonly start = timedAttempts();
  private network_scan_count = 0;

  ngOnInit() {
    this.scan(true);
  }

  protected scan(isAutomatic = false) {
    const attempt = this.start();
    this.scanning.set(true);
    this.accessPoint.ask<unknown>('/scan_networks', this.device()).then(
      attempt.only((reply) => {
        if (isAutomatic) this.network_scan_count++;
        this.scanning.set(false);
        const found = foundNetworks(reply);
        this.unreadable.set(found === 'unreadable');
        if (found === 'unreadable') return this.networks.set([]);
        if (found) this.networks.set(found);
        // The first look of a device that has just started may come too early.
        if (!isAutomatic || found?.length !== 0) return;
        this.scanning.set(true);
        if (this.network_scan_count < automaticScans)
          setTimeout(
            attempt.only(() => this.scan(true)),
            3000,
          );
      }),
      attempt.only(() => this.scanning.set(false)),
    );
  }

  protected readonly choose = oneRun(async (network: FoundNetwork) => {
    const { ssid: name } = network;
    this.marked.set(network);
    const typed = await this.prompt('NetworkChoice.password', 'NetworkChoice.passwordText', [
      this.passwordField(this.passwords.saved(name)),
    ]);
    const password = typed && this.passwords.trimmed(typed.password);
    if (password) this.passwords.save(name, password);
    if (password !== undefined) await this.confirm({ name, password });
    this.marked.set(undefined);
  });

  protected readonly enter = oneRun(async () => {
    const typed = await this.prompt('NetworkChoice.details', 'NetworkChoice.detailsText', [
      { name: 'ssid', type: 'text', placeholder: this.say.text('NetworkChoice.ssid') },
      this.passwordField(),
    ]);
    if (!typed) return;
    const [name, password] = [typed.ssid.trim(), typed.password.trim()];
    if (!name) return this.say.alert('NetworkChoice.invalid', 'NetworkChoice.invalidText');
    if (this.passwords.fits(password)) await this.confirm({ name, password });
  });

  private confirm = (network: ChosenNetwork) =>
    this.passwords.confirm(() => this.chosen.emit(network));

  private passwordField = (value = ''): AlertInput => ({
    name: 'password',
    type: 'password',
    placeholder: this.say.text('NetworkChoice.password'),
    value,
  });

  /** What the user typed; nothing when he thought better of it. */
  private async prompt(head: string, text: string, fields: AlertInput[]) {
    const { say } = this;
    let typed: { ssid: string; password: string } | undefined;
    const prompt = await this.alert.showPrompt<{ ssid: string; password: string }>(
      say.text(head),
      say.text(text),
      fields,
      say.text('common.cancel'),
      () => undefined,
      say.text('common.okay'),
      (values) => void (typed = values),
    );
    await prompt.onDidDismiss();
    return typed;
  }
}
