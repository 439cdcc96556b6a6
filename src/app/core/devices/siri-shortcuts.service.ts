/*
 * Turns switches and scenes into Siri shortcuts whose `userInfo` holds a complete quick action, so
 * a spoken phrase needs no lookup later. The login methods donate them one by one, and
 * `handleAction` publishes the action of a spoken one as an event. Donating takes time and the
 * user may sign out meanwhile, so both login methods compare the session's count of endings before
 * each donation. The end of a session also triggers the removal of all shortcuts. Failures are
 * logged and do not reach the callers of these methods.
 */
import { effect, inject, Service, untracked } from '@angular/core';
import { Phone } from '../../platform/phone/phone';
import { SiriShortcut, VoiceShortcuts } from '../../platform/voice-shortcuts/voice-shortcuts';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { stripCachePrefix } from '../utils/record-ids';
import { RoomsDeviceList, SwitchAppliance, UserDevice } from '../model/device';
import { SessionService } from '../rest/session.service';
import { QuickAction } from '../app-events';
import { turnCommand } from './switch-command';

const eligibility = { isEligibleForSearch: true, isEligibleForPrediction: true };

/** For off and on: the phrase without a room, with a room, and the phone's reply. */
const switchTexts = [
  ['VoiceShortcut.turnOff', 'VoiceShortcut.turnOffIn', 'VoiceShortcut.turnedOff'],
  ['VoiceShortcut.turnOn', 'VoiceShortcut.turnOnIn', 'VoiceShortcut.turnedOn'],
] as const;
/**
 * What callers of the dialog provide: eligibility is added here, and the data must be a quick
 * action that `handleAction` can publish.
 */
type ShortcutContent = Omit<SiriShortcut, keyof typeof eligibility | 'userInfo'> & {
  userInfo: QuickAction;
};

/** Offers switches and scenes to Siri; does nothing on other phones. */
@Service()
export class SiriShortcutsService {
  private readonly shortcuts = inject(VoiceShortcuts);
  private readonly events = inject(EventsService);
  private readonly phone = inject(Phone);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService);

  constructor() {
    // After signing out nobody may control the home by voice.
    effect(() => {
      // The count is zero until a session has ended, so the effect's first run removes nothing
      // then. Signals read during the removal are untracked, or a change of them would run the
      // effect again.
      if (this.session.endedCount()) untracked(() => void this.logoutAction());
    });
  }

  /** Publishes spoken shortcuts as quick actions from now on. */
  handleAction() {
    this.shortcuts.onSpoken((userInfo) => {
      // Other applications' shortcuts may have no data.
      const action = Object(userInfo) as QuickAction;
      // Missing data has become an empty object, so its type matches neither and the shortcut is
      // ignored.
      if (action.type === 'switchAction' || action.type === 'scene')
        this.events.publish('__DSACtion', action);
    });
  }

  async loginAction({ rooms, other_devices }: RoomsDeviceList): Promise<void> {
    if (!this.canDonate()) return;
    const hasSessionEnded = this.watchSession();
    try {
      // Devices without a room join as a room with an empty name, which selects the phrase without
      // a room.
      for (const { devices, room_name } of [...rooms, { devices: other_devices, room_name: '' }])
        for (const device of devices)
          for (const record of device.switch_appliances ?? [])
            for (const shortcut of this.createSwitchShortcuts(device, record, room_name)) {
              // Checked before each donation, because the sign-out can happen during the previous
              // one.
              if (hasSessionEnded()) return;
              await this.shortcuts.donate(shortcut);
            }
    } catch (error) {
      // One failure ends the whole loop; shortcuts donated before it stay.
      console.error('Not all voice shortcuts could be created', error);
    }
  }

  async loginSceneAction(scenes: { _id: string; sceneName: string }[]): Promise<void> {
    if (!this.canDonate()) return;
    const hasSessionEnded = this.watchSession();
    const donateTwice = async ({ _id: sceneId, sceneName }: (typeof scenes)[number]) => {
      const values = { scene: sceneName };
      const title = this.say.translate('VoiceShortcut.scene', values);
      const phrase = this.say.translate('VoiceShortcut.playScene', values);
      const successTxt = this.say.translate('VoiceShortcut.played', values);
      const action: QuickAction = { type: 'scene', payload: { sceneId }, successTxt };
      // The two copies differ only in their identifier: scene `p1` gives `p1_random0` and
      // `p1_random1`.
      for (const copy of ['0', '1']) {
        if (hasSessionEnded()) return;
        const id = `${sceneId}_random${copy}`;
        await this.shortcuts.donate(createShortcut(id, title, action, phrase));
      }
    };
    // Scenes are not awaited: they are donated side by side, and a failure costs only the
    // remaining copies of that scene.
    for (const scene of scenes)
      donateTwice(scene).catch((error: unknown) => console.error('No voice shortcut', error));
  }

  async logoutAction(): Promise<void> {
    if (this.canDonate()) await this.shortcuts.removeAll().catch(() => undefined);
  }

  /** Opens Siri's dialog, in which the user chooses the phrase for an action. */
  async presentSiriShortcut(shortcut: ShortcutContent): Promise<void> {
    if (this.phone.kind !== 'ios') return;
    // Unlike donating, which is skipped silently, this was asked for by the user and so needs an
    // answer.
    if (!this.shortcuts.isAvailable) return this.say.alert('common.opps', 'NoPlugin.shortcuts');
    await this.shortcuts
      .add({ ...shortcut, ...eligibility })
      .catch((error: unknown) => console.error('No voice shortcut', error));
  }

  private createSwitchShortcuts(device: UserDevice, record: SwitchAppliance, room: string) {
    // The ids of the device replace any that the record itself carries.
    const target = { ...record, device_id: device.wd_id, UDid: device._id };
    const values = { name: record.name, room };
    const key = Date.now();
    // The state is both the index into `switchTexts` and the end of the identifier. A record with
    // the id `s9` gives `s9_at0` for off and `s9_at1` for on, and both commands share one key.
    return ([0, 1] as const).map((state) => {
      const [turn, turnIn, turned] = switchTexts[state];
      return createShortcut(
        `${stripCachePrefix(record._id)}_at${state}`,
        this.say.translate(room ? turnIn : turn, values),
        {
          type: 'switchAction',
          payload: turnCommand(target, !!state, key),
          successTxt: this.say.translate(turned, values),
        },
      );
    });
  }

  private canDonate = () => this.phone.kind === 'ios' && this.shortcuts.isAvailable;

  /** Returns whether the user has signed out since: shortcuts created later would not be removed. */
  private watchSession() {
    // Comparing counts instead of asking whether somebody is signed in also notices a sign-out
    // followed by a new sign-in.
    const session = this.session.endedCount();
    return () => session !== this.session.endedCount();
  }
}

/**
 * Without a phrase of its own, a shortcut suggests its title, as those for switches do.
 */
const createShortcut = (
  persistentIdentifier: string,
  title: string,
  userInfo: QuickAction,
  suggestedInvocationPhrase = title,
): SiriShortcut => ({
  persistentIdentifier,
  title,
  userInfo,
  suggestedInvocationPhrase,
  ...eligibility,
});
