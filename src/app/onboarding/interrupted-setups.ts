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
 * Offers to complete interrupted setups of a type, whose devices have joined the Wi-Fi and only
 * need names. Otherwise calls `startNew`.
 */
export function interruptedSetups(step: SetupStep) {
  const confirm = confirmDialog();
  const checkDevice = deviceChecker();
  const unregistered = inject(UnregisteredDevices);
  const say = inject(Say);

  /** Another phone may have registered it in a home. */
  async function checkUnregistered(device: string): Promise<boolean> {
    const existing = await checkDevice(device, step.homeId);
    if (typeof existing !== 'object') return false;
    if (existing.registeredIn !== 'none') unregistered.remove(device);
    return existing.registeredIn === 'none';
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
      const devices = reachable.filter((_, index) => areUnregistered[index]);
      const continues =
        devices.length > 0 &&
        (await confirm({
          head: 'InterruptedSetups.head',
          text: 'InterruptedSetups.text',
          cancel: 'InterruptedSetups.another',
          ok: 'common.continue',
          values: { type: say.translate(deviceTypeName(alias_name)) },
        }));
      if (!continues) return void startNew();
      const { Createsboard2Page } = await import('./createsboard2.modal');
      void step.openNext(Createsboard2Page, {
        devices,
        flash_mode: devices.length > 1,
        can_go_back: false,
      });
    },
  );
}
