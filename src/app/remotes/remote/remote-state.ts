import { computed, inject, Service, signal } from '@angular/core';
import { AlertService } from '../../core/dialogs/alert.service';
import { Say } from '../../core/dialogs/say.service';
import { KeySender } from '../../core/infrared/key-sender';
import { CommMode, keysOf, Press, RemoteControl } from '../../core/infrared/key-signal';
import { RemoteVisit } from '../../core/infrared/remote-visit';
import { HttpErrorObject } from '../../core/model/http-error';
import { Codeset } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { onEntry } from '../../core/pages/on-entry';
import { reading } from '../../core/pages/reading';
import { visitOf } from '../../core/pages/visit';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { KeySource } from '../../ui/remote/remote-key';
import { televisionPower } from '../../ui/remote/television-power';
import { PowerChoice } from './remote-power';
import { RemotesModals } from '../remotes.modals';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    RealRemotePage: RemoteVisit;
  }
}

/** The remote on screen: what its keys send, and what the phone knows of its appliance. */
@Service({ autoProvided: false })
export class RemoteState implements KeySource {
  private readonly alert = inject(AlertService);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly sender = inject(KeySender);
  private readonly turnTelevision = televisionPower();

  /** Turning the phone changes nothing. */
  readonly isWide = innerWidth > 650;

  readonly visit = visitOf('RealRemotePage');
  readonly codesets = reading<Codeset[] | null>((ok, err) =>
    this.ds.getRemoteFromDb(
      this.visit()?.codeset,
      (codesets) => ok(codesets),
      (failure) => {
        this.explain(failure);
        err(failure);
      },
    ),
  );
  readonly codeset = computed(() => this.codesets.value()?.[0]);
  readonly keys = computed(() => keysOf(this.codeset()));
  /** Which of the two power keys comes next, where there is no single one. */
  readonly power = signal(false);
  readonly fanSpeed = signal(1);
  private opened?: RemoteVisit | undefined;

  constructor() {
    // Also on a later entry: another remote may have been opened over this one.
    onEntry(() => {
      const visit = this.visit();
      if (visit === this.opened) return;
      this.opened = visit;
      this.codesets.value.set(undefined);
      this.power.set(false);
      this.fanSpeed.set(1);
      this.codesets.load();
    });
  }

  has = (key: string) => !!this.keys()[key];

  /** Answers whether the key went out; what the screen knows of the appliance follows. */
  press = async (key: string): Promise<boolean> => {
    const sent = this.has(key) && (await this.send(key));
    if (sent) this.follow(key);
    return sent;
  };

  async send(press: Press): Promise<boolean> {
    const remote = this.control();
    return !!remote && this.sender.press(remote, press, this.mode());
  }

  /** Without internet the home network is the only road left, whichever the remote was opened with. */
  private mode(): CommMode {
    const { comm_mode, device_id, devicesInfo } = this.visit()!;
    const isCutOff = this.local.getInternetStatus() === 'offline' && devicesInfo?.[device_id];
    return isCutOff ? 'offline' : comm_mode;
  }

  /** The remote in the hand; nothing before its codeset is there. */
  control(): RemoteControl | undefined {
    const [visit, codeset] = [this.visit(), this.codeset()];
    if (!visit || !codeset) return undefined;
    const { ir_appliance_id: ir_app, device_id: device, sb_id: userdevice, devicesInfo } = visit;
    const codesetId = visit.codeset ?? '';
    return { ir_app, device, userdevice, codesetId, codeset, info: devicesInfo?.[device] };
  }

  /** What a power key does; of two keys the user chooses one. */
  turn(choice: PowerChoice) {
    if (!choice) return;
    if (typeof choice === 'string') return void this.press(choice);
    void this.alert.showConfirmWithCustomButtons(
      this.say.text('RealRemotePage.onOff'),
      '',
      choice.map(({ label, key }) => ({
        text: this.say.text(label),
        handler: () => void this.press(key),
      })),
    );
  }

  /** The power key of a television in the same home. */
  triggerTV() {
    const { tv_data = [], paired_tv = [], devicesInfo } = this.visit()!;
    const failed = ({ message }: HttpErrorObject) =>
      message && this.say.alert('common.error', message);
    void this.turnTelevision(tv_data, paired_tv[0], this.mode(), devicesInfo, failed);
  }

  openNumPad() {
    const remote = this.control();
    if (remote && Array.from('0123456789').every(this.has))
      void this.modals.openDigitPad(remote, this.mode());
    else this.say.alert('common.sorry', 'RealRemotePage.noNumber');
  }

  goToExtraButtons() {
    const { device_id, sb_id, devicesInfo, ir_appliance_id } = this.visit()!;
    void this.navCtrl.push('ExtraButtonsPage', {
      extra_buttons: Object.keys(this.keys()),
      data: this.codesets.value(),
      device_id,
      sb_id,
      comm_mode: this.mode(),
      devicesInfo,
      ir_app_id: ir_appliance_id,
    });
  }

  /** The way back is closed for a moment. */
  goBack = () => this.say.alert('RealRemotePage.wait', 'RealRemotePage.waitText');

  private follow(key: string) {
    if (['POWER ON', 'POWER OFF'].includes(key) && this.has('POWER ON'))
      this.power.update((on) => !on);
    const speed = /^SET SPEED (\d+)$/.exec(key)?.[1];
    if (speed) this.fanSpeed.set(Number(speed));
    else if (key === 'FAN UP') this.fanSpeed.update((now) => now + 1);
    else if (key === 'FAN DOWN') this.fanSpeed.update((now) => now - 1);
  }

  /** Without its codeset a remote is of no use; the user may have left it meanwhile. */
  private explain(failure: HttpErrorObject = { status: 0 }) {
    if (failure.status !== 404 || !this.navCtrl.isAt('RealRemotePage')) return;
    void this.navCtrl.navigateRoot('RemotePage');
    if (failure.message) this.say.alert('common.sorry', failure.message);
  }
}
