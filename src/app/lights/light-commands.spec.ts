/*
 * Checks how the failure of a group command is judged and how dimmer levels are limited. The cloud
 * is replaced by a function that each test supplies, which answers at once or not at all, so no
 * test has to wait.
 */
import { TestBed } from '@angular/core/testing';
import { LiveSwitch } from '../core/devices/live-device';
import { Say } from '../core/dialogs/say.service';
import { GroupControl } from '../core/model/device';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { colourCommand, lightCommands } from './light-commands';

const group = { _id: 'hall', devices: [] as GroupControl['devices'] } as GroupControl;
/**
 * Fakes reachability only; code that reads `on()` or the record would fail with these members.
 */
const member = (isOnline: boolean) =>
  ({ device: { isOnlineViaBroker: () => isOnline } }) as LiveSwitch;

function createCommands(postGroupControl: DataService['postGroupControl'], local = {}) {
  // `withOptions` returns the same fake, so quiet requests and those with a `write` also reach the
  // test's function.
  const ds: Partial<DataService> = { withOptions: () => ds as DataService, postGroupControl };
  TestBed.configureTestingModule({
    providers: [
      { provide: DataService, useValue: ds },
      { provide: DeviceMqttService, useValue: {} },
      { provide: LocalService, useValue: local },
      { provide: Say, useValue: {} },
    ],
  });
  // `lightCommands` calls `inject`, which throws outside an injection context.
  return TestBed.runInInjectionContext(lightCommands);
}

// Columns: expected outcome, condition, HTTP status and each member's reachability. Status 424
// counts as accepted only if some member is reachable.
it.each([
  ['accepted', 'only some lights are unreachable', 424, [true, false]],
  ['failed', 'all lights are unreachable', 424, [false, false]],
  ['failed', 'the cloud refuses it', 403, [true, true]],
  ['failed', 'the response was lost', 0, [true, true]],
])('a command to a group counts as %s if %s', (expected, _, status, online) => {
  const storedLooks: unknown[] = [];
  const setGroup = (...look: unknown[]) => storedLooks.push(look);
  const commands = createCommands((_body, _ok, err) => err({ status }), { setGroup });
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
  // Comparing the whole array also catches a command that reports two outcomes.
  expect(outcomes).toEqual([expected]);
  expect(storedLooks).toEqual(expected === 'accepted' ? [['grp_hall', look]] : []);
});

it('sends dimmers per cent, with 99 as the maximum', () => {
  const levels: unknown[] = [];
  // Records the level and never answers, so nothing after the request runs.
  const commands = createCommands(({ dimm_value }) => levels.push(dimm_value));
  for (const level of [1, 50, 100]) commands.switchGroup(group, [], null, level, '');
  expect(levels).toEqual([1, 50, 99]);
});
