import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { HomeConnection } from '../core/devices/home-connection';
import { DeviceExistsReply, DeviceType } from '../core/model/device-type';
import { Err, Ok } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { SETUP_STACK } from '../ui/setup/setup-step';
import { Createsboard2Page } from './createsboard2.modal';

describe('Createsboard2Page', () => {
  /** The devices that the cloud refuses. */
  const refused = new Set<string>();
  let asked: string[];

  function open(types: Partial<DeviceType>[], flash_mode: boolean) {
    asked = [];
    const postCreateSboard = ({ device }: { device: string }, ok: Ok<object>, err: Err) => {
      asked.push(device);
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
    const devices = types.map((more, at) => ({
      device: `D${at + 1}`,
      device_name: `Lamp ${at + 1}`,
      type: { identifier: 'SW', alias_name: 'Switch', ...more },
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

  it('registers after a failure only what is not registered yet', async () => {
    refused.add('D2');
    const { create } = open([{}, {}, {}], true);
    await create();
    expect(asked).toEqual(['D1', 'D2', 'D3']);
    refused.clear();
    await create();
    expect(asked).toEqual(['D1', 'D2', 'D3', 'D2']);
  });

  it.each([
    ['one that needs a room waits for it', { is_stable: 1 }, true],
    ['one that takes none does not', { is_stable: 1, room_not_valid: 1 }, false],
    ['one that may stay outside does not', { is_stable: 0 }, false],
  ])('%s', async (_name, type, waits) => {
    const { page, button } = open([type], false);
    await page.whenStable();
    expect(button().classList.contains('idle')).toBe(waits);
  });
});
