import { RemoteKey } from '../../ui/remote/remote-key';
import { RemoteCell, RemoteRow } from '../../ui/remote/remote-layout';
import { layouts } from './layouts';
import { LightNames } from './light-names';
import { RemoteState } from './remote-state';

const lightNames = {
  isEditing: () => false,
  nameOf: (label: string) => ({ label }),
} as unknown as LightNames;

/** Lays out a remote. The returned function taps a key by its label and returns what it sends. */
function createTapper(type: string, keys: string, state: { speed?: number; on?: boolean } = {}) {
  const sent: string[] = [];
  const map = Object.fromEntries(keys.split(',').map((key) => [key, '0x1']));
  const remote = {
    isWideScreen: false,
    televisions: () => [],
    keys: () => map,
    has: (key: string) => key in map,
    press: (key: string) => sent.push(key),
    isPowerOnNext: () => !!state.on,
    fanSpeed: () => state.speed ?? 1,
  } as unknown as RemoteState;
  const cells = (row: RemoteRow): RemoteCell[] =>
    Array.isArray(row) ? row.flat() : 'pad' in row ? [row.pad.centre] : [];
  const keysOnPage = layouts[type]!(remote, lightNames).flatMap(cells) as RemoteKey[];
  return (label: string) => {
    const matches = keysOnPage.filter((cell) => cell.label.endsWith(label) && 'press' in cell);
    if (!matches.length) return 'absent';
    if (matches[0]!.isMissing) return 'disabled';
    sent.length = 0;
    void matches[0]!.press();
    return sent[0] ?? 'nothing';
  };
}

const speeds = 'SET SPEED 1,SET SPEED 2';
it.each<[type: string, keys: string, state: object, label: string, result: string]>([
  ['Projector', 'POWER,POWER ON,POWER OFF', {}, '.power', 'POWER'],
  ['Projector', 'POWER ON,POWER OFF', {}, '.powerOff', 'POWER OFF'],
  ['Projector', 'POWER ON,POWER OFF', { on: true }, '.powerOn', 'POWER ON'],
  ['Projector', 'POWER ON', {}, '.powerOff', 'nothing'],
  ['Projector', 'BRIGHTNESS UP', {}, '.darker', 'nothing'],
  ['Projector', 'BRIGHTNESS DOWN', {}, '.darker', 'absent'],
  ['AV Receiver', 'OK', {}, 'OK', 'disabled'],
  ['Disc Player', 'POWER ON', {}, '.powerOff', 'disabled'],
  ['Disc Player', 'VOLUME UP', {}, '.volumeDown', 'disabled'],
  ['Media Streamer', 'PLAY', {}, '.volumeDown', 'absent'],
  ['Fan', speeds, {}, '.slower', 'disabled'],
  ['Fan', speeds, {}, '.faster', 'SET SPEED 2'],
  ['Fan', speeds, { speed: 2 }, '.faster', 'disabled'],
  ['Fan', `${speeds},FAN UP`, {}, '.faster', 'FAN UP'],
  ['Fan', 'FAN UP,FAN DOWN', {}, '.faster', 'disabled'],
  ['Fan', 'TIMER 1H,TIMER 2H', {}, '1H', 'absent'],
  ['Fan', 'TIMER 1H,TIMER 2H,TIMER 4H', {}, '2H', 'TIMER 2H'],
  ['Set Top Box', 'OK', {}, 'OK', 'OK'],
  ['Set Top Box', 'MUTE', {}, '.mute', 'MUTE'],
  ['Set Top Box', 'POWER', {}, '.television', 'disabled'],
  ['Home Automation', 'LIGHT 1,FAN2 POWER', {}, '.fanNoPower', 'FAN2 POWER'],
  ['Home Automation', 'POWER ON', {}, '.powerOn', 'absent'],
])('%s with %s %o: %s is %s', (type, keys, state, label, result) => {
  expect(createTapper(type, keys, state)(label)).toBe(result);
});
