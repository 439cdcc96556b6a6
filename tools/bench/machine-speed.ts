import type { BenchPhone } from './bench-phone.ts';

/** A reference that does not depend on the application: tells a slow machine from slow code. */
export async function measureMachine(phone: BenchPhone) {
  await phone.page.goto('about:blank');
  const durationMs = await phone.page.evaluate(async () => {
    const start = performance.now();
    for (let n = 0; n < 2000; n++) {
      const element = document.createElement('p');
      element.textContent = `Element ${n}`;
      document.body.append(element);
    }
    await new Promise(requestAnimationFrame);
    await scheduler.postTask(() => undefined, { priority: 'user-blocking' });
    return performance.now() - start;
  });
  return { machine: [durationMs] };
}
