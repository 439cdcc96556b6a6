import { inject, Service } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { Say } from '../dialogs/say.service';
import { DeviceProbe } from '../devices/device-probe';
import { HelpService } from '../utils/help.service';
import { IrKind } from '../utils/infrared-signals';
import { Err, HttpErrorObject, hasResponse, Ok } from '../model/http-error';
import { IrSignal } from '../model/infrared';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { LocalCommService } from '../transport/local-comm.service';
import { BlasterReachability } from './blaster-reachability';
import { KeyPress, RemoteControl, createSignal } from './key-signal';
import { RemoteChangeCheck } from './remote-change-check';

/** After that long without an answer a signal is given up. */
const cloudMs = 8000;
/** A blaster at home answers at once. */
const homeMs = 4000;

/**
 * How a signal fared on one road. `unreached`: it cannot have arrived, and may take the other road.
 * `silent`: nobody knows; most keys toggle, and sent twice they would undo themselves.
 */
type Outcome = 'sent' | 'unreached' | 'silent' | 'refused';

type Cloud = Pick<DataService, 'postTriggerIr' | 'postSwitchToChannel'>;

/** A channel's number, and the cloud's command that dials it. */
export type ChannelCommand = IrSignal & { channelid: string };

/**
 * The one road of every infrared signal, whichever screen sends it: it is chosen anew at each press,
 * through the cloud or on the home network. Each press is a signal of its own, and none waits for
 * another. It ends within seconds, and what was given up does not leave the phone any more.
 */
@Service()
export class IrSender {
  private readonly ds = inject(DataService);
  private readonly help = inject(HelpService);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly probe = inject(DeviceProbe);
  private readonly check = inject(RemoteChangeCheck);
  private readonly reachability = inject(BlasterReachability);
  private readonly say = inject(Say);

  /**
   * Answers whether the signal went out; else the user has read why. Only a key that the remote lacks
   * does nothing without a word. `unreachable` says that no road leads to the blaster.
   */
  async press(
    remote: RemoteControl,
    press: KeyPress,
    unreachable = this.explainUnreachable,
  ): Promise<boolean> {
    if (!createSignal(remote, press, 'cloud')) return false;
    const byCloud = () =>
      this.askCloud((ds, ok, err) =>
        ds.postTriggerIr(createSignal(remote, press, 'cloud')!, ok, err),
      );
    return this.send(remote, byCloud, () => this.sendHome(remote, press), unreachable);
  }

  /** As `press`: has a set-top box's blaster dial a channel, at home digit by digit. `log` is for the cloud's statistics. */
  dial(remote: RemoteControl, tuning: ChannelCommand, log?: object | null): Promise<boolean> {
    const byCloud = () =>
      this.askCloud((ds, ok, err) => ds.postSwitchToChannel({ ...tuning }, log, ok, err));
    const atHome = async () => {
      let outcome: Outcome = 'unreached';
      for (const digit of tuning.channelid) {
        const isFirst = outcome === 'unreached';
        outcome = await this.sendHome(remote, digit);
        // With half of the number, the box goes elsewhere by any road.
        if (outcome !== 'sent') return isFirst ? outcome : 'silent';
      }
      return outcome;
    };
    return this.send(remote, byCloud, atHome, this.explainUnreachable);
  }

  /** The word for a blaster to which no road leads. */
  readonly explainUnreachable = () =>
    this.say.alert(
      `common.${AppConstants.unable_to_communicate_head}`,
      `common.${AppConstants.unable_to_communicate_body}`,
    );

  private async send(
    { ir_app, device, info, codeset }: RemoteControl,
    byCloud: () => Promise<Outcome>,
    atHome: () => Promise<Outcome>,
    unreachable: () => void,
  ): Promise<boolean> {
    const isHeard = this.reachability.isOnlineViaCloud(device);
    /** A code that the appliance has not heard comes the same way by the other road. */
    const trying = async (go: () => Promise<Outcome>) => {
      const isMasked = this.local.getMaskToggle(ir_app);
      const outcome = await go();
      if (codeset.mask && outcome === 'unreached') this.local.setMaskToggle(ir_app, !!isMasked);
      return outcome;
    };
    const cloud = async () => {
      const outcome = isHeard === false ? 'unreached' : await trying(byCloud);
      // When the cloud has just gone, the offline screen tells of it.
      if (outcome === 'silent' && this.local.getInternetStatus() !== 'offline')
        this.say.toast('Gateway.lostAnswer');
      return outcome;
    };
    const home = async () => {
      if (!(await this.reachability.isOnLan(device, info))) return 'unreached';
      const outcome = await trying(atHome);
      this.reachability.noteLanResult(device, outcome === 'sent');
      if (outcome === 'silent') unreachable();
      return outcome;
    };
    for (const road of isHeard ? [cloud, home] : [home, cloud]) {
      const outcome = await road();
      if (outcome === 'sent') this.check.schedule(ir_app);
      if (outcome !== 'unreached') return outcome === 'sent';
    }
    unreachable();
    return false;
  }

  private askCloud(send: (ds: Cloud, ok: Ok, err: Err) => void): Promise<Outcome> {
    const withdrawal = new AbortController();
    const { promise, resolve } = Promise.withResolvers<Outcome>();
    const timer = setTimeout(() => {
      resolve('silent');
      withdrawal.abort();
    }, cloudMs);
    send(
      this.ds.withOptions({ signal: withdrawal.signal }),
      () => resolve('sent'),
      (failure) =>
        resolve(
          failure?.status === 424 ? 'unreached' : hasResponse(failure) ? 'refused' : 'silent',
        ),
    );
    return promise.finally(() => clearTimeout(timer));
  }

  private sendHome(remote: RemoteControl, press: KeyPress): Promise<Outcome> {
    const { device, codeset, info = this.reachability.findInfo(device) } = remote;
    const signal = createSignal(remote, press, 'home');
    const kind = codeset.is_ac ? 'ac' : (codeset.type as IrKind);
    const body = signal && this.help.getIrOfflineObject(signal, kind);
    if (!body || !info?.wifi_local_name) return Promise.resolve('unreached');
    this.probe.storeSecret(device, info);
    const { wifi_local_name: name, apikey = '' } = info;
    return new Promise((done) =>
      this.localComm.sendRemoteSignal(name, apikey, body, device, homeMs).subscribe({
        next: () => done('sent'),
        error: (failure: HttpErrorObject) => done(hasResponse(failure) ? 'unreached' : 'silent'),
      }),
    );
  }
}
