import { inject, Service } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { DeviceProbe } from '../devices/device-probe';
import { lanTimeoutMs } from '../transport/transport';
import { Say } from '../dialogs/say.service';
import { Err, hasResponse, HttpErrorObject, Ok } from '../model/http-error';
import { IrSignal } from '../model/infrared';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { LanAccess } from '../transport/lan-access';
import { LocalCommService } from '../transport/local-comm.service';
import { HelpService } from '../utils/help.service';
import { IrKind } from '../utils/infrared-signals';
import { AcStates } from './ac-states';
import { BlasterReachability } from './blaster-reachability';
import { createSignal, KeyPress, RemoteControl } from './key-signal';
import { NumberQueue } from './number-queue';
import { RemoteChangeCheck } from './remote-change-check';

const cloudTimeoutMs = 8000;

/**
 * The result on one transport. After `unreachable` the other one may be tried, but not after `unknown`:
 * most keys toggle, so that a second signal would undo the first. `aborted`: a newer channel counts, or
 * the session has ended.
 */
type Outcome = 'sent' | 'unreachable' | 'unknown' | 'refused' | 'aborted';

type IrCalls = Pick<DataService, 'postTriggerIr' | 'postSwitchToChannel'>;
type CloudCall = (ds: IrCalls, ok: Ok, err: Err) => void;

/** The cloud's command for a channel, with the channel's number. */
export type ChannelCommand = IrSignal & { channelid: string };

/**
 * Sends infrared signals over cloud or LAN. Each press is independent: it does not wait for others, and
 * is not sent any more after its timeout.
 */
@Service()
export class IrSender {
  private readonly acStates = inject(AcStates);
  private readonly changeCheck = inject(RemoteChangeCheck);
  private readonly ds = inject(DataService);
  private readonly help = inject(HelpService);
  private readonly lanAccess = inject(LanAccess);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly probe = inject(DeviceProbe);
  private readonly reachability = inject(BlasterReachability);
  private readonly say = inject(Say);
  private readonly numbers = new NumberQueue();

  /**
   * Resolves to whether the signal was sent; the user has been told if not. Keys that the remote lacks
   * are ignored. `onUnreachable` is called when no transport reaches the blaster.
   */
  async press(
    remote: RemoteControl,
    press: KeyPress,
    onUnreachable = this.explainUnreachable,
  ): Promise<boolean> {
    const signal = createSignal(remote, press, 'cloud');
    if (!signal) return false;
    const setResult = remote.codeset.is_ac ? this.acStates.track(remote, press) : undefined;
    const isSent = await this.send(
      remote,
      (ds, ok, err) => ds.postTriggerIr(signal, ok, err),
      () => this.sendViaLan(remote, press),
      onUnreachable,
    );
    setResult?.(isSent);
    return isSent;
  }

  /**
   * Switches a set-top box to a channel, over the LAN digit by digit. Resolves to false without a message
   * if a newer channel has taken its place. `log` is for the cloud's statistics.
   */
  dial(remote: RemoteControl, channel: ChannelCommand, log?: object | null): Promise<boolean> {
    const sendDigits = async () => {
      let outcome: Outcome = 'unreachable';
      for (const digit of channel.channelid) {
        const isFirst = outcome === 'unreachable';
        outcome = await this.sendViaLan(remote, digit);
        // After the first digit the cloud must not send the whole number.
        if (outcome !== 'sent') return isFirst ? outcome : 'unknown';
      }
      return outcome;
    };
    return this.send(
      remote,
      (ds, ok, err) => ds.postSwitchToChannel({ ...channel }, log, ok, err),
      async () => (await this.numbers.run(remote.ir_app, sendDigits)) ?? 'aborted',
      this.explainUnreachable,
    );
  }

  /** Continues where the test of a codeset has ended, before the appliance had an id. */
  adoptTest(appliance: string) {
    const { local } = this;
    const testId = AppConstants.toggle_mask_temp_ir_app_id;
    local.setMaskToggle(appliance, !!local.getMaskToggle(testId));
    this.acStates.copy(testId, appliance);
  }

