import { TestBed } from '@angular/core/testing';
import { LoaderService } from './loader.service';

const shown = () => document.querySelectorAll('ion-loading').length;

describe('LoaderService', () => {
  let loader: LoaderService;
  beforeEach(() => {
    // Other tests may share this document.
    for (const overlay of document.querySelectorAll('ion-loading')) overlay.remove();
    loader = TestBed.inject(LoaderService);
  });

  it('shows one overlay, which only its owner closes', async () => {
    const [first, second] = [{}, {}];
    const overlay = await loader.showLoading(first);
    expect(await loader.showLoading(second)).toBe(overlay);
    await loader.dismiss(second);
    await loader.dismiss();
    expect(shown()).toBe(1);
    await loader.dismiss(first);
    expect(shown()).toBe(0);
  });

  it('closes an overlay that is still on its way', async () => {
    void loader.showLoading();
    await loader.dismiss();
    expect(shown()).toBe(0);
  });

  it('shows a new overlay after one closed by itself', async () => {
    const overlay = await loader.showLoading();
    expect(overlay.duration).toBe(40_000);
    await overlay.dismiss();
    expect(await loader.showLoading()).not.toBe(overlay);
    expect(shown()).toBe(1);
    await loader.dismiss();
  });
});
