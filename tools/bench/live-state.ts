import type { BenchPhone } from './bench-phone.ts';

const boardId = 'a4cf12000001';
const tileSelector = (name: string, on: boolean) =>
  `.tile${on ? '.lit' : ':not(.lit)'}[aria-label="${name}"]`;
/** Sends a report of the board, whose outputs are the ceiling light, the fan and the TV. */
const sendReport = (phone: BenchPhone, fan: boolean, tv: boolean) =>
  phone.platform.post('report', {
    device: boardId,
    payload: { relays: [1, Number(fan), Number(tv)] },
  });

/** Measures the time from a tap to the changed tile and to the sent command. */
export async function measureTaps(phone: BenchPhone) {
  await phone.signIn('Living Room');
  const tap: number[] = [];
  const command: number[] = [];
  const press = await phone.prepareTap(
    phone.tile('Fan').getByRole('button', { name: 'Fan', exact: true }),
  );
  for (let run = 0; run < 10; run++) {
    const busy = '.tile[aria-label="Fan"] .dots';
    const { at, touched } = await phone.measurePaint(busy, press);
    tap.push(at - touched);
    await phone.wait(500);
    const sent = await phone.page.evaluate(() =>
      performance
        .getEntriesByType('resource')
        .findLast(({ name }) => name.endsWith('deviceevents/switch')),
    );
    command.push((sent as PerformanceResourceTiming).requestStart - touched);
  }
  return { tap, command };
}

/** Measures the time from a device's report to the changed tile. */
export async function measureReports(phone: BenchPhone) {
  await phone.signIn('Living Room');
  const delays: number[] = [];
  for (let run = 0; run < 10; run++) {
    const on = run % 2 === 1;
    const { at, heard } = await phone.measurePaint(tileSelector('TV', on), () =>
      sendReport(phone, false, on),
    );
    delays.push(at - heard);
    await phone.wait(300);
  }
  return { report: delays };
}

/**
 * Measures the time to the current state after the phone wakes up with a closed broker connection.
 */
export async function measureWakeUp(phone: BenchPhone) {
  await phone.signIn('Living Room');
  await phone.platform.post('power', { broker: false });
  await sendReport(phone, true, true);
  await phone.wait(5000);
  const { at, from } = await phone.measurePaint(tileSelector('Fan', true), async () => {
    await phone.platform.post('power', { broker: true });
    await phone.platform.post('phone', { resume: true });
  });
  return { wake: [at - from] };
}
