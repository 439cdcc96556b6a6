import { computed, inject, linkedSignal, Service } from '@angular/core';
import { AlertService } from '../../core/dialogs/alert.service';
import { Say } from '../../core/dialogs/say.service';
import { IrSender } from '../../core/infrared/ir-sender';
import { blasterOf, KeyPress } from '../../core/infrared/key-signal';
import { pairedTelevision, televisionsOf } from '../../core/infrared/televisions';
import { HttpErrorObject } from '../../core/model/http-error';
import { NavService } from '../../core/pages/nav.service';
import { KeyProvider } from '../../ui/remote/remote-key';
import { televisionPowerToggle } from '../../ui/remote/television-power';
import { RemotesModals } from '../remotes.modals';
import { speedAfter } from './fan-speed';
import { PowerChoice } from './remote-power';
import { pageRemote } from './page-remote';

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** The id of an appliance of the current home. */
    RealRemotePage: { id: string };
  }
}

/** The remote on the page: its appliance, its keys, and what was sent with them. */
@Service({ autoProvided: false })
export class RemoteState implements KeyProvider {
  private readonly alert = inject(AlertService);
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly irSender = inject(IrSender);
  private readonly turnTelevision = televisionPowerToggle();

  /** Evaluated once: rotating the phone does not change the layout. */
  readonly isWideScreen = innerWidth > 650;

  private readonly remote = pageRemote('RealRemotePage', (failure) =>
    this.leaveWithoutCodeset(failure),
  );
  /** The appliance's record. */
  readonly appliance = this.remote.appliance;
  readonly id = this.remote.id;
  readonly codesets = this.remote.codesets;
  readonly codeset = this.remote.codeset;
  readonly keys = this.remote.keys;
  /** Which power key to show next if there is no single POWER key. */
  readonly isPowerOnNext = linkedSignal({ source: this.remote.id, computation: () => false });
  readonly fanSpeed = linkedSignal({ source: this.remote.id, computation: () => 1 });
  /** The home's televisions, which a set-top box's remote can turn on. */
  readonly televisions = computed(() => televisionsOf(this.allAppliances()));

  readonly has = (key: string) => !!this.keys()[key];

  /** Returns whether the key was sent. */
  readonly press = async (key: string): Promise<boolean> => {
    const sent = this.has(key) && (await this.send(key));
    if (sent) this.trackAppliance(key);
    return sent;
  };

  async send(press: KeyPress): Promise<boolean> {
    const remote = this.remote.control();
    if (remote) return this.irSender.press(remote, press);
    // Its blaster was removed from the home.
    const appliance = this.appliance();
    if (appliance && !blasterOf(appliance)) this.irSender.explainUnreachable();
    return false;
  }

  /** Sends a power key, or lets the user choose between two. */
  pressPowerKey(choice: PowerChoice) {
    if (!choice) return;
    if (typeof choice === 'string') return void this.press(choice);
    void this.alert.showConfirmWithCustomButtons(
      this.say.translate('RealRemotePage.onOff'),
      '',
      choice.map(({ label, key }) => ({
        text: this.say.translate(label),
        handler: () => void this.press(key),
      })),
    );
  }

  /** Toggles the power of the paired television. */
  triggerTV() {
    const paired = pairedTelevision(this.appliance(), this.allAppliances());
    void this.turnTelevision(this.televisions(), paired);
  }

  openNumPad() {
    const remote = this.remote.control();
    if (remote && Array.from('0123456789').every(this.has)) void this.modals.openDigitPad(remote);
    else this.say.alert('common.sorry', 'RealRemotePage.noNumber');
  }

  goToExtraButtons() {
    const id = this.remote.id();
    if (id) void this.navCtrl.push('ExtraButtonsPage', { id });
  }

  /** Shown instead of going back while codes are being copied. */
  goBack = () => this.say.alert('RealRemotePage.wait', 'RealRemotePage.waitText');

  private allAppliances = () => this.remote.records.remotes.value()?.appliances ?? [];

  private trackAppliance(key: string) {
    if (['POWER ON', 'POWER OFF'].includes(key) && this.has('POWER ON'))
      this.isPowerOnNext.update((isNext) => !isNext);
    this.fanSpeed.update((speed) => speedAfter(key, speed));
  }

  /** A remote is useless without its codeset; the user may have left the page meanwhile. */
  private leaveWithoutCodeset({ status, message }: HttpErrorObject) {
    if (status !== 404 || !this.navCtrl.isAt('RealRemotePage')) return;
    void this.navCtrl.navigateRoot('RemotePage');
    if (message) this.say.alert('common.sorry', message);
  }
}
