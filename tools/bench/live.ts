import type { Phone } from './phone.ts';

const board = 'a4cf12000001';
const tileOf = (name: string, on: boolean) =>
  `.tile${on ? '.lit' : ':not(.lit)'}[aria-label="${name}"]`;
/** The board's outputs are the ceiling light, the fan and the TV. */
const report = (phone: Phone, fan: boolean, tv: boolean) =>
  phone.platform.post('report', {
    device: board,
    payload: { relays: [1, Number(fan), Number(tv)] },
  });

/** Taps on a switch: what is seen of it, and when the command starts on its way. */
export async function taps(phone: Phone) {
  await phone.enter('Living Room');
  const tap: number[] = [];
  const command: number[] = [];
  const press = await phone.finger(
    phone.tile('Fan').getByRole('button', { name: 'Fan', exact: true }),
  );
  for (let run = 0; run < 10; run++) {
    const busy = '.tile[aria-label="Fan"] .dots';
    const { at, touched } = await phone.paintedAfter(busy, press);
    tap.push(at - touched);
    await phone.rest(500);
    const sent = await phone.page.evaluate(() =>
      performance
        .getEntriesByType('resource')
        .findLast(({ name }) => name.endsWith('deviceevents/switch')),
    );
    command.push((sent as PerformanceResourceTiming).requestStart - touched);
  }
  return { tap, command };
}

/** Reports of a device that was switched elsewhere. */
export async function reports(phone: Phone) {
  await phone.enter('Living Room');
  const seen: number[] = [];
  for (let run = 0; run < 10; run++) {
    const on = run % 2 === 1;
    const { at, heard } = await phone.paintedAfter(tileOf('TV', on), () =>
      report(phone, false, on),
    );
    seen.push(at - heard);
    await phone.rest(300);
  }
  return { report: seen };
}

/** The fan is switched on while the phone sleeps and has lost the broker. */
export async function wake(phone: Phone) {
  await phone.enter('Living Room');
  await phone.platform.post('power', { broker: false });
  await report(phone, true, true);
  await phone.rest(5000);
  const { at, from } = await phone.paintedAfter(tileOf('Fan', true), async () => {
    await phone.platform.post('power', { broker: true });
    await phone.platform.post('phone', { resume: true });
  });
  return { wake: [at - from] };
}
