import { inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { IrSender } from '../core/infrared/ir-sender';
import { toRemoteControl, createSignal } from '../core/infrared/key-signal';
import { Codeset, RemoteShortcut } from '../core/model/infrared';
import { undefinedOnTimeout } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { DashboardState } from './dashboard-state';

/** Sends single keys of the home's remotes through their blasters. */
@Service({ autoProvided: false })
export class ShortcutKeySender {
  private readonly state = inject(DashboardState);
  private readonly ds = inject(DataService);
  private readonly records = inject(HomeRecords);
  private readonly irSender = inject(IrSender);
  private readonly say = inject(Say);

  private readonly pendingCodesets = new Map<string, Promise<Codeset>>();

  /** Whoever asks meanwhile gets the same answer; after a failure the next one asks again. */
  getRemoteCodeset(id: string): Promise<Codeset> {
    const codeset =
      this.pendingCodesets.get(id) ??
      this.fetchCodeset(id).finally(() => this.pendingCodesets.delete(id));
    this.pendingCodesets.set(id, codeset);
    return codeset;
  }

  private fetchCodeset(id: string): Promise<Codeset> {
    return new Promise((ok, err) => {
      const fail = () => err(new Error(`No codeset ${id}`));
      const onAnswer = (codesets: Codeset[] | null) => {
        const codeset = codesets?.[0];
        if (codeset?.keys) ok(codeset);
        else fail();
      };
      this.ds.background.getRemoteFromDb(id, onAnswer, fail, false, true);
    });
  }

  /**
   * Ends when the key was sent or the user knows why it was not, after a few seconds at most. Until then
   * the same key must not be sent again: most of them toggle, and a second signal would undo the first.
   */
  async send({ ir: { ir_appliance: listed, meta } }: RemoteShortcut): Promise<void> {
    // It may obey another remote by now, or stand with another blaster.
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
