import { effect, inject, Service, untracked } from '@angular/core';
import { Phone } from '../../platform/phone/phone';
import { SiriShortcut, VoiceShortcuts } from '../../platform/voice-shortcuts/voice-shortcuts';
import { EventsService } from '../events.service';
import { ownId } from '../help/own-id';
import { RoomsDeviceList, SwitchAppliance, UserDevice } from '../model/device';
import { SessionService } from '../rest/session.service';
import { QuickAction } from '../topics';
import { turnCommand } from './switch-command';

const eligible = { isEligibleForSearch: true, isEligibleForPrediction: true };
type Sentence = Omit<SiriShortcut, keyof typeof eligible | 'userInfo'> & { userInfo: QuickAction };

/** Switches and scenes as sentences that the user can say to an iPhone; other phones have none. */
@Service()
export class SiriShortcutsService {
  private readonly shortcuts = inject(VoiceShortcuts);
  private readonly events = inject(EventsService);
  private readonly phone = inject(Phone);
  private readonly session = inject(SessionService);

  constructor() {
    // Nobody commands the home of somebody who has signed out.
    effect(() => {
      if (this.session.ended()) untracked(() => void this.logoutAction());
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
    if (this.phone.kind !== 'ios') return;
    const isOver = this.sessionEnd();
    const places: [devices: UserDevice[], place: string][] = [
      ...rooms.map((room): [UserDevice[], string] => [room.devices, ` in ${room.room_name}`]),
      [other_devices, ''],
    ];
    try {
      for (const [devices, place] of places)
        for (const device of devices)
          for (const output of device.switch_appliances ?? [])
            for (const shortcut of switchShortcuts(device, output, place)) {
              if (isOver()) return;
              await this.shortcuts.donate(shortcut);
            }
    } catch (error) {
      console.error('Not every switch became a voice shortcut', error);
    }
  }

  async loginSceneAction(scenes: { _id: string; sceneName: string }[]): Promise<void> {
    if (this.phone.kind !== 'ios') return;
    const isOver = this.sessionEnd();
    const donateTwice = async ({ _id: sceneId, sceneName }: (typeof scenes)[number]) => {
      const action: QuickAction = {
        type: 'scene',
        payload: { sceneId },
        successTxt: `${sceneName} Success`,
      };
      for (const copy of ['0', '1']) {
        if (isOver()) return;
        const id = `${sceneId}_random${copy}`;
        await this.shortcuts.donate(
          sentence(id, `Scene ${sceneName}`, action, `Play Scene ${sceneName}`),
        );
      }
    };
    for (const scene of scenes)
      donateTwice(scene).catch((error: unknown) => console.error('No voice shortcut', error));
  }

  async logoutAction(): Promise<void> {
    if (this.phone.kind === 'ios') await this.shortcuts.removeAll().catch(() => undefined);
  }

  /** Has the phone ask the user for the words that shall stand for an action. */
  async presentSiriShortcut(shortcut: Sentence): Promise<void> {
    if (this.phone.kind !== 'ios') return;
    await this.shortcuts
      .present({ ...shortcut, ...eligible })
      .catch((error: unknown) => console.error('No voice shortcut', error));
  }

  /** Tells whether the session of now has ended since: what is donated then would stay behind. */
  private sessionEnd() {
    const session = this.session.ended();
    return () => session !== this.session.ended();
  }
}

const sentence = (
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

function switchShortcuts(device: UserDevice, output: SwitchAppliance, place: string) {
  const own = { ...output, device_id: device.wd_id, UDid: device._id };
  const key = Date.now();
  return ([0, 1] as const).map((state) => {
    const turn = state ? 'on' : 'off';
    return sentence(`${ownId(output._id)}_at${state}`, `Turn ${turn} ${output.name}${place}`, {
      type: 'switchAction',
      payload: turnCommand(own, !!state, key),
      successTxt: `Turned ${turn} ${output.name}`,
    });
  });
}
