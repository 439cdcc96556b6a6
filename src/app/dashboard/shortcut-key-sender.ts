import { inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { IrSender } from '../core/infrared/ir-sender';
import { createSignal, toRemoteControl } from '../core/infrared/key-signal';
import { Codeset, RemoteShortcut } from '../core/model/infrared';
import { undefinedOnTimeout } from '../core/pages/undefined-on-timeout';
import { DataService } from '../core/rest/data.service';
import { DashboardState } from './dashboard-state';

/** Sends single remote keys through the home's infrared blasters. */
@Service({ autoProvided: false })
export class ShortcutKeySender {
  private readonly state = inject(DashboardState);
  private readonly ds = inject(DataService);
  private readonly records = inject(HomeRecords);
  private readonly irSender = inject(IrSender);
  private readonly say = inject(Say);

  private readonly pendingCodesets = new Map<string, Promise<Codeset>>();

  /** Concurrent callers share one request; after a failure the next call tries again. */
  getRemoteCodeset(id: string): Promise<Codeset> {
    const codeset =
      this.pendingCodesets.get(id) ??
      this.fetchCodeset(id).finally(() => this.pendingCodesets.delete(id));
    this.pendingCodesets.set(id, codeset);
    return codeset;
  }

  private fetchCodeset(id: string): Promise<Codeset> {
    return new Promise((ok, err) => {
      const fail = () => err(new Error(`Codeset ${id} is missing or has no keys`));
      const onAnswer = (codesets: Codeset[] | null) => {
        const codeset = codesets?.[0];
        if (codeset?.keys) ok(codeset);
        else fail();
      };
      this.ds.background.getRemoteFromDb(id, onAnswer, fail, false, true);
    });
  }

  /**
   * Resolves when the key was sent or the user was told why not. Until then the key must not be
   * sent again: most keys toggle, and a second signal would undo the first.
   */
  async send({ ir: { ir_appliance: listed, meta } }: RemoteShortcut): Promise<void> {
    // The appliance may have another codeset or blaster by now.
    const appliance = this.records.find('remotes', listed._id) ?? listed;
    const { paired_ud, remote_codeset: id } = appliance;
    if (!paired_ud) return this.explainUnpaired(appliance.name);
    const codeset = await undefinedOnTimeout(
      this.getRemoteCodeset(id ?? '').catch(() => undefined),
    );
    if (!codeset) return this.say.alert('common.sorry', 'HomePage.noRemote');
    const remote = toRemoteControl(appliance, id ?? '', codeset);
    if (!remote || !createSignal(remote, meta.name, 'cloud'))
      return this.say.alert('common.sorry', 'HomePage.remoteProblem');
    const info = this.state.screenDevices.find(paired_ud.wd_id)?.listed().info;
    await this.irSender.press({ ...remote, info }, meta.name, () =>
      this.say.alert('common.unableToCommunicate', 'HomePage.noCommunication'),
    );
  }

  explainUnpaired(appliance: string) {
    this.say.alert('HomePage.pairedDeleted', 'HomePage.pairedDeletedText', { appliance });
  }
}
