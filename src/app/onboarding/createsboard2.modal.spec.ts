import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { HomeConnection } from '../core/devices/home-connection';
import { DeviceExistsReply, DeviceType } from '../core/model/device-type';
import { Err, Ok } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { SETUP_STACK } from '../ui/setup/setup-step';
import { Createsboard2Page } from './createsboard2.modal';

describe('Createsboard2Page', () => {
  /** Devices that the cloud refuses to register. */
  const refused = new Set<string>();
  let registered: string[];

  function open(types: Partial<DeviceType>[], flash_mode: boolean) {
    registered = [];
    const postCreateSboard = ({ device }: { device: string }, ok: Ok<object>, err: Err) => {
      registered.push(device);
      if (refused.has(device)) err({ status: 500 });
      else ok({});
    };
    const ds = {
      getHomesRooms: () => undefined,
      postCheckExistingDevice: (_: object, ok: Ok<DeviceExistsReply>) =>
        ok({ status: 1, meta: { device_Type: { identifier: 'SW', alias_name: 'Switch' } } }),
      postCreateSboard,
    };
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        { provide: SETUP_STACK, useValue: { homeId: 'H', steps: [] } },
        { provide: DataService, useValue: ds },
        { provide: HomeConnection, useValue: { subscribeDevices: () => undefined } },
      ],
    });
    const page = TestBed.createComponent(Createsboard2Page);
    const devices = types.map((type, index) => ({
      device: `D${index + 1}`,
      device_name: `Lamp ${index + 1}`,
      type: { identifier: 'SW', alias_name: 'Switch', ...type },
    }));
    for (const [name, value] of Object.entries({ devices, flash_mode, can_go_back: false }))
      page.componentRef.setInput(name, value);
    const host = page.nativeElement as HTMLElement;
    const button = () => host.querySelector<HTMLElement>('ion-footer ui-action-button')!;
    const create = async () => {
      await page.whenStable();
      button().click();
      await page.whenStable();
    };
    return { page, host, button, create };
  }

  it('registers only the missing devices after a failure', async () => {
    refused.add('D2');
    const { create } = open([{}, {}, {}], true);
    await create();
    expect(registered).toEqual(['D1', 'D2', 'D3']);
    refused.clear();
    await create();
    expect(registered).toEqual(['D1', 'D2', 'D3', 'D2']);
  });

  it.each([
    ['waits for the room of a device that needs one', { is_stable: 1 }, true],
    ['does not wait for a device that takes no room', { is_stable: 1, room_not_valid: 1 }, false],
    ['does not wait for a device whose room is optional', { is_stable: 0 }, false],
  ])('%s', async (_name, type, waits) => {
    const { page, button } = open([type], false);
    await page.whenStable();
    expect(button().classList.contains('idle')).toBe(waits);
  });
});
