/*
 * Checks that signals read from cloud requests, LAN forms and scene actions are accepted or
 * refused correctly and change an appliance's state as expected. The tests share one seeded world,
 * which accepted signals change, so state left by one test is still there for the next. They stay
 * apart by using different codesets, and some add a unit with a known state first.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createSeedWorld } from '../seed.ts';
import type { KeyCode } from '../tables/infrared.ts';
import { sendSignals, readActionSignals, readCloudSignals, readFormSignals } from './infrared.ts';

const world = createSeedWorld(Date.now());
const blaster = world.devices.find(({ device_type }) => device_type === 'WUBO_QIR')!;
const unit = (codeset: string) => world.ir_units.find((one) => one.codeset === codeset)!.state;
const keysOf = (codeset: string) => world.codesets.find(({ _id }) => _id === codeset)!.keys[0]!;

test('a TV accepts its own codes in every format', () => {
  const code = keysOf('codeset-tv')['VOLUME UP'];
  const decimal = String(Number(code));
  const form = `type=protocol&irdata={"codes":["${String(code)}"],"proto":"2","length":32,"repeat":1}`;
  assert.ok(sendSignals(world, blaster, readCloudSignals(world, { protocol: 2, code })));
  assert.ok(sendSignals(world, blaster, readCloudSignals(world, { protocol: 2, code: decimal })));
  assert.ok(sendSignals(world, blaster, readFormSignals(form)));
  // The three accepted signals each add 1, so the volume began at 10. A refused request touches no
  // appliance, which the same 13 at the end shows.
  assert.equal(unit('codeset-tv').volume, 13);
  assert.ok(!sendSignals(world, blaster, readCloudSignals(world, { protocol: 3, code })));
  assert.ok(!sendSignals(world, blaster, readCloudSignals(world, { protocol: 2, code: '0x1' })));
  assert.ok(!sendSignals(world, blaster, readFormSignals(form.replace('"2"', '"3"'))));
  assert.equal(unit('codeset-tv').volume, 13);
});

test('with a mask, the same code twice means a key held down', () => {
  const state = { on: true, volume: 5 };
  world.ir_units.push({ room: 'living-room', codeset: 'codeset-tv-toggling', state });
  const code = Number(keysOf('codeset-tv-toggling')['VOLUME UP']);
  // The volume goes to 6, stays, then goes to 7 and 8: only the second code equals the one heard
  // just before it. The flipped bit passes as the same key through the mask, and makes the next
  // plain code a new press.
  for (const sent of [code, code, code ^ 0x800, code]) {
    assert.ok(sendSignals(world, blaster, [{ protocol: 101, code: `0x${sent.toString(16)}` }]));
  }
  assert.equal(state.volume, 8);
});

test("a set-top box accepts a channel's digits in one request, for every type of code", () => {
  const sent: Record<string, (key: KeyCode, index: number) => unknown> = {
    'set-top-box': (key) => key,
    'provider-3-set-top-box-2': (key) => {
      const raw = key as Exclude<KeyCode, string>;
      // Without a `len` equal to the sum of both parts, `readCloudSignals` drops a raw code as
      // incomplete.
      return { ...raw, len: raw.first_seq_len + raw.sec_seq_len };
    },
    'provider-3-set-top-box-3': (key, index) => (index % 2 ? String(Number(key) ^ 0x800) : key),
  };
  for (const [name, form] of Object.entries(sent)) {
    const codeset = `codeset-${name}`;
    const state = { on: true, channel: 1 };
    world.ir_units = [{ room: 'living-room', codeset, state }, ...world.ir_units];
    const { protocol, mask } = world.codesets.find(({ _id }) => _id === codeset)!;
    // With a mask, the digits of '77' would count as one held key if their codes were equal, hence
    // the flipped bit at odd indexes above. The second number also shows that a new request starts
    // afresh: 77, not 10577.
    for (const number of ['105', '77']) {
      const keys = [...number].map((digit, index) =>
        form(keysOf(codeset)[digit] as KeyCode, index),
      );
      const codes = typeof keys[0] === 'string' ? keys.join() : keys;
      assert.ok(
        sendSignals(world, blaster, readCloudSignals(world, { protocol, mask, codes })),
        name,
      );
      assert.equal(state.channel, Number(number), name);
    }
  }
});

test('an air conditioner accepts the states in its code table and the power state of a scene', () => {
  const state = { temp_set: 25, fan_set: 'FAN_AUTO', power_set: 'ON', mode_set: 'HEAT' };
  const body = { is_ac: true, codeset: 'codeset-ac', func: 'TEMP UP', ...state };
  assert.ok(sendSignals(world, blaster, readCloudSignals(world, body)));
  assert.deepEqual(unit('codeset-ac'), state);
  assert.ok(!sendSignals(world, blaster, readCloudSignals(world, { ...body, temp_set: 40 })));
  const action = { UDid: '', device: '', actionType: 'irAction', ir_appliance_id: 'ac' };
  // The underscore becomes a space, and with none of the four state fields in the action, `POWER
  // OFF` alone selects the signal.
  const signals = readActionSignals(world, { ...action, ir_action: 'POWER_OFF' });
  assert.ok(sendSignals(world, blaster, signals));
  assert.equal(unit('codeset-ac').power_set, 'OFF');
});
