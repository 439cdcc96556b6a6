import { inject } from '@angular/core';
import { deviceTypeName } from '../core/devices/device-type-name';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { DeviceType } from '../core/model/device-type';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { SetupStep } from '../ui/setup/setup-step';
import { deviceCheck } from './device-check';
import { JoinedDevices } from './joined-devices';

/**
 * Offers to go on with the devices of a type whose setup was cut off when they had joined the Wi-Fi: they
 * only lack their names. `anew` follows when there are none, or the user means another one.
 */
export function cutOffSetups(step: SetupStep) {
  const ask = confirmDialog();
  const check = deviceCheck();
  const joined = inject(JoinedDevices);
  const say = inject(Say);

  /** Another phone may have given it a home. */
  async function isFree(device: string): Promise<boolean> {
    const known = await check(device, step.homeId);
    if (typeof known !== 'object') return false;
    if (known.where !== 'nowhere') joined.forget(device);
    return known.where === 'nowhere';
  }

  return exclusiveAction(async ({ identifier, alias_name }: DeviceType, anew: () => unknown) => {
    const heard = await joined.recall(step.homeId, ({ type }) => type.identifier === identifier);
    const areFree = await Promise.all(heard.map(({ device }) => isFree(device)));
    const devices = heard.filter((_, at) => areFree[at]);
    const answer = { agreed: false };
    if (devices.length)
      await ask(
        {
          head: 'CutOffSetups.head',
          text: 'CutOffSetups.text',
          cancel: 'CutOffSetups.another',
          ok: 'common.continue',
          values: { type: say.translate(deviceTypeName(alias_name)) },
        },
        () => (answer.agreed = true),
      );
    if (!answer.agreed) return void anew();
    const { Createsboard2Page } = await import('./createsboard2.modal');
    void step.openNext(Createsboard2Page, {
      devices,
      flash_mode: devices.length > 1,
      can_go_back: false,
    });
  });
}
