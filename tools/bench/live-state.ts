import type { BenchPhone } from './bench-phone.ts';

const boardId = 'a4cf12000001';
const tileSelector = (name: string, on: boolean) =>
  `.tile${on ? '.lit' : ':not(.lit)'}[aria-label="${name}"]`;
/** The board's outputs are the ceiling light, the fan and the TV. */
const sendReport = (phone: BenchPhone, fan: boolean, tv: boolean) =>
  phone.platform.post('report', {
    device: boardId,
    payload: { relays: [1, Number(fan), Number(tv)] },
  });

/** Taps on a switch: what is seen of it, and when the command starts on its way. */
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

/** Reports of a device that was switched elsewhere. */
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

/** The fan is switched on while the phone sleeps and has lost the broker. */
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
