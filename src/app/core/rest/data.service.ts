/*
 * Joins the tables of cloud calls into one injectable service and adds the calls that need more
 * than a single request: reads through the cache, energy samples, device commands and reminders.
 * Requests built here go to `send`, and their outcome comes back through the callbacks `ok` and
 * `err`. `withOptions` derives an object whose `send` changes the options, so the same methods
 * serve pages and background work. Commands are quiet: this class explains their failures itself,
 * or leaves that to the caller if another transport may work.
 */
import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Sound } from '../../platform/sound/sound';
import { AppConstants } from '../brand/app-constants';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { LocalCommService } from '../transport/local-comm.service';
import { failureText } from '../utils/failure-text';
import { alternateMask } from '../utils/infrared-signals';
import { Camera } from '../model/camera';
import { SwitchCommand } from '../model/command';
import {
  EnergyPoint,
  HomeRoomsReply,
  RoomsDeviceList,
  RoomSwitches,
  UserDevice,
} from '../model/device';
import { ReminderReply } from '../model/guide';
import { Home } from '../model/home';
import {
  Err,
  HttpErrorObject,
  hasResponse,
  isResponseLost,
  makeErrObj,
  Ok,
} from '../model/http-error';
import { IrSignal } from '../model/infrared';
import { ChannelNumber } from '../storage/local.service';
import { schemas } from './answer-schemas';
import { accountCalls } from './account.calls';
import { withoutLoader, Call, CallOptions, commandLifetimeMs, doorLifetimeMs, post } from './calls';
import { cameraCalls } from './cameras.calls';
import { withCalls } from './with-calls';
import { demoEnergy } from './demo-energy';
import { deviceCalls, energyCall } from './devices.calls';
import { guideCalls } from './guide.calls';
import { homeCalls } from './homes.calls';
import { infraredCalls } from './infrared.calls';
import { lockCalls } from './locks.calls';
import { roomCalls } from './rooms.calls';
import { sceneCalls } from './scenes.calls';
import { supportCalls } from './support.calls';
import { switchCalls } from './switches.calls';

/** The cloud's API, also with other options. */
export type CloudApi = Omit<DataService, 'background'>;

/** Failures that the caller explains, because another transport may work: an unreachable device, or no response. */
const isForCaller = (failure?: HttpErrorObject) =>
  failure?.status === 424 || !hasResponse(failure) || failure?.aborted;

/**
 * Adding and removing a reminder use the same key: programme `7` gives `reminder 7` both times.
 */
const aboutReminder = ({ programid }: { programid: string }): CallOptions => ({
  ...withoutLoader,
  about: [`reminder ${programid}`],
});

/**
 * For commands, whose failures are explained in this class or by the caller instead of by a
 * general alert.
 */
const quietOptions: CallOptions = { loader: false, quiet: true };
const backgroundOptions: CallOptions = { loader: false, quiet: true, timeoutMs: 15_000 };
const deviceTimeoutMs = 40_000;
/** Without a response for so long, a switch command is repeated once. */
const switchTimeoutMs = 5000;

/**
 * The cloud's whole API. Calls of a single request are rows of the `*.calls.ts` tables, which are complete:
 * some rows have no caller yet.
 */
