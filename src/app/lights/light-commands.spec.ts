import { TestBed } from '@angular/core/testing';
import { LiveSwitch } from '../core/devices/live-device';
import { Say } from '../core/dialogs/say.service';
import { GroupControl } from '../core/model/device';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { colourCommand, lightCommands } from './light-commands';

const group = { _id: 'hall', devices: [] as GroupControl['devices'] } as GroupControl;
const member = (isOnline: boolean) =>
  ({ device: { isOnlineViaBroker: () => isOnline } }) as LiveSwitch;

it.each([
  ['accepted', 'only some lights are unreachable', 424, [true, false]],
  ['failed', 'all lights are unreachable', 424, [false, false]],
  ['failed', 'the cloud refuses it', 403, [true, true]],
  ['failed', 'the response was lost', 0, [true, true]],
])('a command to a group counts as %s if %s', (expected, _, status, online) => {
  const storedLooks: unknown[] = [];
  const ds: Partial<DataService> = {
    withOptions: () => ds as DataService,
    postGroupControl: (_body, _ok, err) => err({ status }),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: DataService, useValue: ds },
      { provide: DeviceMqttService, useValue: {} },
      {
        provide: LocalService,
        useValue: { setGroup: (...look: unknown[]) => storedLooks.push(look) },
      },
      { provide: Say, useValue: {} },
    ],
  });
  const commands = TestBed.runInInjectionContext(lightCommands);
  const outcomes: string[] = [];
  const look = { myColor: { hexString: '#ff0000' } };
  commands.sendToGroup(
    group,
    online.map(member),
    colourCommand('#ff0000'),
    look,
    () => outcomes.push('accepted'),
    () => outcomes.push('failed'),
  );
  expect(outcomes).toEqual([expected]);
  expect(storedLooks).toEqual(expected === 'accepted' ? [['grp_hall', look]] : []);
});
