import { TestBed } from '@angular/core/testing';
import { LoaderService } from './loader.service';

const shown = () => document.querySelectorAll('ion-loading').length;

describe('LoaderService', () => {
  let loader: LoaderService;
  beforeEach(() => {
    // Other tests may share this document.
    for (const overlay of document.querySelectorAll('ion-loading')) overlay.remove();
    loader = TestBed.inject(LoaderService);
    vi.useFakeTimers({ shouldAdvanceTime: true });
  });

  afterEach(() => vi.useRealTimers());

  it('shows one overlay as long as anyone needs it, but for nobody longer than 40 s', async () => {
    const [first, second] = [{}, {}];
    const overlay = await loader.showLoading(first);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(await loader.showLoading(second)).toBe(overlay);
    await loader.dismiss(first);
    await loader.dismiss();
    await vi.advanceTimersByTimeAsync(39_000);
    expect(shown()).toBe(1);
    await vi.advanceTimersByTimeAsync(1000);
    await vi.waitFor(() => expect(shown()).toBe(0));
  });

  it('closes an overlay that is still on its way', async () => {
    void loader.showLoading();
    await loader.dismiss();
    expect(shown()).toBe(0);
  });

  it('goes with a tap only after a while, and comes again when it is needed', async () => {
    const overlay = await loader.showLoading({});
    expect(overlay.backdropDismiss).toBe(false);
    await vi.advanceTimersByTimeAsync(1000);
    expect(overlay.backdropDismiss).toBe(true);
    await overlay.dismiss(undefined, 'backdrop');
    expect(await loader.showLoading()).not.toBe(overlay);
    await loader.dismiss();
    expect(shown()).toBe(0);
  });
});