@Service()
export class DataService extends withCalls({
  ...accountCalls,
  ...homeCalls,
  ...roomCalls,
  ...deviceCalls,
  ...switchCalls,
  ...sceneCalls,
  ...infraredCalls,
  ...guideCalls,
  ...cameraCalls,
  ...lockCalls,
  ...supportCalls,
}) {
  /** The same calls for work in the background: no loader, no messages, and a short time limit. */
  readonly background = this.withOptions(backgroundOptions);

  private readonly mqtt = inject(DeviceMqttService);
  private readonly localComm = inject(LocalCommService);
  private readonly sound = inject(Sound);
  private readonly translate = inject(TranslateService);

  constructor() {
    super();
    // Loaded ahead, so that the first click need not wait for it; `playClickAudio` loads it again
    // if playing fails.
    this.sound.load('irTrigger');
  }

  /** The same calls with other options; they replace those of the call and of an earlier `withOptions`. */
  withOptions(options: CallOptions): Omit<this, 'background'> {
    // `options` are spread last and so win over those of the call. A missing call is passed on as
    // it is.
    const send = (call?: Call) => this.send(call && { ...call, ...options });
    // Merges both sets and starts from the original object. Nesting would be wrong: the inner
    // `send` runs last, so the earlier options would win. Here `background.withOptions({ quiet:
    // false })` has `quiet` false, but keeps the limit of 15 seconds.
    const withOptions = (later: CallOptions) => this.withOptions({ ...options, ...later });
    const changes = { send: { value: send }, withOptions: { value: withOptions } };
    // The new object inherits from this one, so inherited methods find the replaced `send` through
    // `this`, while state and services stay shared. Fields are looked up when used, which lets
    // `background` be created before the fields below it are set.
    return Object.create(this, changes) as Omit<this, 'background'>;
  }

  playClickAudio() {
    // Follows the user's setting at each click, so a change takes effect at once.
    if (!this.local.getUserPrefs().sound) return;
    const play = () => this.sound.play('irTrigger');
    play()
      .catch(() => {
        // One more attempt with a freshly loaded sound. If that fails too, it is merely logged,
        // since a missing click must not stop a command.
        this.sound.load('irTrigger');
        return play();
      })
      .catch((error: unknown) => console.info('No click', error));
  }

  /** Whether a device responds via broker or LAN; `flags` tell which of them. */
  testConnection(
    address: string,
    deviceId: string,
    apikey: string,
    flags: { on_available?: boolean; off_available?: boolean } = {},
  ): Promise<1> {
    // Whichever of broker and LAN answers first resolves the promise; just the time limit rejects
    // it.
    return new Promise((resolve, reject) => {
      const onMessage = ({ device_id }: { device_id?: unknown }) => {
        // The event carries reports of other devices too, so those are ignored.
        if (device_id !== deviceId) return;
        flags.on_available = true;
        stopWaiting();
        resolve(1);
      };
      // Has to run on success and on timeout alike, or the listener would stay subscribed. It may
      // use `timer`, declared below, because it runs after that is set.
      const stopWaiting = () => {
        clearTimeout(timer);
        this.events.unsubscribe('_mqt', onMessage);
      };
      const timer = setTimeout(() => {
        flags.on_available = false;
        stopWaiting();
        reject(new Error(`Device ${deviceId} does not answer`));
      }, deviceTimeoutMs);
      // Subscribed before the device is asked, so that a quick answer is not missed.
      this.events.subscribe('_mqt', onMessage);
      this.mqtt.unsafePublish(deviceId);
      const path = `${address}/api/switch?apikey=${apikey}`;
      this.localComm.pingDevice('http://', path, deviceId).subscribe({
        next: () => {
          // Does not stop the wait for the broker: `on_available` can still be set up to 40
          // seconds later. If the time limit then rejects, that has no effect on the resolved
          // promise.
          flags.off_available = true;
          resolve(1);
        },
        error: (failure: unknown) => {
          // No rejection here, because the broker may still answer within the time limit.
          flags.off_available = false;
          console.info(`Device ${deviceId} is not on the LAN`, failure);
        },
      });
    });
  }

  // Reads through the cache

  getRooms(homeId: string, ok: Ok<HomeRoomsReply>, err: Err, _loader?: boolean) {
    this.getDataFromDb('rooms/home_rooms?home=', homeId, 'room', ok, err, false, true, {
      schema: schemas.homeRooms,
    });
  }

  /**
   * Stored under the same type and home id as the rooms of `getRooms`, but it does not ask for the
   * cache first.
   */
  getSboardsFromDb(homeId: string, ok: Ok<RoomsDeviceList>, err: Err) {
    this.getDataFromDb('userdevices/mydevices?home=', homeId, 'room', ok, err, false, false, {
      schema: schemas.devicesByRoom,
    });
  }

  getSwitchesInRoom(roomId: string, ok: Ok<RoomSwitches>, err: Err, cacheFirst = false) {
    const path = 'userdevices/byroom?room=';
    this.getDataFromDb(path, roomId, 'switches', ok, err, false, cacheFirst, {
      schema: schemas.roomSwitches,
    });
  }

  getCameras(homeId: string, roomId: string | null | undefined, ok: Ok<Camera[]>, err: Err) {
    // The room is a second prefix. Without one, a cached id holds just type and home, as in
    // `cams_H_C`.
    const options = { prefix2: roomId, schema: schemas.records };
    this.getDataFromDb('camera?home_id=', homeId, 'cams', ok, err, false, true, options);
  }

  // Homes and devices

  /** Calls `ok` after renewing the token, since only the new token contains the new home. */
  postCreateHome(
    body: { display_name: string; is_default?: boolean; lati?: string; longi?: string },
    ok: Ok<{ home: Home }>,
    err: Err,
  ) {
    // The home exists by now, so a failed renewal still counts as success. `err` is called just
    // when the renewal was aborted while a token is stored.
    const onCreated = (answer: { home: Home }) => {
      const callOk = () => ok(answer);
      this.tryRelogin(callOk, (failure) => {
        // Another user has signed in.
        if (failure?.aborted && this.local.getToken()) err(failure);
        else callOk();
      });
    };
    this.send(post('homes/new', body, onCreated, err));
  }

  postCreateSboard(body: object, ok: Ok<UserDevice>, err: Err) {
    // Publishes before calling `ok`, so lists of devices learn of the change before the caller
    // goes on.
    const onCreated = (device: UserDevice) => {
      this.events.publish('REFRESH_DEVICES', { added: 1 });
      ok(device);
    };
    this.send(post('userdevices/new', body, onCreated, err));
  }

  postDeleteSwitchBoard(body: { id: string; [platform: string]: unknown }, ok: Ok, err: Err) {
    const onDeleted = (answer: unknown) => {
      this.events.publish('REFRESH_DEVICES', { deleted: 1 });
      ok(answer);
    };
    this.send(post('userdevices/userdevice/delete', body, onDeleted, err, { about: [body.id] }));
  }

  postGetEnergyData(body: Parameters<typeof energyCall>[0], ok: Ok<EnergyPoint[]>, err: Err) {
    // An interval without samples gives undefined, and the request is then sent even for the demo
    // account. With samples, `ok` runs before this method returns.
    const samples = this.local.isDemoUser() && demoEnergy[body.interval];
    if (samples) ok(samples);
    else this.send(energyCall(body, ok, err));
  }

  // Commands to devices

  /**
   * Buffered while offline. Without a response it is sent once more. The caller explains a failure, since another
   * transport may work.
   */
  postTriggerSwitch(command: SwitchCommand, ok: (answer?: unknown) => void, err: Err) {
    // Clicks before anything is sent, so the user hears it at once, also when offline.
    if (command.act_type === 'switch') this.playClickAudio();
    // Offline, the local transport takes over the command with both callbacks, and nothing below
    // runs.
    if (this.local.getInternetStatus() === 'offline') {
      void this.localComm.triggerSwitch(command, ok, err);
      return;
    }
    const reportedState = () => this.mqtt.lastMessage(command.device)?.data.switch;
    // Read before sending, to notice on acceptance whether the device has reported another state
    // in between. If it has, that report stays and the command is not written over it.
    const stateBefore = reportedState();
    const onAccepted = (answer: unknown) => {
      // A report received meanwhile is newer than the command.
      if (reportedState() === stateBefore) this.mqtt.updateSwitch(command);
      ok(answer);
    };
    const sendCommand = (onFailure: Err, options: CallOptions) =>
      this.send(post('deviceevents/switch', command, onAccepted, onFailure, options));
    // Checks the status again, since the phone may have gone offline during the wait. Other
    // failures, such as a refusal, go straight to the caller.
    const retryIfLost: Err = (failure) => {
      const isOnline = this.local.getInternetStatus() !== 'offline';
      // Passes `err` itself instead of this handler, so a second loss reaches the caller and the
      // command is sent twice at most.
      if (isResponseLost(failure) && isOnline) sendCommand(err, quietOptions);
      else err(failure);
    };
    sendCommand(retryIfLost, { ...quietOptions, timeoutMs: switchTimeoutMs });
  }

  /** Shows why a switch command failed. */
  explainRefusal: Err = (failure) => this.withExplanation(() => undefined, true)(failure);

  postTriggerIr(signal: IrSignal, ok: Ok, err: Err, showLoader = false) {
    this.sendMasked('deviceevents/ircustom', signal, ok, err, { loader: showLoader });
  }

  postSwitchToChannel(command: IrSignal, log: object | null | undefined, ok: Ok, err: Err) {
    // The log entry is sent on its own; its outcome does not affect the command.
    if (log) this.postLogSwitchToChannel(log);
    this.sendMasked('deviceevents/switch_to_channel', command, ok, err);
  }

  postOperateLockWithDongle(body: { command: 'LOCK' | 'UNLOCK'; ud_id: string }, ok: Ok, err: Err) {
    const explainFailure = this.withExplanation(err, true);
    // Status 424, a missing response and an aborted request go to the caller without an alert. A
    // refusal such as 403 is explained first.
    const onFailure: Err = (failure) => (isForCaller(failure) ? err : explainFailure)(failure);
    this.send(
      post('deviceevents/lock/operate', body, ok, onFailure, {
        ...quietOptions,
        lifetimeMs: doorLifetimeMs,
      }),
    );
  }

  /** Masks every second code of an appliance by changing the signal. */
  maskToggle = <Signal extends IrSignal>(signal: Signal) => alternateMask(signal, this.local);

  /**
   * `options` come last, so the `loader` of `postTriggerIr` replaces the quiet default.
   */
  private sendMasked(path: string, signal: IrSignal, ok: Ok, err: Err, options: CallOptions = {}) {
    const callOptions = {
      ...quietOptions,
      vibrate: true,
      lifetimeMs: commandLifetimeMs,
      ...options,
    };
    const explainFailure = this.withExplanation(err);
    const onFailure: Err = (failure) => (isForCaller(failure) ? err : explainFailure)(failure);
    // Masked once per command: each call takes the next turn between masked and plain, so a second
    // call would undo the alternation.
    this.send(post(path, this.maskToggle(signal), ok, onFailure, callOptions));
  }

  /** Shows why a command failed, then calls `err`. */
  private withExplanation(err: Err, ignoreHead = false): Err {
    // The default lets `err` be called without a failure and still show a text. Status 424 gets a
    // fixed text about the unreachable device; this matters for `explainRefusal`, since the other
    // users pass a 424 on beforehand.
    return (failure = makeErrObj()) => {
      const translateCommon = (key: string) => this.translate.instant(`common.${key}`) as string;
      const { heading, text } =
        failure.status === 424
          ? {
              heading: translateCommon(AppConstants.unable_to_communicate_head),
              text: translateCommon(AppConstants.unable_to_communicate_body),
            }
          : failureText(failure, { ignoreHead });
      const explain = () => this.say.alert(heading, text);
      // A 403 can mean that the home is gone. The request layer decides whether the explanation is
      // still needed, and gets `err` to call.
      if (failure.status === 403)
        return void this.requests.explainUnlessGone(() => err(failure), explain);
      // Not awaited, so `err` runs while the alert is still open.
      explain();
      err(failure);
    };
  }

  // Reminders and channels

  /** A refusal comes as a success with `status` 0 and the reason. */
  postSetReminder(
    reminder: IrSignal & { programname: string; programid: string },
    ok: Ok<ReminderReply>,
    err: Err,
  ) {
    // `Object.assign` writes into the caller's reminder, and masking may change the signal in it
    // as well.
    const body = this.maskToggle(Object.assign(reminder, { action: 'add' }));
    const onSet = (answer: ReminderReply | null) => {
      // Just status 1 is announced. `ok` is called for a refusal too, and an empty answer becomes
      // `{}`, so callers have to check `status`.
      if (answer?.status === 1)
        this.say.toast('CloudRequests.reminderAdded', { programme: reminder.programname });
      ok(answer ?? {});
    };
    this.send(post('epg/reminder', body, onSet, err, aboutReminder(reminder)));
  }

  postUnsetReminder(reminder: { programid: string; notification_id?: string }, ok: Ok, err: Err) {
    const onRemoved = (answer: unknown) => {
      this.say.toast('CloudRequests.reminderRemoved');
      ok(answer);
    };
    // A copy, so the caller's reminder does not get the `action`.
    const body = { ...reminder, action: 'remove' };
    this.send(post('epg/reminder', body, onRemoved, err, aboutReminder(reminder)));
  }

  /** The number is used on this phone even if the cloud does not accept it. */
  postSubmitChannelNumber(body: ChannelNumber, ok: Ok, err: Err) {
    // Saved before the request and not undone by `err`.
    this.local.saveLocalChannelNumbers(body);
    this.send(post('requestchannel/new', body, ok, err, withoutLoader));
  }
}
