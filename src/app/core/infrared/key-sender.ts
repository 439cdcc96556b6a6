import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LocalCommService } from '../transport/local-comm.service';
import { DeviceProbe } from '../devices/device-probe';
import { HelpService } from '../help/help.service';
import { IrKind } from '../help/infrared';
import { IrSignal } from '../model/infrared';
import { DataService } from '../rest/data.service';
import { succeeds } from '../requests';
import { CommMode, Press, RemoteControl, signalOf } from './key-signal';

/** Sends what is pressed on remotes. Each press is a signal of its own, and none waits for another. */
@Service()
export class KeySender {
  private readonly ds = inject(DataService);
  private readonly help = inject(HelpService);
  private readonly localComm = inject(LocalCommService);
  private readonly probe = inject(DeviceProbe);

  /**
   * Answers whether the signal went out. What the cloud refused has been explained to the user by
   * then; a key that the remote lacks, and a blaster that nobody knows at home, fail without a word.
   */
  async press(remote: RemoteControl, press: Press, mode: CommMode): Promise<boolean> {
    const signal = signalOf(remote, press, mode);
    if (!signal) return false;
    return mode === 'online' ? this.sendToCloud(signal) : this.sendHome(remote, signal);
  }

  private sendToCloud = (signal: IrSignal) =>
    succeeds((ok, err) => this.ds.postTriggerIr(signal, ok, err));

  private async sendHome({ device, info, codeset }: RemoteControl, signal: IrSignal) {
    const kind = codeset.is_ac ? 'ac' : (codeset.type as IrKind);
    const body = info?.wifi_local_name && this.help.getIrOfflineObject(signal, kind);
    if (!body) return false;
    this.probe.trust(device, info);
    const { wifi_local_name: name = '', apikey = '' } = info;
    return firstValueFrom(this.localComm.sendRemoteSignal(name, apikey, body, device)).then(
      () => true,
      (failure: unknown) => {
        console.info('The blaster did not take a signal', failure);
        return false;
      },
    );
  }
}
