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

const eligible = { isEligibleForSearch: true, isEligibleForPrediction: true };

/** What is said to turn a switch off, and on: without its room, with it, and when it was done. */
const switchTexts = [
  ['VoiceShortcut.turnOff', 'VoiceShortcut.turnOffIn', 'VoiceShortcut.turnedOff'],
  ['VoiceShortcut.turnOn', 'VoiceShortcut.turnOnIn', 'VoiceShortcut.turnedOn'],
] as const;
type ShortcutContent = Omit<SiriShortcut, keyof typeof eligible | 'userInfo'> & {
  userInfo: QuickAction;
};

/** Switches and scenes as sentences that the user can say to an iPhone; other phones have none. */
@Service()
export class SiriShortcutsService {
  private readonly shortcuts = inject(VoiceShortcuts);
  private readonly events = inject(EventsService);
  private readonly phone = inject(Phone);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService);

  constructor() {
    // Nobody commands the home of somebody who has signed out.
    effect(() => {
      if (this.session.endedCount()) untracked(() => void this.logoutAction());
    });
  }

  /** From now on a spoken shortcut is a quick action. */
  handleAction() {
    this.shortcuts.onSpoken((userInfo) => {
      // Shortcuts that others made may carry nothing.
      const action = Object(userInfo) as QuickAction;
      if (action.type === 'switchAction' || action.type === 'scene')
        this.events.publish('__DSACtion', action);
    });
  }

  /** Offers to turn each switch of a home off and on. */
  async loginAction({ rooms, other_devices }: RoomsDeviceList): Promise<void> {
    if (!this.canDonate()) return;
    const isOver = this.sessionEnd();
    try {
      for (const { devices, room_name } of [...rooms, { devices: other_devices, room_name: '' }])
        for (const device of devices)
          for (const output of device.switch_appliances ?? [])
            for (const shortcut of this.switchShortcuts(device, output, room_name)) {
              if (isOver()) return;
              await this.shortcuts.donate(shortcut);
            }
    } catch (error) {
      console.error('Not every switch became a voice shortcut', error);
    }
  }

  async loginSceneAction(scenes: { _id: string; sceneName: string }[]): Promise<void> {
    if (!this.canDonate()) return;
    const isOver = this.sessionEnd();
    const donateTwice = async ({ _id: sceneId, sceneName }: (typeof scenes)[number]) => {
      const [title, phrase, successTxt] = [
        'VoiceShortcut.scene',
        'VoiceShortcut.playScene',
        'VoiceShortcut.played',
      ].map((text) => this.say.translate(text, { scene: sceneName }));
      const action: QuickAction = { type: 'scene', payload: { sceneId }, successTxt: successTxt! };
      for (const copy of ['0', '1']) {
        if (isOver()) return;
        const id = `${sceneId}_random${copy}`;
        await this.shortcuts.donate(createShortcut(id, title!, action, phrase));
      }
    };
    for (const scene of scenes)
      donateTwice(scene).catch((error: unknown) => console.error('No voice shortcut', error));
  }

  async logoutAction(): Promise<void> {
    if (this.canDonate()) await this.shortcuts.removeAll().catch(() => undefined);
  }

  /** Has the phone ask the user for the words that shall stand for an action. */
  async presentSiriShortcut(shortcut: ShortcutContent): Promise<void> {
    if (this.phone.kind !== 'ios') return;
    if (!this.shortcuts.isAvailable) return this.say.alert('common.opps', 'NoPlugin.shortcuts');
    await this.shortcuts
      .add({ ...shortcut, ...eligible })
      .catch((error: unknown) => console.error('No voice shortcut', error));
  }

  private switchShortcuts(device: UserDevice, output: SwitchAppliance, room: string) {
    const own = { ...output, device_id: device.wd_id, UDid: device._id };
    const values = { name: output.name, room };
    const key = Date.now();
    return ([0, 1] as const).map((state) => {
      const [turn, turnIn, turned] = switchTexts[state];
      return createShortcut(
        `${stripCachePrefix(output._id)}_at${state}`,
        this.say.translate(room ? turnIn : turn, values),
        {
          type: 'switchAction',
          payload: turnCommand(own, !!state, key),
          successTxt: this.say.translate(turned, values),
        },
      );
    });
  }
  private canDonate = () => this.phone.kind === 'ios' && this.shortcuts.isAvailable;

  /** Tells whether the session of now has ended since: what is donated then would stay behind. */
  private sessionEnd() {
    const session = this.session.endedCount();
    return () => session !== this.session.endedCount();
  }
}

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
  ...eligible,
});
