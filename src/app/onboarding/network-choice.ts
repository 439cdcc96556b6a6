import { Component, inject, input, OnInit, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { promptDialog } from '../core/dialogs/prompt-dialog';
import { Say } from '../core/dialogs/say.service';
import { WifiPasswords } from '../core/devices/wifi-passwords';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { timedAttempts } from '../core/pages/timed-attempt';
import { ActionButton } from '../ui/action-button';
import { FoundNetwork, NetworkList } from '../ui/setup/network-list';
import { AccessPoint } from './access-point';
import { ChosenNetwork } from './device-config';
import { parseScannedNetworks } from './parse-scanned-networks';

/** Scans that start without the user. */
const maxAutomaticScans = 2;

/** Lists the networks that a new device finds, and asks for the password of the chosen one. */
@Component({
  selector: 'app-network-choice',
  imports: [ActionButton, NetworkList, TranslatePipe],
  template: `
    <ui-network-list
      [networks]="isScanning() ? [] : networks()"
      [selectedSsid]="selectedSsid()"
      [isScanning]="isScanning()"
      (chosen)="choose($event)"
      (scanTapped)="scan()"
    >
      <button type="button" class="link" (click)="enterManually()">
        {{ 'NetworkChoice.notHere' | translate }}
      </button>
    </ui-network-list>
    @if (isReplyUnreadable() && !isScanning()) {
      <p class="quiet" role="status">{{ 'NetworkChoice.unreadable' | translate }}</p>
      <ui-action-button
        kind="secondary"
        [label]="'NetworkChoice.enter' | translate"
        (click)="enterManually()"
      />
    }
  `,
  styles: `
    p {
      margin: var(--space-6) 0;
      text-align: center;
    }
  `,
})
export class NetworkChoice implements OnInit {
  readonly deviceId = input.required<string>();
  readonly chosen = output<ChosenNetwork>();
  protected readonly networks = signal<FoundNetwork[]>([]);
  protected readonly isScanning = signal(false);
  protected readonly isReplyUnreadable = signal(false);
  /** The network whose password is being entered. */
  protected readonly selectedSsid = signal<string | undefined>(undefined);
  private readonly accessPoint = inject(AccessPoint);
  private readonly passwords = inject(WifiPasswords);
  private readonly prompt = promptDialog();
  private readonly say = inject(Say);
  private readonly startAttempt = timedAttempts();
  private network_scan_count = 0;

  ngOnInit() {
    this.scan(true);
  }

  protected scan(isAutomatic = false) {
    const attempt = this.startAttempt();
    this.isScanning.set(true);
    this.accessPoint.get<unknown>('/scan_networks', this.deviceId()).then(
      attempt.ifCurrent((reply) => {
        if (isAutomatic) this.network_scan_count++;
        this.isScanning.set(false);
        const found = parseScannedNetworks(reply);
        this.isReplyUnreadable.set(found === 'unreadable');
        if (found === 'unreadable') return this.networks.set([]);
        if (found) this.networks.set(found);
        // The first scan after a restart may come too early.
        if (!isAutomatic || found?.length !== 0) return;
        this.isScanning.set(true);
        if (this.network_scan_count < maxAutomaticScans)
          setTimeout(
            attempt.ifCurrent(() => this.scan(true)),
            3000,
          );
      }),
      attempt.ifCurrent(() => this.isScanning.set(false)),
    );
  }

  protected readonly choose = exclusiveAction(async (name: string) => {
    this.selectedSsid.set(name);
    const typed = await this.passwords.promptFor(this.passwords.getSaved(name));
    const password = typed === undefined ? undefined : this.passwords.trimAndCheck(typed);
    if (password !== undefined) await this.confirm({ name, password });
    this.selectedSsid.set(undefined);
  });

  protected readonly enterManually = exclusiveAction(async () => {
    const typed = await this.prompt<{ ssid: string; password: string }>(
      { head: 'NetworkChoice.details', text: 'NetworkChoice.detailsText', ok: 'common.okay' },
      [
        { name: 'ssid', type: 'text', placeholder: this.say.translate('NetworkChoice.ssid') },
        this.passwords.passwordField(),
      ],
    );
    if (!typed) return;
    const name = typed.values.ssid.trim();
    const password = typed.values.password.trim();
    if (!name) return this.say.alert('NetworkChoice.invalid', 'NetworkChoice.invalidText');
    if (this.passwords.checkCharacters(password)) await this.confirm({ name, password });
  });

  private async confirm(network: ChosenNetwork) {
    if (await this.passwords.confirm()) this.chosen.emit(network);
  }
}
