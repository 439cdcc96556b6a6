import { inject, Service } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { DeviceProbe } from '../devices/device-probe';
import { lanTimeoutMs } from '../transport/transport';
import { Say } from '../dialogs/say.service';
import { Err, hasResponse, HttpErrorObject, Ok } from '../model/http-error';
import { IrSignal } from '../model/infrared';
import { commandLifetimeMs } from '../rest/calls';
import { aboutChannel } from '../rest/guide.calls';
import { DataService } from '../rest/data.service';
import { Write } from '../rest/write';
import { WriteQueue } from '../rest/write-queue';
import { LocalService } from '../storage/local.service';
import { LanAccess } from '../transport/lan-access';
import { LocalCommService } from '../transport/local-comm.service';
import { delay } from '../delay';
import { HelpService } from '../utils/help.service';
import { IrKind } from '../utils/infrared-signals';
import { AcStates } from './ac-states';
import { BlasterReachability } from './blaster-reachability';
import { createSignal, KeyPress, RemoteControl } from './key-signal';
import { RemoteChangeCheck } from './remote-change-check';

/** A set-top box adds a digit that comes sooner to the number before. */
const pauseMs = 2500;

/**
 * The result on one transport. Only after `unreachable` the other one may be tried: most keys toggle, so that a
 * second signal would undo the first. `aborted`: a newer signal counts, or the session has ended.
 */
type Outcome = 'sent' | 'unreachable' | 'unknown' | 'refused' | 'aborted';

type IrCalls = Pick<DataService, 'postTriggerIr' | 'postSwitchToChannel'>;
type CloudCall = (ds: IrCalls, ok: Ok, err: Err) => void;

/** The cloud's command for a channel, with the channel's number. */
export type ChannelCommand = IrSignal & { channelid: string };

/** How each transport sends a signal. */
interface Requests {
  cloud: CloudCall;
  lan: (write: Write) => Promise<Outcome>;
}

/**
 * Sends infrared signals over cloud or LAN. Keys leave at once, and each counts. Channels and the signals of
 * air conditioners, which contain the unit's whole state, wait for each other, and only the newest counts.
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
  private readonly writes = inject(WriteQueue);

  /**
   * Resolves to whether the signal was sent; the user has been told if not. Keys that the remote lacks
   * are ignored. `onUnreachable` is called when no transport reaches the blaster.
   */
  async press(
    remote: RemoteControl,
    key: KeyPress,
    onUnreachable = this.explainUnreachable,
  ): Promise<boolean> {
    const press = remote.codeset.is_ac ? this.acStates.completePress(remote, key) : key;
    const signal = createSignal(remote, press, 'cloud');
    if (!signal) return false;
    const { ir_app, codeset } = remote;
    const setResult = codeset.is_ac ? this.acStates.track(remote, press) : undefined;
    const isSent = await this.send(
      remote,
      {
        cloud: (ds, ok, err) => ds.postTriggerIr(signal, ok, err),
        lan: (write) => (write.unstoppable = this.sendViaLan(remote, press)),
      },
      codeset.is_ac ? [`air conditioner ${ir_app}`] : [],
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
      {
        cloud: (ds, ok, err) => ds.postSwitchToChannel({ ...channel }, log, ok, err),
        lan: (write) => {
          const outcome = sendDigits();
          write.unstoppable = outcome.then(() => delay(pauseMs));
          return outcome;
        },
      },
      aboutChannel(remote.ir_app),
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
    requests: Requests,
    about: readonly string[],
    onUnreachable = this.explainUnreachable,
  ): Promise<boolean> {
    const write = new Write(commandLifetimeMs);
    const send = () => this.sendInTurn(remote, requests, write, onUnreachable);
    const isSent = await this.writes.run(about, write, send);
    if (isSent === undefined && write.isExpired) this.explainLostAnswer();
    return !!isSent;
  }

  private async sendInTurn(
    remote: RemoteControl,
    requests: Requests,
    write: Write,
    onUnreachable: () => void,
  ): Promise<boolean> {
    const { ir_app, device, info } = remote;
    const isOnlineViaCloud = this.reachability.isOnlineViaCloud(device);
    const tryCloud = async () => {
      if (isOnlineViaCloud === false) return 'unreachable';
      const outcome = await this.keepToggleBit(remote, () =>
        this.sendViaCloud(requests.cloud, write),
      );
      if (outcome === 'unknown' && !write.isObsolete) this.explainLostAnswer();
      return outcome;
    };
    const tryLan = async () => {
      if (!(await this.reachability.isOnLan(device, info)) || write.isObsolete)
        return 'unreachable';
      const outcome = await requests.lan(write);
      this.reachability.noteLanResult(device, outcome === 'sent');
      if (outcome === 'unknown' && !write.isObsolete) onUnreachable();
      return outcome;
    };
    for (const trySend of isOnlineViaCloud ? [tryCloud, tryLan] : [tryLan, tryCloud]) {
      if (write.isObsolete) return false;
      const outcome = await trySend();
      if (outcome === 'sent') this.changeCheck.schedule(ir_app);
      if (outcome !== 'unreachable') return outcome === 'sent';
    }
    if (!write.isObsolete && !(await this.lanAccess.explainRefusal())) onUnreachable();
    return false;
  }

  private explainLostAnswer() {
    // Without internet the offline screen explains the failure.
    if (this.local.getInternetStatus() !== 'offline') this.say.toast('CloudRequests.lostAnswer');
  }

  /** A signal that was not sent must not change the toggle bit, or the appliance ignores the next one. */
  private async keepToggleBit({ ir_app, codeset }: RemoteControl, trySend: () => Promise<Outcome>) {
    const toggleBit = this.local.getMaskToggle(ir_app);
    const outcome = await trySend();
    if (codeset.mask && outcome === 'unreachable') this.local.setMaskToggle(ir_app, !!toggleBit);
    return outcome;
  }

  private sendViaCloud = (call: CloudCall, write: Write) =>
    new Promise<Outcome>((resolve) =>
      call(
        this.ds.withOptions({ write }),
        () => resolve('sent'),
        (failure) => {
          if (failure?.aborted) resolve('aborted');
          else if (failure?.status === 424) resolve('unreachable');
          else resolve(hasResponse(failure) ? 'refused' : 'unknown');
        },
      ),
    );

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
