import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LocalCommService } from '../core/channels/local-comm.service';
import { DeviceProbe } from '../core/devices/device-probe';
import { reachabilityCode, roadOf } from '../core/devices/road';
import { AlertService } from '../core/dialogs/alert.service';
import { HelpService } from '../core/help/help.service';
import { IrKind } from '../core/help/infrared';
import { Codeset } from '../core/model/infrared';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { DashboardState } from './dashboard-state';
import { cloudSignal, homeSignal } from './remote-signal';
import { RemoteShortcut } from './user-shortcut';

/** Sends single keys of the home's remotes through their blasters. */
@Service({ autoProvided: false })
export class RemoteKeys {
  private readonly state = inject(DashboardState);
  private readonly ds = inject(DataService);
  private readonly help = inject(HelpService);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly probe = inject(DeviceProbe);
  private readonly alert = inject(AlertService);
  private readonly translate = inject(TranslateService);

  private readonly codesets = new Map<string, Codeset>();

  getRemoteCodeset(id: string): Promise<Codeset> {
    const known = this.codesets.get(id);
    if (known) return Promise.resolve(known);
    return new Promise((ok, err) => {
      const failed = () => err(new Error(this.say('HomePage.noRemote')));
      const found = (codesets: Codeset[] | null) => {
        const codeset = codesets?.[0];
        if (!codeset?.keys) return failed();
        this.codesets.set(id, codeset);
        ok(codeset);
      };
      this.ds.getRemoteFromDb(id, found, failed, false, true);
    });
  }

  /** Ends when the blaster or the cloud has answered, or the user knows why nothing was sent. */
  async send({ ir: { ir_appliance: appliance, meta } }: RemoteShortcut): Promise<void> {
    const { paired_ud } = appliance;
    if (!paired_ud) return this.explainUnpaired(appliance.name);
    const road = await this.roadTo(paired_ud.wd_id);
    if (road === 'none') return;
    if (road === 'unreachable')
      return this.tell('common.unableToCommunicate', 'HomePage.noCommunication');
    const codesetId = appliance.remote_codeset ?? '';
    const codeset = this.codesets.get(codesetId);
    const { wd_id: device, _id: userdevice } = paired_ud;
    const target = { device, userdevice, ir_app: appliance._id };
    const signalOf = road === 'cloud' ? cloudSignal : homeSignal;
    const signal = codeset && signalOf(target, codesetId, codeset, meta.name);
    if (!signal) return this.tell('common.sorry', 'HomePage.remoteProblem');
    await new Promise<void>((done) => {
      const end = () => done();
      if (road === 'cloud') return this.ds.postTriggerIr(signal, end, end);
      const blaster = this.state.feed.device(device);
      const info = blaster?.about().info ?? {};
      this.probe.trust(device, info);
      const body = this.help.getIrOfflineObject(signal, codeset.type as IrKind) ?? '';
      this.localComm
        .sendRemoteSignal(info.wifi_local_name ?? '', info.apikey ?? '', body, device)
        .subscribe({
          next: end,
          error: () => {
            // The next tap looks for it again.
            blaster?.answers.set(false);
            end();
          },
        });
    });
  }

  explainUnpaired(appliance: string) {
    this.tell('HomePage.pairedDeleted', 'HomePage.pairedDeletedText', { appliance });
  }

  private async roadTo(blasterId: string) {
    const blaster = this.state.feed.device(blasterId);
    const road = () => {
      const { heard, answers } = blaster ?? {};
      const internet = this.local.getInternetStatus();
      return roadOf(reachabilityCode(internet, !!heard?.(), !!answers?.()), false);
    };
    if (road() === 'unreachable' && blaster) await this.state.feed.search(blaster);
    return road();
  }

  private tell = (head: string, text: string, values?: object) =>
    void this.alert.showAlert(this.say(head), this.say(text, values));
  private say = (key: string, values?: object) => this.translate.instant(key, values) as string;
}
