import type { Phone } from './phone.ts';

const board = 'a4cf12000001';
const lampIs = (on: boolean) => `.tile${on ? '.lit' : ':not(.lit)'}[aria-label="TV"]`;
const turnTv = (phone: Phone, on: boolean) =>
  phone.platform.post('report', { device: board, payload: { relays: [1, 1, Number(on)] } });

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
  const report: number[] = [];
  for (let run = 0; run < 10; run++) {
    const on = run % 2 === 1;
    const { at, heard } = await phone.paintedAfter(lampIs(on), () => turnTv(phone, on));
    report.push(at - heard);
    await phone.rest(300);
  }
  return { report };
}

/** A lamp is switched while the phone sleeps and has lost the broker. */
export async function wake(phone: Phone) {
  await phone.enter('Living Room');
  await phone.platform.post('power', { broker: false });
  await turnTv(phone, false);
  await phone.rest(5000);
  const { at, from } = await phone.paintedAfter(lampIs(false), async () => {
    await phone.platform.post('power', { broker: true });
    await phone.platform.post('phone', { resume: true });
  });
  return { wake: [at - from] };
}
