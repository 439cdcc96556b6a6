/*
 * Checks that lazyInject calls its loader again after a failure.
 */
import { Service } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { lazyInject } from './lazy-inject';

@Service()
class Dialogs {}

it('retries after a failed download', async () => {
  const load = vi.fn<() => Promise<typeof Dialogs>>();
  load.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValue(Dialogs);
  // Needs an injection context, as lazyInject takes the Injector at once.
  const dialogs = TestBed.runInInjectionContext(() => lazyInject(load));
  await expect(dialogs()).rejects.toThrow();
  expect(await dialogs()).toBe(TestBed.inject(Dialogs));
});
