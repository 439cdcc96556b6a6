import { inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { blasterRoad } from '../core/infrared/blaster-road';
import { KeySender } from '../core/infrared/key-sender';
import { remoteOf, signalOf } from '../core/infrared/key-signal';
import { Codeset, RemoteShortcut } from '../core/model/infrared';
import { soon } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { DashboardState } from './dashboard-state';

/** Sends single keys of the home's remotes through their blasters. */
@Service({ autoProvided: false })
export class RemoteKeys {
  private readonly state = inject(DashboardState);
  private readonly ds = inject(DataService);
  private readonly sender = inject(KeySender);
  private readonly say = inject(Say);
  private readonly roadTo = blasterRoad(this.state.feed);

  private readonly codesets = new Map<string, Codeset>();
  private readonly coming = new Map<string, Promise<Codeset>>();

  /** Whoever asks meanwhile gets the same answer; after a failure the next one asks again. */
  getRemoteCodeset(id: string): Promise<Codeset> {
    const known = this.codesets.get(id);
    if (known) return Promise.resolve(known);
    const coming = this.coming.get(id) ?? this.fetch(id).finally(() => this.coming.delete(id));
    this.coming.set(id, coming);
    return coming;
  }

  private fetch(id: string): Promise<Codeset> {
    return new Promise((ok, err) => {
      const failed = () => err(new Error(`No codeset ${id}`));
      const found = (codesets: Codeset[] | null) => {
        const codeset = codesets?.[0];
        if (!codeset?.keys) return failed();
        this.codesets.set(id, codeset);
        ok(codeset);
      };
      this.ds.getRemoteFromDb(id, found, failed, false, true);
    });
  }

  /** Ends when the key was sent or the user knows why it was not, after a few seconds at most. */
  async send({ ir: { ir_appliance: appliance, meta } }: RemoteShortcut): Promise<void> {
    const { paired_ud } = appliance;
    if (!paired_ud) return this.explainUnpaired(appliance.name);
    const codesetId = appliance.remote_codeset ?? '';
    const [road, codeset] = await Promise.all([
      this.roadTo(paired_ud.wd_id),
      soon(this.getRemoteCodeset(codesetId).catch(() => undefined)),
    ]);
    if (road === 'none') return;
    if (road === 'unreachable') return this.explainSilence();
    if (!codeset) return this.say.alert('common.sorry', 'HomePage.noRemote');
    const mode = road === 'cloud' ? 'online' : 'offline';
    const { wd_id: device } = paired_ud;
    const blaster = this.state.feed.device(device);
    const devices = { [device]: blaster?.about().info ?? {} };
    const remote = remoteOf(appliance, codeset, devices);
    if (!remote || !signalOf(remote, meta.name, mode))
      return this.say.alert('common.sorry', 'HomePage.remoteProblem');
    const sent = await soon(this.sender.press(remote, meta.name, mode));
    // What the cloud refuses is explained where it is asked.
    if (sent || mode === 'online') return;
    // The next tap looks for it again.
    blaster?.answers.set(false);
    this.explainSilence();
  }

  explainUnpaired(appliance: string) {
    this.say.alert('HomePage.pairedDeleted', 'HomePage.pairedDeletedText', { appliance });
  }

  private explainSilence() {
    this.say.alert('common.unableToCommunicate', 'HomePage.noCommunication');
  }
}
