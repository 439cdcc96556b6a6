import { inject } from '@angular/core';
import { deviceTypeName } from '../core/devices/device-type-name';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { DeviceType } from '../core/model/device-type';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { SetupStep } from '../ui/setup/setup-step';
import { deviceChecker } from './device-checker';
import { UnregisteredDevices } from './unregistered-devices';

/**
 * Offers to go on with the devices of a type whose setup was cut off when they had joined the Wi-Fi: they
 * only lack their names. `anew` follows when there are none, or the user means another one.
 */
export function interruptedSetups(step: SetupStep) {
  const confirm = confirmDialog();
  const checkDevice = deviceChecker();
  const unregistered = inject(UnregisteredDevices);
  const say = inject(Say);

  /** Another phone may have given it a home. */
  async function checkUnregistered(device: string): Promise<boolean> {
    const existing = await checkDevice(device, step.homeId);
    if (typeof existing !== 'object') return false;
    if (existing.registeredIn !== 'nowhere') unregistered.remove(device);
    return existing.registeredIn === 'nowhere';
  }

  return exclusiveAction(
    async ({ identifier, alias_name }: DeviceType, startNew: () => unknown) => {
      const reachable = await unregistered.findReachable(
        step.homeId,
        ({ type }) => type.identifier === identifier,
      );
      const areUnregistered = await Promise.all(
        reachable.map(({ device }) => checkUnregistered(device)),
      );
      const devices = reachable.filter((_, at) => areUnregistered[at]);
      const answer = { agreed: false };
      if (devices.length)
        await confirm(
          {
            head: 'CutOffSetups.head',
            text: 'CutOffSetups.text',
            cancel: 'CutOffSetups.another',
            ok: 'common.continue',
            values: { type: say.translate(deviceTypeName(alias_name)) },
          },
          () => (answer.agreed = true),
        );
      if (!answer.agreed) return void startNew();
      const { Createsboard2Page } = await import('./createsboard2.modal');
      void step.openNext(Createsboard2Page, {
        devices,
        flash_mode: devices.length > 1,
        can_go_back: false,
      });
    },
  );
}