  readonly explainUnreachable = () =>
    this.say.alert(
      `common.${AppConstants.unable_to_communicate_head}`,
      `common.${AppConstants.unable_to_communicate_body}`,
    );

  private async send(
    remote: RemoteControl,
    callCloud: CloudCall,
    sendViaLan: () => Promise<Outcome>,
    onUnreachable: () => void,
  ): Promise<boolean> {
    const { ir_app, device, info } = remote;
    const isOnlineViaCloud = this.reachability.isOnlineViaCloud(device);
    const tryCloud = async () => {
      if (isOnlineViaCloud === false) return 'unreachable';
      const outcome = await this.keepToggleBit(remote, () => this.sendViaCloud(callCloud));
      // Without internet the offline screen explains the failure.
      if (outcome === 'unknown' && this.local.getInternetStatus() !== 'offline')
        this.say.toast('CloudRequests.lostAnswer');
      return outcome;
    };
    const tryLan = async () => {
      if (!(await this.reachability.isOnLan(device, info))) return 'unreachable';
      const outcome = await sendViaLan();
      if (outcome !== 'aborted') this.reachability.noteLanResult(device, outcome === 'sent');
      if (outcome === 'unknown') onUnreachable();
      return outcome;
    };
    for (const trySend of isOnlineViaCloud ? [tryCloud, tryLan] : [tryLan, tryCloud]) {
      const outcome = await trySend();
      if (outcome === 'sent') this.changeCheck.schedule(ir_app);
      if (outcome !== 'unreachable') return outcome === 'sent';
    }
    if (!(await this.lanAccess.explainRefusal())) onUnreachable();
    return false;
  }

  /** A signal that was not sent must not change the toggle bit, or the appliance ignores the next one. */
  private async keepToggleBit({ ir_app, codeset }: RemoteControl, trySend: () => Promise<Outcome>) {
    const toggleBit = this.local.getMaskToggle(ir_app);
    const outcome = await trySend();
    if (codeset.mask && outcome === 'unreachable') this.local.setMaskToggle(ir_app, !!toggleBit);
    return outcome;
  }

  private sendViaCloud(call: CloudCall): Promise<Outcome> {
    const cancellation = new AbortController();
    const { promise, resolve } = Promise.withResolvers<Outcome>();
    const timer = setTimeout(() => {
      resolve('unknown');
      cancellation.abort();
    }, cloudTimeoutMs);
    call(
      this.ds.withOptions({ signal: cancellation.signal }),
      () => resolve('sent'),
      (failure) => {
        if (failure?.aborted) resolve('aborted');
        else if (failure?.status === 424) resolve('unreachable');
        else resolve(hasResponse(failure) ? 'refused' : 'unknown');
      },
    );
    return promise.finally(() => clearTimeout(timer));
  }

  private sendViaLan = (remote: RemoteControl, press: KeyPress) =>
    this.keepToggleBit(remote, () => this.postToBlaster(remote, press));

  private postToBlaster(remote: RemoteControl, press: KeyPress): Promise<Outcome> {
    const { device, codeset, info = this.reachability.findInfo(device) } = remote;
    const signal = createSignal(remote, press, 'lan');
    const kind = codeset.is_ac ? 'ac' : (codeset.type as IrKind);
    const body = signal && this.help.getIrOfflineObject(signal, kind);
    if (!body || !info?.wifi_local_name) return Promise.resolve('unreachable');
    this.probe.storeSecret(device, info);
    const { wifi_local_name: name, apikey = '' } = info;
    return new Promise((resolve) =>
      this.localComm.sendRemoteSignal(name, apikey, body, device, lanTimeoutMs).subscribe({
        next: () => resolve('sent'),
        error: (failure: HttpErrorObject) =>
          resolve(hasResponse(failure) ? 'unreachable' : 'unknown'),
      }),
    );
  }
}
