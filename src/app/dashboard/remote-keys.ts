import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { reachabilityCode, roadOf } from '../core/devices/road';
import { AlertService } from '../core/dialogs/alert.service';
import { KeySender } from '../core/infrared/key-sender';
import { remoteOf, signalOf } from '../core/infrared/key-signal';
import { Codeset } from '../core/model/infrared';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { DashboardState } from './dashboard-state';
import { RemoteShortcut } from './user-shortcut';

/** Sends single keys of the home's remotes through their blasters. */
@Service({ autoProvided: false })
export class RemoteKeys {
  private readonly state = inject(DashboardState);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly sender = inject(KeySender);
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
    const mode = road === 'cloud' ? 'online' : 'offline';
    const { wd_id: device } = paired_ud;
    const blaster = this.state.feed.device(device);
    const devices = { [device]: blaster?.about().info ?? {} };
    const codeset = this.codesets.get(appliance.remote_codeset ?? '');
    const remote = codeset && remoteOf(appliance, codeset, devices);
    if (!remote || !signalOf(remote, meta.name, mode))
      return this.tell('common.sorry', 'HomePage.remoteProblem');
    const sent = await this.sender.press(remote, meta.name, mode);
    // The next tap looks for it again.
    if (!sent && mode === 'offline') blaster?.answers.set(false);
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
