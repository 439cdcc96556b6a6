/*
 * Checks when the shared loading overlay appears and goes, by counting its elements in the page
 * while owners come, leave or time out.
 */
import { TestBed } from '@angular/core/testing';
import { LoaderService } from './loader.service';

const shown = () => document.querySelectorAll('ion-loading').length;

describe('LoaderService', () => {
  let loader: LoaderService;
  beforeEach(() => {
    // Left over from other tests.
    for (const overlay of document.querySelectorAll('ion-loading')) overlay.remove();
    loader = TestBed.inject(LoaderService);
    // Fake time also moves along with real time, so waiting for Ionic does not hang.
    vi.useFakeTimers({ shouldAdvanceTime: true });
  });

  afterEach(() => vi.useRealTimers());

  it('shows one overlay until all owners have dismissed it, or for 40 s', async () => {
    const first = {};
    const second = {};
    const overlay = await loader.showLoading(first);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(await loader.showLoading(second)).toBe(overlay);
    await loader.dismiss(first);
    // No owner was registered without an argument, so this changes nothing. The second owner,
    // added at 30 s, keeps the overlay until its own 40 s end at 70 s.
    await loader.dismiss();
    await vi.advanceTimersByTimeAsync(39_000);
    expect(shown()).toBe(1);
    await vi.advanceTimersByTimeAsync(1000);
    await vi.waitFor(() => expect(shown()).toBe(0));
  });

  it('closes an overlay that is still being created', async () => {
    void loader.showLoading();
    // Waits for the overlay that is being created, then dismisses it.
    await loader.dismiss();
    expect(shown()).toBe(0);
  });

  it('can be tapped away after a while, and is shown again for the next owner', async () => {
    const overlay = await loader.showLoading({});
    expect(overlay.backdropDismiss).toBe(false);
    await vi.advanceTimersByTimeAsync(1000);
    expect(overlay.backdropDismiss).toBe(true);
    // The backdrop role clears all owners, so the next call creates a new overlay.
    await overlay.dismiss(undefined, 'backdrop');
    expect(await loader.showLoading()).not.toBe(overlay);
    await loader.dismiss();
    expect(shown()).toBe(0);
  });
});
