/*
 * Checks that a second order from `latestCommand` ends the pending first one without a toast or
 * alert, while the second completes. The stubbed `fetch` answers `blue` at once and leaves any
 * other value pending until its signal aborts.
 */
import { TestBed } from '@angular/core/testing';
import { LocalService } from '../storage/local.service';
import { latestCommand } from './latest-command';

it('withdraws the order before, whose end nobody reads', async () => {
  const said = () => document.querySelectorAll('ion-toast, ion-alert').length;
  const before = said();
  const sent: string[] = [];
  vi.stubGlobal('fetch', (_url: string, { body, signal }: RequestInit) => {
    const { value } = JSON.parse(body as string) as { value: string };
    sent.push(value);
    if (value === 'blue') return Promise.resolve(new Response('{}'));
    return new Promise((_, fail) => signal?.addEventListener('abort', () => fail(new Error())));
  });
  TestBed.inject(LocalService).setInternetStatus('online');
  // `latestCommand` calls `inject`, which works only inside an injection context.
  const order = TestBed.runInInjectionContext(latestCommand);
  const change = (value: string) =>
    new Promise((ok, err) =>
      order().postChangeLightsColor({ type: 'colour', ud_id: 'lamp', value }, ok, err),
    );
  const red = change('red');
  const blue = change('blue');
  await expect(red).rejects.toMatchObject({ status: 0, aborted: true });
  await blue;
  // `red` did reach `fetch`, so the abort ended a running request.
  expect(sent).toEqual(['red', 'blue']);
  expect(said()).toBe(before);
  vi.unstubAllGlobals();
});
